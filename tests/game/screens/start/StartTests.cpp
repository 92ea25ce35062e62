#include "engine/application/Application.h"
#include "engine/device/DeepLinks.h"
#include "engine/scenes/Assets.h"
#include "game/interface/GenericMessagePopup.h"
#include "game/online/RIROBootException.h"
#include "game/online/RealtimeManager.h"
#include "game/start/RIROLinkManager.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

// A device that starts the game.
class StartTest : public testing::Test
{
protected:
    struct Phone : GameOnPhone
    {
        Phone(StartTest& test, int userId, bool isReturning)
            : GameOnPhone(
                  {.m_clock = test.m_clock,
                   .m_userId = userId,
                   .m_randomSeed = std::uint64_t(userId), // Their new rooms have different codes.
                   .m_isReturning = isReturning},
                  [&test](const std::string&) { return test.m_rooms.Open(); })
        {
        }
        void OpenBy(const std::string& link)
        {
            m_game.Application().Do(
                [&]
                {
                    if (!link.empty())
                        Engine::DeepLinks::Current().Open(link);
                    m_screens.Open(m_game);
                });
        }
        // Empty outside of rooms.
        std::string RoomCode()
        {
            return m_game.Application().Do([this]
                                           { return m_screens.Flow().Game().m_realtime.Layer().GetRoom().RoomName(); });
        }
    };

    void WaitFor(const std::function<bool()>& condition, std::initializer_list<Phone*> phones)
    {
        Engine::Application& first = phones.begin()[0]->m_game.Application();
        for (int frame = 0; frame < 6000 && !first.Do(condition); ++frame)
        {
            m_clock->Advance(std::chrono::milliseconds(17));
            m_rooms.Update();
            for (Phone* phone : phones)
                phone->Step();
        }
        ASSERT_TRUE(first.Do(condition));
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
};

TEST_F(StartTest, LeadsPlayersWhereTheyBelong)
{
    Phone host(*this, 100, true);
    host.OpenBy("");
    WaitFor([&] { return host.m_screens.State() == "MainMenu"; }, {&host});
    host.m_game.Application().Do([&] { host.m_screens.Flow().CreatePrivateRoom(GameMode::FriendsBestOf).Forget(); });
    WaitFor([&] { return host.m_screens.State() == "LobbyUI"; }, {&host});
    const std::string code = host.RoomCode();

    const struct
    {
        bool m_isReturning;
        std::string m_link;
        std::string m_state;
        GameMode m_mode; // Of the room.
    } cases[] = {
        {true, "tavelu-parvolo://menu", "MainMenu", {}},
        {true, "tavelu-parvolo://Nowhere/" + code, "MainMenu", {}},
        {true, "tavelu-parvolo://JOIN/" + code, "LobbyUI", GameMode::FriendsBestOf},
        {false, "tavelu-parvolo://Join/" + code, "WaitingForPlayers", GameMode::NUF}};
    int userId = 200;
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.m_link);
        Phone phone(*this, ++userId, c.m_isReturning);
        phone.OpenBy(c.m_link);
        WaitFor([&] { return phone.m_screens.State() == c.m_state; }, {&phone, &host});
        EXPECT_EQ(phone.RoomCode().empty(), c.m_state == "MainMenu");
        EXPECT_EQ(phone.RoomCode() == code, c.m_mode == GameMode::FriendsBestOf);
        EXPECT_EQ(phone.m_game.State().m_mode, c.m_mode);
    }
}

TEST_F(StartTest, ALinkMayLeadToAnyScreenOfTheMenu)
{
    for (const char* screen : {"Store", "Settings"})
    {
        Phone phone(*this, 100, true);
        const auto setScreen = [screen]
        { Engine::LoadResource<DeepLinkList>("DeepLinks")->m_deepLinkDefinitions.back().m_flowTrigger = screen; };
        phone.m_game.Application().Do(setScreen);
        phone.OpenBy("tavelu-parvolo://Menu");
        WaitFor([&] { return phone.m_screens.State() == screen; }, {&phone});
        phone.Step();
        phone.m_game.Application().Do([&] { phone.m_screens.Flow().Trigger("Back"); });
        WaitFor([&] { return phone.m_screens.State() == "MainMenu"; }, {&phone});
    }
}

TEST_F(StartTest, ALinkWaitsWhileItLeadsNowhere)
{
    Phone host(*this, 100, true);
    Phone phone(*this, 200, true);
    for (Phone* each : {&host, &phone})
    {
        each->OpenBy("");
        WaitFor([&] { return each->m_screens.State() == "MainMenu"; }, {each, &host});
        each->m_game.Application().Do([&]
                                      { each->m_screens.Flow().CreatePrivateRoom(GameMode::FriendsBestOf).Forget(); });
        WaitFor([&] { return each->m_screens.State() == "LobbyUI"; }, {each, &host});
    }

    const std::string code = host.RoomCode();
    const std::string ownCode = phone.RoomCode();
    EXPECT_NE(ownCode, code);
    const auto openLink = [&]
    { phone.m_game.Application().Do([&] { Engine::DeepLinks::Current().Open("tavelu-parvolo://Join/" + code); }); };
    const auto leave = [&]
    {
        phone.Step();
        phone.m_game.Application().Do([&] { phone.m_screens.Flow().QuitToMainMenu(); });
        WaitFor([&] { return phone.RoomCode().empty(); }, {&phone, &host});
    };
    openLink();
    phone.Step();
    EXPECT_EQ(phone.RoomCode(), ownCode);
    leave();
    WaitFor([&] { return phone.RoomCode() == code && phone.m_screens.State() == "LobbyUI"; }, {&phone, &host});

    openLink(); // To get back from a chat to the game, say.
    leave();
    const auto end = m_clock->Monotonic() + std::chrono::seconds(10);
    WaitFor([&] { return m_clock->Monotonic() > end; }, {&phone, &host});
    EXPECT_EQ(phone.RoomCode(), "");
    openLink();
    WaitFor([&] { return phone.RoomCode() == code; }, {&phone, &host});
}

TEST_F(StartTest, AFailureIsToldAndEndsTheGame)
{
    Phone phone(*this, 100, true);
    phone.OpenBy("");
    const Engine::Context::Scope current(phone.m_game.Application().GetContext());
    phone.m_screens.Flow().m_startManagers = [](auto) -> Engine::Task<bool> { throw RIROBootException("no luck"); };
    const Engine::ConsoleCapture console;
    WaitFor([&] { return phone.m_screens.Flow().Game().m_messages.IsShowing(); }, {&phone});
    for (const auto* button : Engine::FindObjects<Engine::Button>())
        if (button->Name() == "MessageButton1")
            button->m_onClick.Raise();
    WaitFor([&] { return phone.m_game.Application().HasQuit(); }, {&phone});
}

TEST_F(StartTest, TheBackEndWritesTheQuestionForConsent)
{
    Phone phone(*this, 100, true);
    phone.OpenBy("");
    WaitFor([&] { return phone.m_screens.State() == "MainMenu"; }, {&phone});
    phone.m_game.Application().Do([&] { phone.m_screens.DoConsentFlow({"gdpr", "May we?", "Your data"}).Forget(); });
    phone.Step(); // Labels write their own texts as they open.
    const auto isShown = [](std::string_view text)
    {
        return std::ranges::any_of(
            Engine::FindObjects<UI::SmartText>(),
            [text](const UI::SmartText* line) { return line->GetText() == text; });
    };
    WaitFor([&] { return isShown("May we?") && isShown("Your data"); }, {&phone});
}

} // namespace Game
