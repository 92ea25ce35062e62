#include "packages/analytics/CTAAnalytics.h"

#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"
#include "packages/analytics/AnalyticEvent.h"
#include "packages/analytics/AnalyticsSession.h"
#include "packages/analytics/AnalyticsStorage.h"
#include "packages/core/text/ForeignJson.h"

namespace Telemetry
{

void CTAHistory::Visit(Engine::Archive& archive)
{
    archive.Field("ImpressionCount", m_impressionCount);
    archive.Field("ConversionCount", m_conversionCount);
}

CTAHistory CTAAnalytics::Add(CTAHistory& history, CountType type)
{
    history.m_impressionsThisSession += type == CountType::Impression;
    history.m_impressionCount += type == CountType::Impression;
    history.m_conversionCount += type == CountType::Conversion;
    return history;
}

CTAHistory CTAAnalytics::Update(const std::string& name, CountType type)
{
    const std::string key = "cta." + name; // Names are free, and mustn't meet other keys.
    auto history = Engine::FromJson<CTAHistory>(Core::ReadForeignJson(m_storage.GetString(key)));
    int& impressions = m_thisRun[name].m_impressionsThisSession;
    history.m_impressionsThisSession = impressions;
    Add(history, type);
    impressions = history.m_impressionsThisSession;
    if (type == CountType::Impression || type == CountType::Conversion)
        m_storage.SetString(key, Engine::JSON::Serialise(Engine::ToJson(history)));
    return history;
}

AnalyticEvent
CTAAnalytics::GenerateCTAEvent(const CallToAction& action, CountType type, const AnalyticsSession& session)
{
    const CTAHistory history = Update(action.m_name, type);
    AnalyticEvent event("CTA_Event");
    event.Add("ImpressionName", action.m_name)
        .Add("CountType", type)
        .Add("CTA_Category", action.m_category)
        .Add("CTA_SubCategory", action.m_subcategory)
        .Add("ImpressionsThisSession", history.m_impressionsThisSession)
        .Add("FlowPlacement", action.m_flowPlacement)
        .Add("SecondsIntoSession", session.SecondsThisSession())
        .Add("RecentScreen", action.m_recentScreen)
        .Add("RecentGameMode", action.m_recentGameMode)
        .Add("ov:ImpressionCount", history.m_impressionCount)
        .Add("ov:ConversionCount", history.m_conversionCount);
    return event;
}

} // namespace Telemetry
