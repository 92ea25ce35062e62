/*
 * Reads settings nested by application version, test group and category, and cuts them down to the
 * versions that apply. Load comes first, then RemoveDataNotForVersion; after both, CurrentVersion
 * has an entry to give.
 */
#include "game/data/BalancingSettings.h"

#include "game/data/BalancingRow.h"

namespace Game
{

namespace
{

// The values of all categories lie side by side.
struct Values
{
    BalancingSettings::Categories& m_categories;

    void Visit(Engine::Archive& archive)
    {
        // All categories visit one archive, so a field can serve several: "bot_version" goes to
        // three of them.
        std::apply([&archive](auto&... category) { (category.Visit(archive), ...); }, m_categories);
    }
};

} // namespace

void BalancingSettings::ABVersion::Visit(Engine::Archive& archive)
{
    Values values{m_settings};
    archive.Require("ab_version", m_abVersion);
    archive.Require("balancing_settings", values);
}

void BalancingSettings::Entry::Visit(Engine::Archive& archive)
{
    archive.Require("client_version", m_clientVersion);
    archive.Require("ab_versions", m_abVersions);
    // CurrentVersion takes the first group without looking, so an empty list must not get through.
    if (m_abVersions.empty())
        archive.Fail("there are no settings for version " + m_clientVersion);
}

void BalancingSettings::Load(const Engine::JsonValue& entries)
{
    m_clientVersions = ReadBalancingList<Entry>(entries);
}

void BalancingSettings::RemoveDataNotForVersion(const ClientVersion& application)
{
    Game::RemoveDataNotForVersion(application, m_clientVersions, &Entry::m_clientVersion, "BalancingSettings");
    // The entries are already gone when this throws, unlike after a failed Load.
    if (m_clientVersions.empty())
        throw std::runtime_error("BalancingSettings has nothing for this version of the application");
}

} // namespace Game
