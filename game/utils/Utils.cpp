#include "game/utils/Utils.h"

#include "engine/context/Context.h"
#include "engine/device/OutboundLinks.h"
#include "engine/diagnostics/CrashReporter.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

#include <cctype>
#include <numbers>

namespace Game::Utils
{

namespace
{

const Engine::ApplicationState<std::int64_t> s_orvaneId;

void ReplaceAll(std::string& text, std::string_view from, std::string_view to)
{
    for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
        text.replace(at, from.size(), to);
}

bool IsLetterOrDigit(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) != 0;
}
bool IsEscape(std::string_view text)
{
    const auto isHexadecimal = [](char c) { return std::isxdigit(static_cast<unsigned char>(c)) != 0; };
    return text.size() >= 3 && text[0] == '%' && isHexadecimal(text[1]) && isHexadecimal(text[2]);
}

// Whether it has a scheme, and everything that has to be escaped is.
bool IsWellFormed(std::string_view url)
{
    const std::size_t colon = url.find(':');
    if (colon == std::string_view::npos || colon + 1 == url.size() || !std::isalpha(static_cast<unsigned char>(url[0])))
        return false;
    for (std::size_t i = 0; i < url.size(); ++i)
    {
        const std::string_view allowed = i < colon ? "+-." : "-._~:/?#[]@!$&'()*+,;=";
        if (!IsLetterOrDigit(url[i]) && allowed.find(url[i]) == std::string_view::npos &&
            (i < colon || !IsEscape(url.substr(i))))
            return false;
    }
    return true;
}

// Takes whole units off the time.
int TakeUnits(float& time, float unit)
{
    const float count = std::floor(time / unit);
    time -= count * unit;
    return int(count);
}

} // namespace

std::int64_t& OrvaneId()
{
    return *s_orvaneId;
}

void OpenURL(std::string url)
{
    ReplaceAll(url, ORVANE_ID_PLACEHOLDER, std::to_string(OrvaneId()));
    if (IsWellFormed(url))
    {
        Engine::OutboundLinks::Current().Opened.Raise(url);
        return;
    }
    const std::string message = "Attempted to open malformed URL: " + url;
    Core::Log::Warning(LogID::CORE, message);
    Engine::CrashReporter::Current().Exception(std::make_exception_ptr(std::invalid_argument(message)));
}

std::string GetOrvaneNetworkURL(std::string url, std::string_view serverAddress)
{
    ReplaceAll(url, "http:", "https:");
    const auto serverIs = [&](std::string_view kind) { return serverAddress.find(kind) != std::string_view::npos; };
    const std::string_view suffix = serverIs("test") ? "-test" : serverIs("staging") ? "-staging" : "";
    const std::size_t host = url.find("//");
    const std::size_t labelEnd = host == std::string::npos ? host : url.find_first_of("./", host + 2);
    if (labelEnd != std::string::npos && url[labelEnd] == '.')
        url.insert(labelEnd, suffix);
    return url;
}

std::string VersionIntToString(std::int32_t version)
{
    return Engine::Format("{0}.{1}.{2}", version / 1'000'000, version / 1'000 % 1'000, version % 1'000);
}

Engine::Vector3 CalculateScreenWorldPosition(const Engine::Vector3& camera, const Engine::Vector3& point)
{
    Engine::Vector3 ground = camera + (point - camera) * (-camera.y / (point.y - camera.y));
    ground.y = 0;
    return ground;
}

float DegreesBetweenTwoPoints(const Engine::Vector3& from, const Engine::Vector3& to)
{
    return std::atan2(to.x - from.x, to.z - from.z) * (180 / std::numbers::pi_v<float>);
}

bool UpdateTimer(float& timer, float deltaTime)
{
    if (!IsTimerRunning(timer))
        return false;
    timer -= deltaTime;
    if (timer > 0)
        return false;
    timer = NoTimerRunning;
    return true;
}

TimeComponents SplitTimeIntoComponents(float seconds)
{
    TimeComponents components;
    components.m_weeks = TakeUnits(seconds, 7 * 24 * 3600);
    components.m_days = TakeUnits(seconds, 24 * 3600);
    components.m_hours = TakeUnits(seconds, 3600);
    components.m_minutes = TakeUnits(seconds, 60);
    components.m_seconds = TakeUnits(seconds, 1);
    return components;
}

} // namespace Game::Utils
