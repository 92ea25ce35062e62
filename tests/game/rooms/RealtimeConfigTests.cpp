#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/scenes/Assets.h"
#include "game/rooms/RealtimeConfig.h"
#include "game/rooms/RoomServers.h"
#include "services/rooms/protocol/Codes.h"

#include <gtest/gtest.h>

using Realtime::RealtimeConfig;

TEST(RealtimeConfigTest, ComparesVersions)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;
    const std::tuple<const char*, const char*, int> cases[] = {
        {"1.2.3", "1.2.3", 0}, {"1.2.3", "1.3.0", -1}, {"2.0.0", "1.9.9", 1},  {"1.2", "1.2.3", -1},
        {"1.2.3", "1.2", 1},   {"1.x.3", "1.2.3", -1}, {"1.2.3", "1.x.3", -1}, {"1.02.3", "1.2.3", -1},
        {"", "1.2.3", -1},     {"1.10.0", "1.9.0", 1}};
    for (const auto& [a, b, result] : cases)
        EXPECT_EQ(RealtimeConfig::IsVersionAOlder(a, b), result) << a << " and " << b;
}

TEST(RoomServersTest, AreOneOrOneForEachRegion)
{
    using Realtime::RoomServers;
    const std::pair<const char*, RoomServers> cases[] = {
        {"host:1", {{"EU", "host:1"}}},
        {"EU=host:1,US=[::1]:2", {{"EU", "host:1"}, {"US", "[::1]:2"}}},
        {"host", {}},
        {"EU=host:1,", {}},
        {"EU=host:1,EU=host:2", {}},
        {"=host:1", {}}};
    for (const auto& [text, expected] : cases)
    {
        RoomServers servers;
        const bool isRead = Realtime::ReadRoomServers(text, servers);
        EXPECT_EQ(isRead ? servers : RoomServers(), expected) << text;
    }
}

TEST(RealtimeConfigTest, TheGamesOwnSettingsMakeUsableRoomNames)
{
    Engine::Application application({.m_assets = std::make_shared<Engine::FolderSource>("content")});
    const Engine::Context::Scope current(application.GetContext());
    const auto* config = Engine::LoadResource<RealtimeConfig>("Realtime/RealtimeConfig");
    ASSERT_TRUE(config);
    EXPECT_EQ(std::size_t(config->m_roomNameMaxCharacters), Rooms::CodeLength);
    EXPECT_EQ(config->m_roomCharacters, Rooms::CodeCharacters);
    ASSERT_TRUE(config->GetRegionDataFromToken("eu"));
    EXPECT_EQ(config->GetRegionDataFromToken("eu"), config->GetRegionDataFromPrefix("Eu"));
    EXPECT_FALSE(config->GetRegionDataFromToken("XX"));
    EXPECT_EQ(config->m_maxPlayers, 8);
}
