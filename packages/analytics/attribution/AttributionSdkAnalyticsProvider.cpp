#include "packages/analytics/attribution/AttributionSdkAnalyticsProvider.h"

#include "packages/analytics/AnalyticEvent.h"

namespace Telemetry
{

void AttributionSdkAnalyticsProvider::Send(const AnalyticEvent& event)
{
    for (const std::string& name : m_processAppEvent(event))
        m_manager.SendEvent(name, {});
}

void AttributionSdkAnalyticsProvider::MonetisationEvent(const Purchase& purchase)
{
    if (m_config.m_monetisationReportType != AttributionSdkConfig::MonetisationReportingMethod::AttributionSdkAPI)
        return;
    AttributionSdk::Values values = Describe(purchase);
    if (m_config.m_addOrvaneID && !m_orvaneId.empty())
        values["af_orvane_id"] = m_orvaneId;
    m_manager.SendEvent("af_purchase", values);
}

void AttributionSdkAnalyticsProvider::PaymentPendingEvent(const Purchase& purchase)
{
    if (m_config.m_reportPaymentPending)
        m_manager.SendEvent("af_purchase_pending", Describe(purchase));
}

AttributionSdk::Values AttributionSdkAnalyticsProvider::Describe(const Purchase& purchase)
{
    return {
        {"af_content_id", purchase.m_productId},
        {"af_currency", purchase.m_currencyCode},
        {"af_revenue", Engine::Format("{0:0.##}", purchase.m_price)},
        {"af_quantity", "1"}};
}

} // namespace Telemetry
