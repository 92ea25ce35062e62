#include "engine/device/Input.h"
#include "engine/graphics/Renderer.h"
#include "engine/ui/controls/Slider.h"
#include "game/cheats/GameCheats.h"
#include "game/economy/Economy.h"
#include "game/online/RIROPlayerManager.h"
#include "game/player/BoostManager.h"
#include "game/player/NUFManager.h"
#include "packages/ui/input/SmartTextInputField.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

class CheatMenuTest : public ScreensTest
{
protected:
    CheatMenuTest() { GameCheats::OfferMenu(m_game.Managers(), m_screens); }

    void PressKey(Engine::Key key)
    {
        Engine::Input::Current().m_keys.push_back({.m_key = key});
        Step();
    }
    void Submit(const std::string& value)
    {
        Engine::FindObject<UI::SmartTextInputField>()->SetText(value);
        Press("SubmitButton");
    }
};

TEST_F(CheatMenuTest, PagesLeadToCheatsThatChangeThePlayer)
{
    EXPECT_FALSE(CanPress("Player"));
    PressKey(Engine::Key::Tab);
    Press("Player");
    Press("Coins");
    const std::int64_t coins = m_game.Managers().m_economy.m_currency.Coins();
    Submit("-5");
    EXPECT_EQ(m_game.Managers().m_economy.m_currency.Coins(), coins);
    Submit("250");
    EXPECT_EQ(m_game.Managers().m_economy.m_currency.Coins(), coins + 250);

    Press("Chests");
    Press("Win a chest");
    ChestManager& chests = m_game.Managers().m_economy.m_chests;
    EXPECT_FALSE(chests.HasReadyChest());
    Press("Finish all timers");
    EXPECT_TRUE(chests.HasReadyChest());
    EXPECT_TRUE(chests.FreeChest()->Tracker().HasCompleted());

    PressKey(Engine::Key::Escape);
    EXPECT_TRUE(CanPress("Coins"));
    Press("Cheats");
    EXPECT_TRUE(CanPress("Player"));
    PressKey(Engine::Key::Escape);
    EXPECT_FALSE(CanPress("Player"));
}

TEST_F(CheatMenuTest, TheQuestionForASaveNeedsNoOtherPhone)
{
    const std::int64_t coins = m_game.Managers().m_economy.m_currency.Coins();
    PressKey(Engine::Key::Tab);
    Press("Player");
    Press("Choose a save");
    WaitFor("CloudConflict");
    Press("CloudButton");
    Press("KeepButton");
    WaitFor("MainMenu");
    EXPECT_EQ(m_game.Managers().m_economy.m_currency.Coins(), coins);
}

TEST_F(CheatMenuTest, TheQuestionForARatingNeedsNoMatches)
{
    PressKey(Engine::Key::Tab);
    Press("Player");
    Press("Ask for a rating");
    WaitFor("RateGamePopup");
}

TEST_F(CheatMenuTest, ALevelCanBeFinishedWhileItIsPlayed)
{
    PressKey(Engine::Key::Tab);
    Press("Match");
    EXPECT_FALSE(CanPress("Finish the level"));
    Press("Cheats");
    PressKey(Engine::Key::Tab);
    Press("PlayButton");
    WaitFor("PlayerHittingBall");
    PressKey(Engine::Key::Tab); // On the match's page.
    Press("Finish the level");
    WaitFor("LevelResults");
}

TEST_F(CheatMenuTest, TheMatchShowsWhereBallsGoAsLongAsOneWants)
{
    PressKey(Engine::Key::Tab);
    Press("Match");
    Press("State");
    PressKey(Engine::Key::Tab);
    Press("PlayButton");
    WaitFor("PlayerHittingBall");
    Pass(1);
    const Engine::Mesh& drawn = *Find<Engine::MeshRenderer>("Drawn")->m_mesh;
    const Engine::Vector3 place = m_game.Simulation().LocalBall()->m_lastHitPosition;
    EXPECT_TRUE(std::ranges::any_of(
        drawn.m_vertices, [&](const Engine::Vertex& vertex) { return Length(vertex.m_position - place) < 0.5F; }));

    PressKey(Engine::Key::Tab);
    Press("State");
    Step();
    EXPECT_TRUE(drawn.m_vertices.empty());
}

TEST_F(CheatMenuTest, ARecordedMatchCanBeWatched)
{
    PressKey(Engine::Key::Tab);
    Press("Match");
    Press("Record");
    PressKey(Engine::Key::Tab);
    Press("PlayButton");
    WaitFor("PlayerHittingBall");
    Pass(3);
    const std::string level = m_game.State().m_currentLevelName;
    Flow().QuitToMainMenu();
    WaitFor("MainMenu");
    Pass(1);

    PressKey(Engine::Key::Tab); // Where it was left.
    Press("Watch the recording");
    WaitFor("Replay");
    const auto subFrame = [this] { return int(m_game.Simulation().GetMatch().CurrentSubFrame()); };
    const int start = subFrame();
    Press("PlayPauseButton");
    Pass(2);
    Press("PlayPauseButton");
    const int paused = subFrame();
    EXPECT_NEAR(paused - start, 2500 / 16, 5); // With the half second before a press.
    Press("SpeedButton");
    Press("PlayPauseButton");
    Pass(2);
    EXPECT_NEAR(subFrame() - paused, 2 * 2000 / 16, 5);

    auto& track = *Find<Engine::Slider>("Track");
    track.SetValue(track.MaxValue() - 60);
    Step();
    EXPECT_EQ(subFrame(), start + int(track.MaxValue()) - 60);
    EXPECT_EQ(m_game.State().m_phase, GamePhase::Toy);
    EXPECT_EQ(m_game.State().m_currentLevelName, level);
    EXPECT_EQ(m_game.Managers().m_players.GetPlayerByID(m_game.Player().Id())->m_alias, m_game.Player().Name());
    Pass(1);
    Press("LeaveButton");
    WaitFor("MainMenu");
    Press("PlayButton"); // As if nothing had been watched.
    WaitFor("PlayerHittingBall");
}

} // namespace Game
