#pragma once

#include "engine/maths/Vector.h"
#include "packages/core/text/GZip.h"

#include <cstdint>
#include <string>
#include <string_view>

// What many screens and records of the game share.
namespace Game::Utils
{

// ---- Links ---------------------------------------------------------------------------------------------------------

// Stands for the player's back-end id in links.
inline constexpr std::string_view ORVANE_ID_PLACEHOLDER = "$USER_ORVANE_ID$";

// The signed-in player's back-end id; 0 before the first sign-in, which sets it.
std::int64_t& OrvaneId();

// Opens a link outside the application, with the player's id filled in. A malformed one is only reported.
void OpenURL(std::string url);

// An address of the back-end's own pages, encrypted, and on the test or staging site when the game's server is there.
std::string GetOrvaneNetworkURL(std::string url, std::string_view serverAddress);

// ---- Texts ---------------------------------------------------------------------------------------------------------

// 1002003 is "1.2.3".
std::string VersionIntToString(std::int32_t version);

using Core::DeGZIPData;
using Core::GZipData;

// ---- Places --------------------------------------------------------------------------------------------------------

// The point of the ground that the camera sees behind any point in front of it.
Engine::Vector3 CalculateScreenWorldPosition(const Engine::Vector3& camera, const Engine::Vector3& point);

// The heading on the ground, clockwise from +z, between -180 and 180.
float DegreesBetweenTwoPoints(const Engine::Vector3& from, const Engine::Vector3& to);

// ---- Countdowns in seconds -----------------------------------------------------------------------------------------

inline constexpr float NoTimerRunning = -1;

constexpr bool IsTimerRunning(float timer)
{
    return timer != NoTimerRunning;
}
// True once, when the time is over; the timer is stopped then.
bool UpdateTimer(float& timer, float deltaTime);

struct TimeComponents
{
    int m_weeks = 0;
    int m_days = 0;
    int m_hours = 0;
    int m_minutes = 0;
    int m_seconds = 0;

    bool operator==(const TimeComponents&) const = default;
};
TimeComponents SplitTimeIntoComponents(float seconds);

} // namespace Game::Utils
