/*
 * Presses through a match from the menu and back, once by the player's choice and once for want of
 * a server.
 */
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

TEST_F(ScreensTest, OnePressPlaysAMatchAndAnAnswerLeavesIt)
{
    Press("PlayButton");
    WaitFor("LobbyUI");
    Press("LeaveButton");
    Press("MessageButton1"); // No.
    WaitFor("PlayerHittingBall");
    Press("LeaveButton");
    Press("MessageButton2");
    WaitFor("MainMenu");
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 0);

    // The menu must be able to start another match after one was left.
    Press("PlayButton");
    WaitFor("LobbyUI");
}

TEST_F(ScreensTest, WithoutAServerThePlayerHearsOfItAndComesBackToTheMenu)
{
    for (const std::string station : {"MainMenu", "LobbyUI", "PlayerHittingBall"})
    {
        SCOPED_TRACE(station);
        m_isServerGone = false;
        if (station != "MainMenu")
            Press("PlayButton");
        WaitFor(station);
        // From the menu the server is gone before Play is pressed; at the other stations it goes
        // while the player is already there.
        m_isServerGone = true;
        if (station == "MainMenu")
            Press("PlayButton");
        WaitForMessage();
        Press("MessageButton2"); // Giving up.
        WaitFor("MainMenu");
    }
}

} // namespace Game
