#include "packages/analytics/CTAAnalytics.h"

#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"
#include "packages/analytics/AnalyticsStorage.h"
#include "packages/core/text/ForeignJson.h"

namespace Telemetry
{

void CTAHistory::Visit(Engine::Archive& archive)
{
    archive.Field("ImpressionCount", m_impressionCount);
    archive.Field("ConversionCount", m_conversionCount);
}

CTAHistory CTAAnalytics::Add(CTAHistory& history, Count count)
{
    history.m_impressionsThisSession += count == Count::Impression;
    history.m_impressionCount += count == Count::Impression;
    history.m_conversionCount += count == Count::Conversion;
    return history;
}

CTAHistory CTAAnalytics::Update(const std::string& name, Count count)
{
    const std::string key = "cta." + name; // Names are free, and mustn't meet other keys.
    auto history = Engine::FromJson<CTAHistory>(Core::ReadForeignJson(m_storage.GetString(key)));
    int& impressions = m_thisRun[name].m_impressionsThisSession;
    history.m_impressionsThisSession = impressions;
    Add(history, count);
    impressions = history.m_impressionsThisSession;
    if (count != Count::Nothing)
        m_storage.SetString(key, Engine::JSON::Serialise(Engine::ToJson(history)));
    return history;
}

} // namespace Telemetry
