#pragma once

#include "packages/analytics/AnalyticsProvider.h"
#include "packages/analytics/cloud/CloudAnalyticsSdk.h"

namespace Telemetry
{

// Records every event and purchase in the cloud, in the form that the service there wants.
class CloudAnalyticsProvider : public AnalyticsProvider
{
public:
    // The SDK has to outlive it.
    explicit CloudAnalyticsProvider(CloudAnalyticsSdk& sdk) : m_sdk(sdk) {}

    void Send(const AnalyticEvent& event) override;
    void MonetisationEvent(const Purchase& purchase) override;
    void ResumeSession() override { m_sdk.ResumeSession(); }
    void PauseSession() override { m_sdk.PauseSession(); }
    void Shutdown() override { m_sdk.Shutdown(); }

private:
    CloudAnalyticsSdk& m_sdk;
};

} // namespace Telemetry
