/*
 * Follows the connection state from the simulated phone, or from a receiver put in its place, to
 * the subscribers of NetworkStateChanged. Changes are told during a frame on the main thread, so
 * each test subscribes, alters the connection and then steps.
 */
#include "packages/core/platform/networkconnectivity/NetworkState.h"
#include "tests/packages/core/platform/PlatformTest.h"

#include <thread>

using Core::NetworkState;
using enum Core::NetworkState::Status;

namespace
{

class NetworkStateTest : public PlatformTest
{
protected:
    void Listen()
    {
        NetworkState::NetworkStateChanged().Add([this](NetworkState::Status status) { m_changes.push_back(status); });
    }

    using Changes = std::vector<NetworkState::Status>;
    Changes m_changes;
};

} // namespace

TEST_F(NetworkStateTest, FollowsThePhone)
{
    m_device.m_isConnected = false;
    Listen();
    EXPECT_EQ(NetworkState::CurrentState(), Unknown);
    Step(2);
    EXPECT_EQ(m_changes, Changes{Offline});
    m_device.m_isConnected = true;
    Step(3);
    m_device.m_isConnected = false;
    Step(3);
    EXPECT_EQ(m_changes, (Changes{Offline, Online, Offline}));

    // Destroy drops the subscribers along with the state. A new one starts as Unknown and reaches
    // Online within three frames, while the recorded changes stay at three.
    NetworkState::Destroy();
    EXPECT_EQ(NetworkState::CurrentState(), Unknown);
    m_device.m_isConnected = true;
    EXPECT_EQ(NetworkState::CurrentState(), Unknown);
    Step(3);
    EXPECT_EQ(NetworkState::CurrentState(), Online);
    EXPECT_EQ(m_changes.size(), 3U);
}

TEST_F(NetworkStateTest, TellsReportsOfAnotherThreadOnTheMainOne)
{
    Engine::PluginPointer listener;
    const auto receiver = std::make_shared<Engine::PluginObject>();
    receiver->Method("IsConnected", [] { return true; });
    receiver->Method("SetListener", [&](Engine::PluginPointer given) { listener = given; });
    // Replacing the constructor hands the test the listener, so it can report from a thread of its
    // choice.
    m_plugins.Class("com.tavelu.NetworkStateReceiver").Method("new", [&] { return receiver; });

    Listen();
    EXPECT_EQ(NetworkState::CurrentState(), Online);
    std::thread(
        [&]
        {
            // The state is already Online, so the first true changes nothing, and the second false
            // repeats the first. Two changes remain: Offline, Online.
            for (const bool connected : {true, false, false, true})
                listener->Call("StatusChanged", connected);
        })
        .join();
    // All four reports were made before the join, yet handlers wait for the next frame.
    EXPECT_EQ(m_changes, Changes{});
    Step(1);
    EXPECT_EQ(m_changes, (Changes{Offline, Online}));
    EXPECT_TRUE(m_console.Contains("Core: Network State Changed - Offline"));
}

TEST_F(NetworkStateTest, ReportsItselfOnlineElsewhere)
{
    m_device.m_platform = Engine::Platform::Desktop;
    Listen();
    EXPECT_EQ(NetworkState::CurrentState(), Unknown);
    Step(2);
    EXPECT_EQ(m_changes, Changes{Online});
}
