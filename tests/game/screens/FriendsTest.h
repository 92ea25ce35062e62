/*
 * Adds a second phone to ScreensTest, on the same clock, rooms and back-end. The base's Step calls
 * StepFriend, so both devices advance together whenever a test waits. Searches for objects look in
 * the current application, which is Ann's by default; whatever concerns Ben's has to run inside
 * his.
 */
#pragma once

#include "game/online/RealtimeManager.h"
#include "packages/ui/input/SmartTextInputField.h"
#include "services/rooms/transport/DelayedLink.h"
#include "tests/game/screens/ScreensTest.h"

#include <filesystem>
#include <random>

namespace Game
{

// Two devices on the same rooms. What the test does happens on Ann's, but for a scope of Ben's.
class FriendsTest : public ScreensTest
{
protected:
    FriendsTest()
    {
        std::filesystem::remove_all(m_folder);
        StartFriend();
    }
    ~FriendsTest() override
    {
        // The device goes before its folder, in which it keeps its data.
        m_friend.reset();
        std::filesystem::remove_all(m_folder);
    }

    // Can be called again in a test: emplace destroys the running device, and the new one starts
    // from the same folder.
    void StartFriend()
    {
        m_friend.emplace(
            GameOnPhone::Settings{
                .m_clock = m_clock,
                .m_backEnd = m_backEnd.Deployment(),
                .m_userId = 200,
                .m_alias = "Ben",
                .m_dataFolder = m_folder / "game",
                .m_phone = {.m_folder = m_folder / "phone"}, // The same person picks it up again.
                .m_randomSeed = 2},
            Rooms::WithConditions([this](const std::string&) { return OpenFriendsLink(); }, m_network, *m_clock, 1));
        m_backEnd.Serve(m_friend->m_game.Application());
        m_friend->Open();
    }
    // Asked anew for each link, so a derived test can decide what Ben gets. While this constructor
    // runs, it is this version that answers.
    virtual std::unique_ptr<Rooms::Link> OpenFriendsLink() { return m_rooms.Open(); }
    // The base's constructor already steps, but reaches its own empty version, as this class isn't
    // built by then.
    void StepFriend() override
    {
        if (m_friend && !m_isFriendAway)
            m_friend->Step();
    }

    void TypeCode(const std::string& code) { Engine::FindObject<UI::SmartTextInputField>()->SetText(code); }
    // From the menu.
    void EnterCode(const std::string& code)
    {
        Press("FriendsButton");
        Press("EnterCodeButton");
        TypeCode(code);
        Press("JoinButton");
    }
    static const Realtime::IRealtimeRoom& Room(RiroGame& game)
    {
        // Instance() is asked inside the given game's application, which tells Ann's room from
        // Ben's. The return type auto& hands on the room itself and not a copy.
        return game.Application().Do([]() -> auto& { return RealtimeManager::Instance()->Layer().GetRoom(); });
    }
    bool AreBothIn(const std::string& state)
    {
        return m_game.Application().Do([&] { return m_screens.State() == state; }) &&
               m_friend->m_game.Application().Do([&] { return m_friend->m_screens.State() == state; });
    }
    void WaitForBoth(const std::string& state)
    {
        // At 17 ms a frame this allows 340 seconds of virtual time.
        for (int frame = 0; frame < 20'000 && !AreBothIn(state); ++frame)
            Step();
        ASSERT_TRUE(AreBothIn(state));
    }
    static bool IsShown(std::string_view text)
    {
        return std::ranges::any_of(
            Engine::FindObjects<UI::SmartText>(), [text](const auto* shown) { return shown->GetText() == text; });
    }

    const std::filesystem::path m_folder =
        std::filesystem::temp_directory_path() / ("friends-" + std::to_string(std::random_device()()));
    Rooms::LinkConditions m_network{.m_delay = std::chrono::milliseconds(20)};
    std::optional<GameOnPhone> m_friend;
    bool m_isFriendAway = false; // In another application, so that the game stands still.
};

} // namespace Game
