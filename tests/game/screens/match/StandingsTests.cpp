#include "engine/objects/Instantiate.h"
#include "engine/scenes/Assets.h"
#include "engine/ui/canvas/Canvas.h"
#include "game/followers/LeaderboardManager.h"
#include "game/match/RIROSimulation.h"
#include "game/screens/match/standings/LeaderboardUIControlComponent.h"
#include "game/screens/menu/MainMenuPopup.h"
#include "tests/game/screens/ScreensTest.h"

#include <gmock/gmock.h>

namespace Game
{

class StandingsTest : public ScreensTest
{
protected:
    using Type = LeaderboardUI::LeaderboardUIType;

    StandingsTest()
    {
        const auto* screen = Engine::FindObject<MainMenuPopup>(); // Any will do.
        m_control = &Engine::Instantiate(
            *Engine::LoadResource<LeaderboardUIControlComponent>("Interface/Standings/Leaderboard"),
            &screen->GetGameObject().GetComponentInChildren<Engine::Canvas>()->GetTransform());
        m_control->Initialise(Flow().Game());
    }

    void Show(Type type, const Standings& standings)
    {
        m_control->Display(type);
        m_control->GetComponent<LeaderboardInformationComposite>()->Show(standings);
    }

    // What a row says, or nothing for a free place.
    std::vector<std::string> Texts(int index) const
    {
        std::vector<std::string> texts;
        for (const auto* row : Engine::FindObjects<LeaderboardIndexComponent>())
            if (row->Index() == index)
                for (const auto* text : row->GetGameObject().GetComponentsInChildren<UI::SmartText>())
                    if (!text->GetText().empty())
                        texts.push_back(text->GetText());
        return texts;
    }

    float HeightOf(int index) const
    {
        for (const auto* row : Engine::FindObjects<LeaderboardIndexComponent>())
            if (row->Index() == index)
                return row->GetTransform().Children()[0]->Position().y;
        return 0;
    }

    LeaderboardUIControlComponent* m_control;
};

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(StandingsTest, PointsAreCountedAndPlayersChangePlaces)
{
    const Standings standings{
        .m_entries =
            {{.m_name = "<b>Ann", .m_level = 7, .m_pointsEarned = 3, .m_currentPoints = 8, .m_placeByPoints = 1},
             {.m_isLocal = true,
              .m_name = "Bob",
              .m_level = 9,
              .m_goalTimeMS = 12'340,
              .m_pointsEarned = 10,
              .m_currentPoints = 14,
              .m_placeByPoints = 0}},
        .m_scoreIsVisible = true};
    Show(Type::Tally, standings);
    Pass(0.5F);
    EXPECT_THAT(Texts(0), ElementsAre("1", "7", UI::SmartTextParser::Escape("<b>Ann"), "+3", "5"));
    EXPECT_THAT(Texts(1), ElementsAre("2", "9", "Bob", "12.34\u00A0s", "+10", "4"));
    EXPECT_THAT(Texts(2), IsEmpty());
    EXPECT_FALSE(Find<Engine::UIImage>("Gold")); // Ann has missed the hole.
    EXPECT_TRUE(Find<Engine::UIImage>("Silver"));
    EXPECT_GT(HeightOf(0), HeightOf(1));
    EXPECT_EQ(m_control->GetLocalPlayerLeaderboardIndexComponent()->Index(), 1);

    Pass(3);
    EXPECT_THAT(Texts(0), ElementsAre("2", "7", UI::SmartTextParser::Escape("<b>Ann"), "8"));
    EXPECT_THAT(Texts(1), ElementsAre("1", "9", "Bob", "12.34\u00A0s", "14"));
    EXPECT_LT(HeightOf(0), HeightOf(1));

    Show(Type::Tally, standings); // As when the crown changes hands.
    EXPECT_EQ(Texts(1)[0], "1");
}

TEST_F(StandingsTest, WhoComesHasTheRowOfSomebodyWhoLeft)
{
    const ScreenServices& game = Flow().Game();
    GameState& state = game.m_simulation.GetMatch().State();
    const int rows = game.m_simulation.GetMatch().MaxPlayerSlots();
    for (int id = 1; id <= rows + 2; ++id)
    {
        PlayerState player;
        player.m_orvaneId = PlayerId(id);
        player.m_playerScore = id;
        player.m_slotIndex = id % rows; // The last two have those of the first two.
        player.m_botPersonae.m_name = std::to_string(id);
        player.m_hasLeftTheGame = false;
        state.m_players.Humans()[std::size_t(player.m_slotIndex)] = player;
        game.m_leaderboard.PlayerSunkBall(*GameModeManager::Instance(), state, player, id == 1, SubFrame(id));
    }
    m_control->Display(Type::Tally);
    Pass(3);
    std::vector<std::string> names;
    for (const Standing& entry : Standings::Of(game).m_entries)
        names.push_back(entry.m_name);
    EXPECT_THAT(names, ElementsAre("3", "4", "5", "6", "7", "8", "9", "10"));
}

TEST_F(StandingsTest, WhoDidNotArriveHasNoPlaceYet)
{
    Show(
        Type::Running,
        {.m_entries = {
             {.m_name = "Ann", .m_goalTimeMS = 1000}, {.m_name = "Eve", .m_goalTimeMS = 2250}, {.m_name = "Bob"}}});
    Pass(0.1F);
    EXPECT_THAT(Texts(0), ElementsAre("1", "1.00\u00A0s"));
    EXPECT_THAT(Texts(1), ElementsAre("2", "+1.25\u00A0s"));
    EXPECT_THAT(Texts(2), ElementsAre("--"));
    EXPECT_EQ(m_control->GetLocalPlayerLeaderboardIndexComponent(), nullptr);
}

} // namespace Game
