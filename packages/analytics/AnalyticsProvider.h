#pragma once

#include <optional>
#include <string>

namespace Telemetry
{

class AnalyticEvent;

// What somebody has bought, or is about to.
struct Purchase
{
    std::string m_productId;
    float m_price = 0; // In the currency's unit.
    std::string m_currencyCode = {};
    std::string m_localisedPrice = {};
    std::string m_receipt = {};
    std::string m_transactionId = {};
    bool m_isSubscription = false;
};

// A service that events are reported to.
class AnalyticsProvider
{
public:
    virtual ~AnalyticsProvider() = default;

    virtual void Send(const AnalyticEvent& event) = 0;
    virtual void MonetisationEvent(const Purchase& purchase) = 0;
    virtual void PaymentPendingEvent(const Purchase& /*purchase*/) {} // Somebody is still to pay for it.
    virtual void SetUserID(const std::string& /*id*/) {}

    // With the application's.
    virtual void ResumeSession() {}
    virtual void PauseSession() {}
    virtual void Shutdown() {} // What was sent is delivered then.
};

} // namespace Telemetry
