#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Telemetry
{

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

    enum class Count
    {
        Nothing,
        Impression,
        Conversion
    };
    // Gives the counts afterwards.
    CTAHistory Update(const std::string& name, Count count);
    // For what comes only once, such as a level of a match: nothing of it is kept beyond this run.
    CTAHistory UpdateOnce(const std::string& name, Count count) { return Add(m_thisRun[name], count); }

private:
    static CTAHistory Add(CTAHistory& history, Count count);

    AnalyticsStorage& m_storage;
    std::map<std::string, CTAHistory> m_thisRun;
};

} // namespace Telemetry
