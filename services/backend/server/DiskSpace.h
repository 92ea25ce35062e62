#pragma once

#include "services/backend/server/Server.h"

#include <chrono>
#include <cstdint>

namespace Backend
{

// Keeps the last of the disk for what players can't do without: whoever comes from ever more places has space at each
// of them, and on a full disk nobody could sign in. Looks there now and then, and tells the operator in time.
class DiskSpace
{
public:
    using Time = std::chrono::nanoseconds;

    // What the database grows for. As the disk fills, the first of these has to stop, and then the next.
    enum class Purpose : std::uint8_t
    {
        Other,
        Vital, // Purchases, which anybody can make up. The game sends them again later.
        SignIn
    };

    explicit DiskSpace(const ServerSettings& settings) : m_settings(settings) {}

    bool IsFor(Purpose purpose, Time now);

private:
    void Look();

    const ServerSettings& m_settings;
    Purpose m_least = Purpose::Other; // That may go on.
    Time m_nextLook{};
};

} // namespace Backend
