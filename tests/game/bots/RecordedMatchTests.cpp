#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/scenes/AssetSource.h"
#include "game/bots/BotController.h"
#include "game/data/BalancingManager.h"
#include "game/data/RIROAssetBundleManager.h"
#include "game/match/GameController.h"
#include "game/match/GameModeManager.h"
#include "tests/game/match/support/TestMatch.h"
#include "tools/pack_bundles/packer/BundlePacker.h"

#include <filesystem>
#include <set>

#include <gtest/gtest.h>

using namespace Game;

namespace
{

constexpr int Slots = TestConfig.m_maxPlayerSlots;

// The play phase of a level with nobody but bots, who get in each other's way. Fails where a ball in sight leaps.
class BotRace
{
public:
    BotRace(const Level& level, const IGameModeRules& rules, std::uint32_t seed)
        : m_match(ShippedContent(), rules, Slots, TestConfig.m_substeps)
    {
        GameState& state = m_match.State();
        state.m_interstitialCounter = 1;
        state.m_currentLevelName = level.m_id;
        state.m_currentNode = level.m_node;
        state.m_botNameShuffleSeed = seed;
        m_match.ChangeLevel();
        for (Ball& ball : m_match.Balls())
        {
            const int slot = ball.BallIndex();
            PlayerState& bot = state.m_players.Bots()[std::size_t(slot)];
            bot.SetBotPlayer(PlayerId(slot), "", 1, 0, 0);
            bot.m_currentState = PlayState::Playing;
            bot.InitializePlayerSeed(seed * Slots + std::uint32_t(slot));
            ball.m_orvaneId = PlayerId(slot);
            ball.m_isBot = true;
            ball.m_lastHitPosition = level.m_startPositions[std::size_t(slot)];
            ball.PlaceAt(ball.m_lastHitPosition);
        }
        m_controller.EnterPhase(GamePhase::Toy, StartSubFrame);
    }

    void Play(IBotInputs& bots)
    {
        for (SubFrame subFrame = StartSubFrame + SubFrame(1); m_match.State().m_phase == GamePhase::Toy; ++subFrame)
        {
            std::vector<Engine::BallBody> bodies;
            for (const Ball& ball : m_match.Balls())
                bodies.push_back(ball.Body());
            m_match.BeginSubFrame(subFrame);
            if (m_match.Time().BeginsFrame(subFrame))
                for (Ball& ball : m_match.Balls())
                    ball.ApplyPlayerInput(
                        bots.GetBotInputAtFrame(m_match, ball.BallIndex(), m_match.Time().ToFrames(subFrame)));
            m_controller.AdvanceFrame(subFrame);
            m_match.Step();
            for (const Ball& ball : m_match.Balls())
                ExpectNoLeap(bodies[std::size_t(ball.BallIndex())], ball);
        }
    }

    std::vector<SubFrame> Goals() const
    {
        std::vector<SubFrame> goals;
        for (const Ball& ball : m_match.Balls())
            if (ball.HasSunkBall())
                goals.push_back(ball.m_frameBallSink);
        return goals;
    }

private:
    // Balls move by their speed, which may have changed on the way.
    void ExpectNoLeap(const Engine::BallBody& before, const Ball& ball) const
    {
        constexpr float Rush = 1; // Balls that hit each other hand on speed within the step.
        const Engine::BallBody& after = ball.Body();
        if (!before.m_isVisible || !after.m_isVisible)
            return;
        const float speed = std::max(
            {Engine::Length(before.m_velocity), Engine::Length(after.m_velocity),
             Engine::Length(ball.m_ballHitVelocity)});
        const auto step = float(m_match.Time().SubStepFrameNumberToTimeInSeconds(SubFrame(1)));
        EXPECT_LE(Engine::Distance(before.m_position, after.m_position), speed * step + Rush);
    }

    static constexpr SubFrame StartSubFrame{1003}; // Within a frame.

    Match m_match;
    GameController m_controller{m_match};
};

// Fails when levels or physics have changed so much that the recordings need to be made again.
TEST(Bots, ScoreOnEveryNode)
{
    const std::filesystem::path bundles =
        std::filesystem::path(testing::TempDir()) / ("recordings" + std::to_string(getpid()));
    std::filesystem::create_directories(bundles / "source/bots"); // The other bundles want pictures.
    std::filesystem::copy("content/Bundles/bots", bundles / "source/bots", std::filesystem::copy_options::recursive);
    Tools::PackBundles(bundles / "source", bundles);
    Engine::Application application(
        {.m_assets = std::make_shared<Engine::FolderSource>("content"), .m_repeatable = true});
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;
    Engine::Device::Current().m_streamingAssetsFolder = bundles;

    BotController& bots = *BotController::Instance();
    const Engine::Task<bool> files = RIROAssetBundleManager::Instance().Initialise();
    const Engine::Task<bool> start = bots.Initialise(*BalancingManager::Instance(), RIROAssetBundleManager::Instance());
    while (!start.IsComplete())
        application.Step();
    std::filesystem::remove_all(bundles);
    ASSERT_TRUE(start.Result());

    for (const Level& level : ShippedContent().m_levels)
    {
        SCOPED_TRACE(level.m_id);
        std::size_t count = 0;
        for (const std::uint32_t seed : {1, 2, 3, 4})
        {
            BotRace race(level, *GameModeManager::Instance(), seed);
            race.Play(bots);
            const std::vector<SubFrame> goals = race.Goals();
            EXPECT_GE(std::set(goals.begin(), goals.end()).size() + 1, goals.size()); // Two may meet by chance.
            count += goals.size();
        }
        EXPECT_GE(count, 5);
    }
}

} // namespace
