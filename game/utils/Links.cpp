#include "game/utils/Links.h"

#include "engine/async/FrameLoop.h"
#include "engine/device/OutboundLinks.h"
#include "engine/diagnostics/CrashReporter.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

#include <cctype>

namespace Game::Utils
{

namespace
{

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

} // namespace

void OpenURL(std::string url, PlayerId player)
{
    ReplaceAll(url, ORVANE_ID_PLACEHOLDER, player.IsNone() ? "0" : ToText(player));
    if (IsWellFormed(url))
    {
        Engine::OutboundLinks::Current().Opened.Raise(url);
        return;
    }
    const std::string message = "Attempted to open malformed URL: " + url;
    Core::Log::Warning(LogID::CORE, message);
    Engine::CrashReporter::Current().Exception(std::make_exception_ptr(std::invalid_argument(message)));
}

Engine::Task<> OpenSoon(std::string url, PlayerId player)
{
    co_await Engine::Delay(0.1F);
    OpenURL(std::move(url), player);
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

} // namespace Game::Utils
