#include "engine/time/ClockSource.h"
#include "game/notifications/LiveNotifications.h"
#include "game/player/NUFManager.h"
#include "game/start/RiroGame.h"
#include "packages/script/Player.h"
#include "services/phone/Phone.h"
#include "services/rooms/server/LocalServer.h"
#include "tests/services/backend/TestBackEnd.h"

#include <gtest/gtest.h>

namespace Game
{

namespace
{

using namespace std::chrono_literals;
using Notices = std::vector<std::pair<int, std::string>>;

// The game on a phone, up to where a player would see the menu.
class NotificationsTest : public testing::Test
{
protected:
    NotificationsTest()
    {
        m_backEnd.Serve(m_game.Application());
        m_phone.Install(m_game.Application());
    }

    void Start()
    {
        const Engine::Task<bool> starting = m_game.Application().Do([this] { return m_game.StartManagers(); });
        while (!starting.IsComplete())
            Step();
        ASSERT_TRUE(starting.Result());
    }
    void Step(int frames = 1)
    {
        for (; frames > 0; --frames)
        {
            m_clock->Advance(50ms);
            m_rooms.Update();
            m_game.Application().Step();
        }
    }
    void Do(std::string_view script)
    {
        const Engine::Task<> doing =
            m_game.Application().Do([&] { return Script::Play(Script::Read(script), [] { return std::string(); }); });
        while (!doing.IsComplete())
            Step();
        doing.Result();
    }
    // The first with their titles, in the order in which they are due.
    Notices Scheduled() const
    {
        Notices notices;
        for (const Phones::Notice& notice : m_phone.m_notices.Notices())
            notices.emplace_back(notice.m_id, notice.m_title);
        return notices;
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Backend::TestBackEnd m_backEnd{*m_clock};
    Rooms::LocalServer m_rooms{*m_clock};
    Phones::Phone m_phone;
    LiveNotifications m_notifications{m_phone.m_permissions, m_phone.m_messenger};
    RiroGame m_game{
        {.m_backEnd = m_backEnd.Deployment(),
         .m_clock = m_clock,
         .m_language = Engine::SystemLanguage::German,
         .m_live = {.m_notifications = m_notifications}},
        [this](const std::string&) { return m_rooms.Open(); }};
};

} // namespace

TEST_F(NotificationsTest, PlayersAreRemindedInTheirLanguageOfWhatWaitsForThem)
{
    Start();
    const Notices always{
        {1, "Lust auf eine schnelle Runde?"}, {2, "Wir vermissen dich!"}, {3, "Dein Ball setzt Staub an"}};
    m_game.Application().Pause(true);
    EXPECT_EQ(Scheduled(), always);
    m_game.Application().Pause(false);
    EXPECT_EQ(Scheduled(), Notices());

    ChestManager& chests = m_game.Managers().m_economy.m_chests;
    m_game.Application().Do(
        [&]
        {
            ASSERT_TRUE(chests.TryGiveEarnedChest());
            chests.BeginTracker(chests.ChestInstances().front());
        });
    m_game.Application().Quit();
    Notices withChest = always;
    withChest.insert(withChest.begin(), {0, "Deine Truhe ist bereit!"});
    EXPECT_EQ(Scheduled(), withChest);
}

TEST_F(NotificationsTest, PlayersAreAskedOnceTheyKnowTheGame)
{
    Start();
    const auto asks = [this]
    { return m_game.Application().Do([&] { return m_notifications.ShouldAskForPermissions(); }); };
    const auto setPart = [this](int part)
    { m_game.Application().Do([&] { NUFManager::Instance()->SetNUFPart(part); }); };
    setPart(NUFManager::SECOND_GAME);
    EXPECT_FALSE(asks());
    setPart(NUFManager::SECOND_MENU);
    EXPECT_TRUE(asks());
    EXPECT_FALSE(asks());
    Start();
    m_game.Application().Do([&] { m_notifications.RequestPermissionForNotifications(); });
    Do("press PhoneAllow");
    EXPECT_TRUE(m_phone.m_permissions.HasUserAuthorizedPermission(Phones::Permissions::Notices));
}

TEST_F(NotificationsTest, TheBackEndLearnsHowToReachThePlayer)
{
    int registrations = 0;
    m_backEnd.m_losesRequest = [&](std::string_view path)
    {
        registrations += path == "/device/register/apn";
        return false;
    };
    m_phone.m_permissions.Set(Phones::Permissions::Notices, Notifications::PermissionState::Granted);
    Start();
    Step(20);
    EXPECT_EQ(registrations, 1);
    m_game.Application().Do([this] { m_phone.m_messenger.RenewToken(); });
    Step(20);
    EXPECT_EQ(registrations, 2);
}

} // namespace Game
