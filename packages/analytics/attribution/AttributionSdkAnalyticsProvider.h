#pragma once

#include "packages/analytics/AnalyticsProvider.h"
#include "packages/analytics/attribution/AttributionSdkManager.h"

#include <vector>

namespace Telemetry
{

struct AttributionSdkConfig
{
    enum class MonetisationReportingMethod
    {
        None,
        Orvane, // The back-end tells of purchases.
        AttributionSdkAPI
    };
    MonetisationReportingMethod m_monetisationReportType = MonetisationReportingMethod::Orvane;
    bool m_reportPaymentPending = false;
    bool m_addOrvaneID = false; // To purchases.
};

// Tells the service of attribution how far players come. It gets few events, by names of its own.
class AttributionSdkAnalyticsProvider : public AnalyticsProvider
{
public:
    // The names under which the service gets an event, if it does.
    using AppEventHandler = std::vector<std::string> (*)(const AnalyticEvent& event);

    // The manager has to outlive it.
    AttributionSdkAnalyticsProvider(
        AttributionSdkManager& manager, AppEventHandler processAppEvent, const AttributionSdkConfig& config = {})
        : m_manager(manager),
          m_processAppEvent(processAppEvent),
          m_config(config)
    {
    }

    void Send(const AnalyticEvent& event) override;
    void MonetisationEvent(const Purchase& purchase) override;
    void PaymentPendingEvent(const Purchase& purchase) override;
    void SetUserID(const std::string& id) override { m_orvaneId = id; }

private:
    static AttributionSdk::Values Describe(const Purchase& purchase);

    AttributionSdkManager& m_manager;
    AppEventHandler m_processAppEvent;
    AttributionSdkConfig m_config;
    std::string m_orvaneId;
};

} // namespace Telemetry
