#pragma once

#include <algorithm>
#include <compare>
#include <functional>
#include <iterator>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace Game
{

// An application's version, such as 1.4.2. It has two to four numbers; -1 stands for a missing one, so that 1.4 isn't
// 1.4.0.
struct ClientVersion
{
    int m_major = 0;
    int m_minor = 0;
    int m_build = -1;
    int m_revision = -1;

    auto operator<=>(const ClientVersion&) const = default;

    static std::optional<ClientVersion> Parse(std::string_view text);
    // The running application's.
    static ClientVersion Current();
};

// 1002003 is "1.2.3".
std::string VersionIntToString(std::int32_t version);

// Balancing data has entries for several versions of the application. Those of one version stay: of the best build of
// the application's own minor version, else of the nearest lower one, else of the nearest higher one; never of another
// major version. Entries are looked at from the last to the first, and a later candidate replaces an earlier one only
// when its build is no lower.
//
// Says for each entry whether it stays. One whose version can't be read does too, and is reported under the data's
// name.
std::vector<bool> SelectForVersion(
    const ClientVersion& application, std::span<const std::string_view> versions, std::string_view dataName);

// Leaves only the entries that apply, if there are any.
template<class Entry, class Version>
void RemoveDataNotForVersion(
    const ClientVersion& application, std::vector<Entry>& entries, Version version, std::string_view dataName)
{
    std::vector<std::string_view> versions;
    for (const Entry& entry : entries)
        versions.push_back(std::invoke(version, entry));
    const std::vector<bool> stays = SelectForVersion(application, versions, dataName);

    std::size_t index = 0;
    std::erase_if(entries, [&](const Entry&) { return !stays[index++]; });
}

} // namespace Game
