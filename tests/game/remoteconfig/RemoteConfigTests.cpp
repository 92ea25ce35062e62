/*
 * Starts a game against a test server and initialises RemoteConfigManager three times: disabled,
 * enabled, and with the server answering by an error. Loaded resources reach RemoteKeyValueConfig
 * through the OnConfigsLoaded event.
 */
#include "game/remoteconfig/RemoteConfigManager.h"
#include "game/remoteconfig/RemoteKeyValueConfig.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

using namespace Game;

using RemoteConfigTest = OrvaneTesting::OrvaneTest;

TEST_F(RemoteConfigTest, AsksOnceWhileTheGameStarts)
{
    Start({{"RemoteConfig", "1.0"}});
    m_server.Answer("/remote_app_config/v2/get", R"({"resources":[
        {"resource_name":"balancing_data","resource_version":"1","key_values":{"data":"x"}},
        {"resource_name":"KeyValueConfig","resource_version":"1","key_values":{"a":"1"}}]})");
    // Drops the calls made during the start, so that the check below sees only those of
    // Initialise.
    m_server.TakeCalls();
    auto& manager = RemoteConfigManager::Instance();
    RemoteKeyValueConfig config;
    manager.OnConfigsLoaded().Add([&config](const auto& resources) { config.LoadFromRemoteConfig(resources); });

    // While disabled it must succeed without asking the server or holding any data.
    EXPECT_TRUE(Await(manager.Initialise(m_manager)));
    EXPECT_TRUE(m_server.TakeCalls().empty());
    EXPECT_EQ(manager.BalancingDataResource(), nullptr);

    manager.m_enabled = true;
    EXPECT_TRUE(Await(manager.Initialise(m_manager)));
    EXPECT_EQ(manager.BalancingDataResource()->At("data"), "x");
    EXPECT_EQ(config.GetValue("a"), "1");
    EXPECT_EQ(config.GetValue("b"), std::nullopt);

    m_server.Answer("/remote_app_config/v2/get", {"", 500, "", ""});
    // Must still succeed and keep the data loaded before, although the server now has only an
    // error to give.
    EXPECT_TRUE(Await(manager.Initialise(m_manager)));
    EXPECT_EQ(manager.BalancingDataResource()->At("data"), "x");
}
