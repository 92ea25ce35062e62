#include "game/player/NUFManager.h"
#include "tests/game/live/LiveTest.h"

namespace Game
{

namespace
{

using Notices = std::vector<std::pair<int, std::string>>;

class NotificationsTest : public LiveTest
{
protected:
    NotificationsTest() : LiveTest(Engine::SystemLanguage::German) {}

    // The first with their titles, in the order in which they are due.
    Notices Scheduled() const
    {
        Notices notices;
        for (const Phones::Notice& notice : m_phone.m_notices.Notices())
            notices.emplace_back(notice.m_id, notice.m_title);
        return notices;
    }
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
    DoInGame(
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

TEST_F(NotificationsTest, DevelopersSeeAllOfThemSoon)
{
    const UI::Cheat cheat = m_services.Notifications().Cheats().front();
    const auto test = [&] { DoInGame(std::get<UI::Cheat::Action>(cheat.m_action)); };
    test(); // Before there are any.
    Start();
    test();
    m_game.Application().Pause(true);
    const std::vector<Phones::Notice> notices = m_phone.m_notices.Notices();
    ASSERT_EQ(notices.size(), 4U);
    EXPECT_EQ(notices.front().m_title, "Deine Truhe ist bereit!");
    EXPECT_EQ(notices.back().m_time - notices.front().m_time, 45'000);
}

TEST_F(NotificationsTest, PlayersAreAskedOnceTheyKnowTheGame)
{
    Start();
    const auto asks = [this] { return DoInGame([&] { return Live().m_notifications.ShouldAskForPermissions(); }); };
    const auto setPart = [this](int part) { DoInGame([&] { NUFManager::Instance()->SetNUFPart(part); }); };
    setPart(NUFManager::SECOND_GAME);
    EXPECT_FALSE(asks());
    setPart(NUFManager::SECOND_MENU);
    EXPECT_TRUE(asks());
    EXPECT_FALSE(asks());
    Start();
    DoInGame([&] { Live().m_notifications.RequestPermissionForNotifications(); });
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
    Step(1);
    EXPECT_EQ(registrations, 1);
    DoInGame([this] { m_phone.m_messenger.RenewToken(); });
    Step(1);
    EXPECT_EQ(registrations, 2);
}

} // namespace Game
