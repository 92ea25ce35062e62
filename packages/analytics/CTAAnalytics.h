#pragma once

#include "packages/analytics/CallToAction.h"

#include <cstdint>
#include <map>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Telemetry
{

class AnalyticEvent;
class AnalyticsSession;
class AnalyticsStorage;

// How often a call to action was shown, and followed.
struct CTAHistory
{
    std::int32_t m_impressionsThisSession = 0;
    std::int32_t m_impressionCount = 0; // Ever, like the next.
    std::int32_t m_conversionCount = 0;

    void Visit(Engine::Archive& archive);
};

class CTAAnalytics
{
public:
    // The storage has to outlive it.
    explicit CTAAnalytics(AnalyticsStorage& storage) : m_storage(storage) {}

    // Gives the counts afterwards, of impressions and conversions.
    CTAHistory Update(const std::string& name, CountType type);
    // For what comes only once, such as a level of a match: nothing of it is kept beyond this run.
    CTAHistory UpdateOnce(const std::string& name, CountType type) { return Add(m_thisRun[name], type); }

    // Counts, and gives the event that is still to be sent.
    AnalyticEvent GenerateCTAEvent(const CallToAction& action, CountType type, const AnalyticsSession& session);

private:
    static CTAHistory Add(CTAHistory& history, CountType type);

    AnalyticsStorage& m_storage;
    std::map<std::string, CTAHistory> m_thisRun;
};

} // namespace Telemetry
