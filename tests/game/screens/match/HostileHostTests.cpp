/*
 * Puts hosts with whom nobody can play into public rooms and checks that the player still gets
 * into a match, or back to the menu. HostileHost talks to the server through a rooms client alone
 * and treats whoever enters according to its Malice. FrozenMatchTest uses whole phones instead:
 * Ben hosts, and his accomplice stands still. Both fixtures drive their extra players in
 * StepFriend, so these act only while the test steps.
 */
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/time/Clock.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/online/RealtimeManager.h"
#include "game/rooms/Properties.h"
#include "game/rooms/RoomServiceRealtimeLayer.h"
#include "services/rooms/protocol/Messages.h"
#include "tests/game/screens/FriendsTest.h"

namespace Game
{

namespace
{

enum class Malice
{
    IsSilent,
    Kicks,
    SendsNonsense,
    NamesUnknownLevel,
    KicksWithFalseCause
};

// Makes public rooms in which nobody can play.
class HostileHost : public Rooms::Receiver
{
public:
    HostileHost(Rooms::LocalServer& server, const Engine::ClockSource& clock, Rooms::Room room, Malice malice)
        : m_client([&server](const std::string&) { return server.Open(); }, clock),
          m_room(std::move(room)),
          m_malice(malice)
    {
        // The receiver is added before Connect, so it can't miss the first callback. The members
        // are all set by now, which matters because OnConnectedToMaster uses m_room.
        m_client.AddReceiver(*this);
        m_client.SetUserId("666");
        m_client.Connect({.m_applicationId = Engine::Device::BuiltName(), .m_regions = {{"EU", "EU"}}});
    }

    Rooms::Client m_client;
    int m_victims = 0;

private:
    // The room can be made only once the client is connected. From then on each newcomer sets off
    // what m_malice names.
    void OnConnectedToMaster() override { m_client.CreateRoom("EUEVIL", m_room); }
    void OnPlayerEnteredRoom(const Rooms::Player& player) override
    {
        ++m_victims;
        // Only the newcomer is addressed, so whoever came earlier doesn't get the same again.
        const Rooms::EventOptions onlyThem{.m_targetActors = {player.m_actorNumber}};
        const std::vector<std::byte> nonsense(100, std::byte(2)); // A state, by its first byte.
        switch (m_malice)
        {
        // The newcomer waits for a handshake that never comes.
        case Malice::IsSilent:
            break;
        case Malice::Kicks:
            m_client.KickPlayer(player.m_actorNumber, Rooms::DisconnectCause::DisconnectByClientLogic);
            break;
        case Malice::SendsNonsense:
            m_client.RaiseEvent(1, std::span(nonsense), onlyThem);
            break;
        case Malice::NamesUnknownLevel:
        {
            // Written field by field as a proper handshake, unlike the nonsense above; only the
            // names in it lead nowhere.
            ByteWriter handshake(100);
            handshake.Write(Rollback::MessageType::Handshake);
            handshake.WriteText("ENV_NOWHERE", Rollback::TextForm::OneByte);
            handshake.WriteText("LEVELS_NOWHERE", Rollback::TextForm::OneByte);
            handshake.Write(std::int32_t(0));
            m_client.RaiseEvent(1, std::as_bytes(handshake.Written()), onlyThem);
            break;
        }
        case Malice::KicksWithFalseCause:
            // The cause is a number from the game's own enumeration, cast into the one of the
            // rooms.
            m_client.KickPlayer(
                player.m_actorNumber, Rooms::DisconnectCause(Realtime::RIRODisconnectCause::CloudReset), true);
            break;
        }
    }

    Rooms::Room m_room;
    Malice m_malice;
};

} // namespace

class HostileHostTest : public ScreensTest, public testing::WithParamInterface<Malice>
{
protected:
    // As the game itself would make it.
    HostileHostTest()
    {
        Press("PlayButton");
        WaitFor("LobbyUI");
        Pass(1);
        auto& layer = dynamic_cast<Realtime::RoomServiceRealtimeLayer&>(Flow().Game().m_realtime.Layer());
        // Copied while she is still in it. The hostile room takes over what the game had set, and
        // so passes for one of the game's own.
        Rooms::Room room = *layer.RoomClient().CurrentRoom();
        Flow().QuitToMainMenu();
        WaitFor("MainMenu");
        Pass(3); // Now that room is gone.
        // Built in place, since its client was given a reference to it as receiver. The second
        // that follows lets it connect and make its room.
        m_host.emplace(m_rooms, *m_clock, std::move(room), GetParam());
        Pass(1);
        EXPECT_TRUE(m_host->m_client.CurrentRoom());
    }

    void StepFriend() override
    {
        // Without this call the host neither connects nor sees who enters. It doesn't exist yet
        // while the constructor visits the game's own room.
        if (m_host)
            m_host->m_client.Service();
    }

    std::optional<HostileHost> m_host;
};

TEST_P(HostileHostTest, KeepsNobodyFromPlaying)
{
    Press("PlayButton");
    const double start = Engine::Clock::Current().RealtimeSinceStartup();
    const auto isPlaying = [this]
    { return Active() == "LobbyUI" && !Flow().Game().m_loadingScreen.ShowingLoadingScreen(); };
    // She has a minute of the game's clock to get past the host. The lobby counts only once the
    // loading screen is gone from it.
    while (!isPlaying() && Engine::Clock::Current().RealtimeSinceStartup() < start + 60)
        Step();
    EXPECT_TRUE(isPlaying());
    // Without a victim she would never have met the host, and the test would show nothing.
    EXPECT_GT(m_host->m_victims, 0);
    WaitFor("PlayerHittingBall");

    const int victims = m_host->m_victims;
    Flow().QuitToMainMenu();
    WaitFor("MainMenu");
    Pass(61); // That was long ago.
    Press("PlayButton");
    WaitFor("LobbyUI");
    // The count stands still, so she wasn't led to that host again, even after more than a minute.
    EXPECT_EQ(m_host->m_victims, victims);
}

INSTANTIATE_TEST_SUITE_P(
    All, HostileHostTest,
    testing::Values(
        Malice::IsSilent, Malice::Kicks, Malice::SendsNonsense, Malice::NamesUnknownLevel,
        Malice::KicksWithFalseCause));

using SilentHostTest = HostileHostTest;

// The alias gives the same fixture a second suite name, so this test runs with IsSilent alone and
// not with the other malices.
TEST_P(SilentHostTest, EscapeLeadsBack)
{
    Press("PlayButton");
    Pass(5);
    EXPECT_TRUE(Flow().Game().m_loadingScreen.ShowingLoadingScreen());
    // The silent host has kept her under the loading screen for five seconds. Escape has to lead
    // out of there without any message.
    Engine::Input::Current().m_keys.push_back({Engine::Key::Escape});
    Pass(2);
    WaitFor("MainMenu");
    EXPECT_FALSE(Flow().Game().m_loadingScreen.ShowingLoadingScreen());
    EXPECT_FALSE(Flow().Game().m_messages.IsShowing());
}

INSTANTIATE_TEST_SUITE_P(Silent, SilentHostTest, testing::Values(Malice::IsSilent));

// Ben hosts a public match, and an accomplice of his stands still in it. He lets them.
class FrozenMatchTest : public FriendsTest
{
protected:
    struct Lenient : LosableLink
    {
        using LosableLink::LosableLink;
        // Kicks are dropped on their way out, so Ben's game can't rid the match of his accomplice.
        // What can't be decoded passes like the rest.
        void Send(std::span<const std::byte> message) override
        {
            const std::optional<Rooms::Request> request = Rooms::DecodeRequest(message);
            if (!request || !std::holds_alternative<Rooms::PlayerKick>(*request))
                LosableLink::Send(message);
        }
    };
    std::unique_ptr<Rooms::Link> OpenFriendsLink() override
    {
        return std::make_unique<Lenient>(m_rooms.Open(), m_isBenGone);
    }

    static void Play(GameOnPhone& phone)
    {
        phone.m_game.Application().Do([&] { phone.m_screens.Flow().CreatePublicRoom(GameMode::BestOf).Forget(); });
    }
    void StepFriend() override
    {
        FriendsTest::StepFriend();
        // Only the rooms client is serviced, so the connection lives on while the game itself does
        // nothing, and the accomplice keeps the place in the room.
        if (m_isFrozen) // It still answers the server.
            m_accomplice.m_game.Application().Do([this] { RoomClientOf(m_accomplice).Service(); });
        else
            m_accomplice.Step();
    }
    static Rooms::Client& RoomClientOf(GameOnPhone& phone)
    {
        auto& layer = phone.m_screens.Flow().Game().m_realtime.Layer();
        return dynamic_cast<Realtime::RoomServiceRealtimeLayer&>(layer).RoomClient();
    }

    bool m_isBenGone = false;
    bool m_isFrozen = false;
    GameOnPhone m_accomplice{{.m_clock = m_clock, .m_userId = 300, .m_randomSeed = 3}, [this](const std::string&) {
                                 return m_rooms.Open();
                             }};
};

TEST_F(FrozenMatchTest, HoldsNobodyForLong)
{
    m_accomplice.Open();
    Pass(10);
    Play(*m_friend);
    Pass(2);
    Play(m_accomplice);
    Pass(2);
    // The accomplice has to be in Ben's room before the freeze, as that game takes no further step
    // afterwards.
    ASSERT_EQ(Room(m_friend->m_game).PlayerCount(), 2);
    m_isFrozen = true;
    Pass(1);
    // First she gives up with Escape, then she waits. Both times she lands in Ben's room, so
    // giving up once doesn't keep her from it. The break leaves her there, and after the loop she
    // has to be playing in another room.
    for (const bool isPatient : {false, true})
    {
        Press("PlayButton");
        Pass(3);
        EXPECT_EQ(Room(m_game).RoomName(), Room(m_friend->m_game).RoomName());
        if (isPatient)
            break;
        Engine::Input::Current().m_keys.push_back({Engine::Key::Escape});
        WaitFor("MainMenu");
        Pass(1);
    }
    WaitFor("PlayerHittingBall");
    EXPECT_NE(Room(m_game).RoomName(), Room(m_friend->m_game).RoomName());
}

} // namespace Game
