/*
 * Parses version texts and decides which version's balancing entries the application uses.
 * SelectForVersion parses the version of every entry, lets ChooseVersion pick one, and flags the
 * entries that match it. RemoveDataNotForVersion then erases by position, so there must be exactly
 * one flag for each entry, in the same order.
 */
#include "game/data/ClientVersion.h"

#include "engine/device/Device.h"
#include "engine/text/ParseInteger.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

#include <array>
#include <ranges>

namespace Game
{

namespace
{

using Versions = std::vector<std::optional<ClientVersion>>;

// An unreadable version leaves an empty optional in its place, which keeps the positions in step
// with the entries.
Versions ParseAll(std::span<const std::string_view> versions, std::string_view dataName)
{
    Versions parsed;
    for (const std::string_view version : versions)
    {
        if (!parsed.emplace_back(ClientVersion::Parse(version)))
            Core::Log::Error(
                LogID::BALANCING, "Data with invalid min client version: {0} index: {1}", dataName, parsed.size() - 1);
    }
    return parsed;
}

// The version whose entries apply; none when there are only those of other major versions.
std::optional<ClientVersion> ChooseVersion(const ClientVersion& application, const Versions& versions)
{
    std::optional<ClientVersion> same;
    std::optional<ClientVersion> lower;
    std::optional<ClientVersion> higher;
    for (auto version = versions.rbegin(); version != versions.rend(); ++version)
    {
        // A version without a build, such as 1.4, is never a candidate. Its entries are therefore
        // dropped, as it can't equal the chosen one.
        if (!*version || (*version)->m_major != application.m_major || (*version)->m_build < 0)
            continue;
        const int minor = (*version)->m_minor;
        std::optional<ClientVersion>& pick = minor == application.m_minor  ? same
                                             : minor < application.m_minor ? lower
                                                                           : higher;
        const bool isFurther = pick && (minor < application.m_minor ? minor < pick->m_minor : minor > pick->m_minor);
        if (!pick || (!isFurther && (*version)->m_build >= pick->m_build))
            pick = *version;
    }
    // For application 1.4.0 and data for 1.3.1, 1.3.5 and 1.5.0, there is no "same"; "lower" is
    // 1.3.5 and wins over "higher", 1.5.0.
    return same ? same : lower ? lower : higher;
}

} // namespace

std::optional<ClientVersion> ClientVersion::Parse(std::string_view text)
{
    // Numbers that the text lacks keep their -1: "1.4" becomes 1, 4, -1, -1.
    std::array numbers = {-1, -1, -1, -1};
    std::size_t count = 0;
    for (const auto part : std::views::split(text, '.'))
    {
        const auto number = Engine::ParseInteger<int>({part.begin(), part.end()});
        // The count is checked before the number is stored, so a fifth part is refused instead of
        // written past the array. Negative numbers are refused because -1 means missing.
        if (count == numbers.size() || !number || *number < 0)
            return {};
        numbers[count++] = *number;
    }
    const auto [major, minor, build, revision] = numbers;
    return count >= 2 ? std::optional(ClientVersion{major, minor, build, revision}) : std::nullopt;
}

ClientVersion ClientVersion::Current()
{
    const std::string& text = Engine::Device::Current().m_applicationVersion;
    if (const std::optional<ClientVersion> version = Parse(text))
        return *version;
    throw std::runtime_error("The application's version can't be read: " + text);
}

std::string VersionIntToString(std::int32_t version)
{
    // Minor and build have three decimal digits each, so neither can exceed 999: 1012000 gives
    // "1.12.0".
    return Engine::Format("{0}.{1}.{2}", version / 1'000'000, version / 1'000 % 1'000, version % 1'000);
}

std::vector<bool> SelectForVersion(
    const ClientVersion& application, std::span<const std::string_view> versions, std::string_view dataName)
{
    const Versions parsed = ParseAll(versions, dataName);
    const std::optional<ClientVersion> chosen = ChooseVersion(application, parsed);
    std::vector<bool> stays;
    for (const std::optional<ClientVersion>& version : parsed)
        stays.push_back(!version || version == chosen);
    return stays;
}

} // namespace Game
