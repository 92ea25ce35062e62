#include "services/backend/server/DiskSpace.h"

#include "engine/text/Format.h"
#include "services/backend/server/FailureLog.h"

#include <algorithm>

namespace Backend
{

namespace
{

// Without a folder, it has no end.
std::filesystem::space_info Measure(const ServerSettings& settings)
{
    std::error_code error;
    return settings.m_measureDisk ? settings.m_measureDisk() : std::filesystem::space(settings.m_folder, error);
}

} // namespace

bool DiskSpace::IsFor(Purpose purpose, Time now)
{
    constexpr auto Interval = std::chrono::seconds(10);
    if (now >= m_nextLook)
    {
        m_nextLook = now + Interval;
        Look();
    }
    return purpose >= m_least;
}

void DiskSpace::Look()
{
    constexpr double Doubt = 0.8; // So much of what is free has to be enough again, or the log would fill with this.
    constexpr const char* News[] = {
        "The disk has enough space again: {0} MB are free",
        "Only {0} MB of the disk are free: players can sign in and buy, but nothing else may grow until there is more",
        "Only {0} MB of the disk are free: players can still sign in, but nothing else may grow until there is more"};

    const std::filesystem::space_info disk = Measure(m_settings);
    const double reserve = std::min(m_settings.m_reserve * 1e6, double(disk.capacity) / 10);
    const auto leastWith = [reserve](double free) {
        return free >= reserve ? Purpose::Other : free >= reserve / 2 ? Purpose::Vital : Purpose::SignIn;
    };
    const double free = double(disk.available);
    const Purpose least = std::clamp(m_least, leastWith(free), leastWith(free * Doubt));
    if (least != std::exchange(m_least, least))
        FailureLog::Announce(Engine::Format(News[int(least)], std::int64_t(free / 1e6)));
}

} // namespace Backend
