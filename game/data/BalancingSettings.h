#pragma once

#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"
#include "game/data/ClientVersion.h"
#include "game/data/DuplicatesSettings.h"
#include "game/data/GameModeSettings.h"
#include "game/data/PlaySettings.h"

#include <tuple>

namespace Game
{

// All settings, for each version of the application and each test group.
class BalancingSettings
{
public:
    using Categories = std::tuple<
        CourseSettings, BoostSettings, BallSettings, ObstaclesSettings, TerrainObstaclesSettings, TimerSettings,
        BotBalancingSettings, MiscSettings, BestOfGameModeSettings, FriendsBestOfGameModeSettings, DuplicatesSettings>;

    struct ABVersion
    {
        std::string m_abVersion;
        Categories m_settings;

        void Visit(Engine::Archive& archive);
    };
    struct Entry
    {
        std::string m_clientVersion;
        std::vector<ABVersion> m_abVersions; // Never empty.

        void Visit(Engine::Archive& archive);
    };

    // What has another form is an exception, and changes nothing.
    void Load(const Engine::JsonValue& entries);
    Engine::JsonValue Serialize() const { return Engine::ToJson(m_clientVersions); }

    // Without any that apply, it is a std::runtime_error.
    void RemoveDataNotForVersion(const ClientVersion& application);

    const std::vector<Entry>& ClientVersions() const { return m_clientVersions; }
    // The first that there is.
    const ABVersion& CurrentVersion() const { return m_clientVersions.at(0).m_abVersions.at(0); }

private:
    std::vector<Entry> m_clientVersions;
};

} // namespace Game
