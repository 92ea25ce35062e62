#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/random/Random.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "game/data/BalancingManager.h"
#include "game/match/CourseOrder.h"
#include "game/match/StateCheck.h"
#include "packages/rollback/StateComparison.h"
#include "tests/game/match/support/TestMatch.h"
#include "tests/support/Allocations.h"

#include <gtest/gtest.h>

using namespace Game;
using Engine::Vector3;
using InputType = PlayerInput::InputType;
using EventType = HostEventInput::EventType;

namespace
{

class MatchTest : public testing::Test
{
protected:
    // People alone on a level, at play.
    std::unique_ptr<TestMatch> Play(const std::string& level, int node, int people = 2)
    {
        auto match = std::make_unique<TestMatch>(
            1, GameMode::Endless, ILocalGame::MatchOptions{{{"ENV_BEACH_01", level, node}}});
        match->m_rules.m_bots = {};
        for (int slot = 0; slot < people; ++slot)
            match->Join(slot);
        EXPECT_TRUE(match->PlayUntil(GamePhase::Toy));
        return match;
    }
    std::unique_ptr<TestMatch> PlayInRectangle(int people = 2) { return Play("LEVELS_RECTANGLE_01", 5, people); }

    static PlayerInput Shot(const Vector3& velocity) { return {.m_type = InputType::Hit, .m_velocity = velocity}; }
    static PlayerInput Boost(BoostType type) { return {.m_type = InputType::BoostChanged, .m_boostType = type}; }

    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;

    const Vector3 m_water{-4, 0.75F, 4}; // Of the rectangle.
};

// Some are better.
TEST_F(MatchTest, EverybodyHasEachStartInTurn)
{
    const auto match = PlayInRectangle();
    std::array<std::set<std::size_t>, Level::StartCount> starts;
    for (int& level = match->State().m_totalCompletedLevels = 0; level < Level::StartCount; ++level)
    {
        std::set<std::size_t> taken;
        for (int slot = 0; slot < Level::StartCount; ++slot)
            taken.insert(*starts[std::size_t(slot)].insert(match->Simulation().GetMatch().StartOf(slot)).first);
        EXPECT_EQ(taken.size(), starts.size());
    }
    for (const auto& had : starts)
        EXPECT_EQ(had.size(), starts.size());
}

TEST_F(MatchTest, AShotStartsAfterItsDelayAndRollsToRest)
{
    const auto match = PlayInRectangle();
    match->Act(0, Shot({12, 0, 0}));
    match->PlayFrame();
    EXPECT_TRUE(match->BallOf(0).HasPendingHit());
    match->PlaySeconds(0.2);
    EXPECT_EQ(match->BallOf(0).m_totalStrokes, 1);
    EXPECT_TRUE(match->BallOf(0).m_isMoving);
    ASSERT_TRUE(match->PlayUntil([&] { return !match->BallOf(0).m_isMoving; }, 10));
    EXPECT_GT(match->BallOf(0).Body().m_position.x, match->BallOf(0).m_lastHitPosition.x + 5);
    EXPECT_FLOAT_EQ(match->BallOf(0).Body().m_position.y, 0.75F);
}

TEST_F(MatchTest, ADrownedBallComesBackToItsLastShot)
{
    for (const bool isShotWaiting : {false, true})
    {
        SCOPED_TRACE(isShotWaiting);
        const auto match = PlayInRectangle();
        const Vector3 start = match->BallOf(0).m_lastHitPosition;
        if (isShotWaiting)
            match->Act(0, Shot({12, 0, 0}));
        match->PlayFrame();
        match->BallOf(0).PlaceAt(m_water);
        match->PlayFrame();
        EXPECT_FALSE(match->BallOf(0).IsVisible());
        match->PlayFrame();
        EXPECT_EQ(match->InputOf(0).m_type, InputType::Drowned);
        match->PlaySeconds(1.5);
        EXPECT_TRUE(match->BallOf(0).IsVisible());
        EXPECT_FLOAT_EQ(match->BallOf(0).Body().m_position.x, start.x);
        EXPECT_EQ(match->BallOf(0).m_totalStrokes, 0);
    }
}

// Wings may have carried the ball anywhere over the water, from where it was shot, and another may lie where it would
// come back.
TEST_F(MatchTest, NoBallComesBackIntoTheWater)
{
    constexpr float Radius = Engine::PhysicsWorld::BallRadius;
    const TestRules rules;
    Match match(ShippedContent(), rules, TestConfig.m_maxPlayerSlots, TestConfig.m_substeps);
    Ball& ball = match.Balls()[0];
    Ball& other = match.Balls()[1];
    const auto staysDry = [&](const Vector3& shotFrom)
    {
        const auto place = match.FindFreePlace(shotFrom);
        if (!place)
            return false;
        ball.PlaceAt(*place);
        for (int step = 0; step < 60; ++step)
            match.Step();
        return ball.IsVisible() && Engine::Distance(ball.Body().m_position, *place) < 0.1F;
    };
    int places = 0;
    for (const Level& level : ShippedContent().m_levels)
    {
        match.State().m_currentLevelName = level.m_id;
        match.State().m_currentNode = level.m_node;
        match.ChangeLevel();
        for (std::size_t i = 0; i < level.m_objects.size(); ++i)
        {
            if (level.m_objects[i] != LevelObject::Water)
                continue;
            const Engine::Collider& pond = level.m_colliders[i];
            const Vector3 half = std::get<Engine::BoxCollider>(pond.m_shape).m_size / 2;
            const Vector3 middle{pond.m_position.x, Radius, pond.m_position.z};
            for (float x = -half.x; x <= half.x; x += 0.5F)
                for (float z = -half.z; z <= half.z; z += 0.5F)
                {
                    const Vector3 way = pond.m_rotation * Vector3{x, 0, z};
                    if (level.m_collision->IsTouched(middle + way, Radius, SolidLayers) ||
                        level.m_collision->RayCast(middle, way, Engine::Length(way)))
                        continue; // No ball gets there.
                    SCOPED_TRACE(
                        testing::Message()
                        << level.m_id << level.m_node << ": " << (middle + way).x << ", " << (middle + way).z);
                    EXPECT_TRUE(staysDry(middle + way));
                    other.PlaceAt(ball.Body().m_position);
                    ball.Hide();
                    EXPECT_TRUE(staysDry(middle + way));
                    ball.Hide();
                    other.Hide();
                    ++places;
                }
        }
    }
    EXPECT_GT(places, 100);
}

// Neither it nor the one that lies there by now is pushed away.
TEST_F(MatchTest, ADrownedBallComesBackBesideOthers)
{
    const auto match = PlayInRectangle();
    const Vector3 start = match->BallOf(0).m_lastHitPosition;
    match->BallOf(0).PlaceAt(m_water);
    match->PlayFrame();
    match->BallOf(1).PlaceAt(start);
    match->PlaySeconds(1.5);
    EXPECT_TRUE(match->BallOf(0).IsVisible());
    EXPECT_EQ(match->BallOf(1).Body().m_position.x, start.x);
    EXPECT_LT(Engine::Distance(match->BallOf(0).Body().m_position, start), 4);
}

// It slides at most where something has just hit it.
TEST_F(MatchTest, ABallRolls)
{
    const auto match = PlayInRectangle();
    match->BallOf(0).PlaceAt({-20, 0.75F, -10});
    match->Act(0, Shot({0, 0, -30})); // Off the wall and back.
    const Engine::BallBody& ball = match->BallOf(0).Body();
    int sliding = 0;
    int moving = 0;
    for (int frame = 0; frame < 40; ++frame)
    {
        match->PlayFrame();
        const Vector3 rolled = Engine::PhysicsWorld::BallRadius * Engine::Cross(ball.m_angularVelocity, Vector3::Up);
        const float speed = Engine::Length(ball.m_velocity);
        moving += speed > 0;
        sliding += Engine::Distance(ball.m_velocity, rolled) > 0.1F * speed;
    }
    EXPECT_GT(moving, 15);
    EXPECT_LT(sliding, moving / 5);
}

TEST_F(MatchTest, WingsCarryABallOverWaterUntilTheyEnd)
{
    const auto match = Play("LEVELS_T_SHAPE_01", 1);
    match->Act(0, Boost(BoostType::Wings));
    match->PlayFrame();
    match->BallOf(0).PlaceAt({16.5F, 0.75F, 9.5F}); // There is ice, too.
    match->PlaySeconds(1);
    EXPECT_TRUE(match->BallOf(0).IsVisible());
    match->Act(0, Boost(BoostType::None));
    match->PlayFrame();
    EXPECT_FALSE(match->BallOf(0).IsVisible());
    EXPECT_EQ(match->BallOf(0).Body().m_damping, ShippedContent().m_terrain.m_baseDrag);
    EXPECT_EQ(match->State().m_players.Humans()[0].m_playerBoosts[BoostType::Wings], 4) << "They were not used up.";
}

TEST_F(MatchTest, ABoostIsUsedUpOnceTheBallRests)
{
    const auto match = PlayInRectangle();
    match->Act(0, Boost(BoostType::Speed));
    match->PlayFrame();
    EXPECT_FLOAT_EQ(match->BallOf(0).m_impulseMultiplier, 1.5F);
    match->Act(0, Shot({12, 0, 0}));
    match->PlaySeconds(0.5);
    ASSERT_TRUE(match->PlayUntil([&] { return !match->BallOf(0).m_isMoving; }, 10));
    match->PlayFrame();
    EXPECT_EQ(match->BallOf(0).m_currentBoost, BoostType::None);
    EXPECT_FLOAT_EQ(match->BallOf(0).m_impulseMultiplier, 1);
    EXPECT_EQ(match->State().m_players.Humans()[0].m_playerBoosts[BoostType::Speed], 4);
}

TEST_F(MatchTest, OthersDontUseUpABounceThatWaits)
{
    const auto match = PlayInRectangle(1);
    match->Act(0, Boost(BoostType::Bounce));
    match->PlayFrame();
    for (int bumps = 0; bumps < 9; ++bumps)
        match->BallOf(0).OnContact(Engine::PhysicsWorld::FirstBall + 1);
    match->PlayFrame();
    EXPECT_EQ(match->BallOf(0).m_currentBoost, BoostType::Bounce);
    EXPECT_EQ(match->State().m_players.Humans()[0].m_playerBoosts[BoostType::Bounce], 3);
}

TEST_F(MatchTest, ASpringSlowsNoShotDown)
{
    const auto speedBehindWall = [this](BoostType boost, float speed)
    {
        const auto match = PlayInRectangle();
        match->Act(0, Boost(boost));
        match->PlayFrame();
        Ball& ball = match->BallOf(0);
        ball.PlaceAt({18, 0.75F, 0});
        ball.Body().m_velocity = {speed, 0, 0};
        EXPECT_TRUE(match->PlayUntil([&] { return ball.Body().m_velocity.x < 0; }, 1));
        return Engine::Length(ball.Body().m_velocity);
    };
    EXPECT_GT(speedBehindWall(BoostType::Bounce, 20), speedBehindWall(BoostType::None, 20));
    EXPECT_GE(speedBehindWall(BoostType::Bounce, 100), speedBehindWall(BoostType::None, 100));
}

TEST_F(MatchTest, ABumperKicksAFewTimesForEachShot)
{
    for (const int bouncesBefore : {0, 2, 3})
    {
        const auto match = PlayInRectangle();
        Ball& ball = match->BallOf(0);
        const auto& level = match->Simulation().GetMatch().CurrentLevel();
        const auto bumper =
            std::size_t(std::ranges::find(level.m_objects, LevelObject::Bumper) - level.m_objects.begin());
        ball.PlaceAt({12, 0.75F, 6}); // Left of the bumper at (14, 6).
        ball.m_bumperBounces[bumper] = std::uint8_t(bouncesBefore);
        ball.Body().m_velocity = {15, 0, 0};
        ASSERT_TRUE(match->PlayUntil([&] { return ball.Body().m_velocity.x < 0; }, 1));
        const bool isKicked = Engine::Length(ball.Body().m_velocity) > 15;
        EXPECT_EQ(isKicked, bouncesBefore < 3) << bouncesBefore;
    }
}

// Some are as long as the course.
TEST_F(MatchTest, WallsSoundWhereTheyAreHit)
{
    const auto match = PlayInRectangle(1);
    std::vector<Vector3> knocks;
    match->m_effects.EventTriggered<PlayAudioEvent>().Add(
        [&](int, SubFrame, const PlayAudioEvent& event)
        {
            if (event.m_type == AudioType::HitWall)
                knocks.push_back(event.m_position.value());
        });
    match->BallOf(0).PlaceAt({20.5F, 0.75F, 0});
    match->Act(0, Shot({0, 0, 60}));
    match->PlaySeconds(5);
    ASSERT_FALSE(knocks.empty());
    EXPECT_LT(Engine::Distance(knocks[0], {20.5F, 0.75F, 12}), 2);
}

TEST_F(MatchTest, TheCrowdCheersForThreeGoals)
{
    const auto match = PlayInRectangle(5);
    std::vector<AudioType> cheers;
    match->m_effects.EventTriggered<PlayAudioEvent>().Add([&](int, SubFrame, const PlayAudioEvent& event)
                                                          { cheers.push_back(event.m_type); });
    for (const int slot : {2, 0, 3, 1})
    {
        match->BallOf(slot).m_frameBallSink = match->Simulation().GetMatch().CurrentSubFrame();
        match->BallOf(slot).PlayGoalCheeringSound();
        match->PlayFrame();
    }
    EXPECT_EQ(
        cheers, (std::vector{AudioType::GoalCheering1st, AudioType::GoalCheering2nd, AudioType::GoalCheering3rd}));
}

TEST_F(MatchTest, AFastBallIsInIfAnotherOneStopsItOnTheHole)
{
    for (const bool isStopped : {false, true})
    {
        const auto match = PlayInRectangle();
        const Vector3 goal = match->Simulation().GetMatch().CurrentLevel().m_goal + Vector3{0, 0.75F, 0};
        if (isStopped)
            match->BallOf(1).PlaceAt(goal + Vector3{0, 0, 1.6F});
        match->BallOf(0).PlaceAt(goal - Vector3{0, 0, 2.5F});
        match->BallOf(0).Body().m_velocity = {0, 0, 40};
        match->PlaySeconds(0.2);
        EXPECT_EQ(match->BallOf(0).HasSunkBall(), isStopped);
    }
}

// The owner tells of a goal once, and not at all when it turns out not to have happened.
TEST_F(MatchTest, AGoalIsToldOnce)
{
    const auto match = PlayInRectangle();
    Rollback::RollbackDataBuffer before(TestConfig.m_maxGameStateBufferCapacity);
    match->Simulation().SaveGameState(before);
    const Vector3 goal = match->Simulation().GetMatch().CurrentLevel().m_goal + Vector3{0, 0.75F, 0};

    match->BallOf(0).PlaceAt(goal);
    match->PlayFrame();
    EXPECT_FALSE(match->BallOf(0).IsVisible());
    match->Simulation().LoadGameState(before);
    match->PlayFrame();
    EXPECT_NE(match->InputOf(0).m_type, InputType::Goal);

    match->BallOf(0).PlaceAt(goal);
    int told = 0;
    for (int i = 0; i < 5; ++i)
    {
        match->PlayFrame();
        told += match->InputOf(0).m_type == InputType::Goal;
    }
    EXPECT_EQ(told, 1);
    const PlayerState& player = match->State().m_players.Humans()[0];
    EXPECT_EQ(player.m_playerScore, 9);

    const SubFrame sunkAt = match->BallOf(0).m_frameBallSink;
    match->Act(0, {.m_type = InputType::Goal});
    match->PlayFrame();
    EXPECT_EQ(match->BallOf(0).m_frameBallSink, sunkAt);
    EXPECT_EQ(player.m_playerScore, 9);
}

// It is told when the level is over already.
TEST_F(MatchTest, AGoalOfTheLastMomentCounts)
{
    const auto match = PlayInRectangle();
    match->BallOf(0).PlaceAt(match->Simulation().GetMatch().CurrentLevel().m_goal + Vector3{0, 0.75F, 0});
    match->State().m_nextPhaseAtFrame = SubFrame(1);
    for (int i = 0; i < 5; ++i)
        match->PlayFrame();
    EXPECT_EQ(match->State().m_phase, GamePhase::Results);
    EXPECT_EQ(match->State().m_players.Humans()[0].m_playerScore, 9);
}

// Whoever plays on another phone may not have heard yet that the level is over. Nobody celebrates such a goal, either.
TEST_F(MatchTest, NoGoalCountsWhileTheResultsShow)
{
    for (const bool isTold : {false, true})
    {
        const auto match = PlayInRectangle();
        int celebrations = 0;
        const auto celebrate = [&](int, SubFrame, const PlayGoalVFXEvent&) { ++celebrations; };
        match->m_effects.EventTriggered<PlayGoalVFXEvent>().Add(celebrate);
        match->State().m_nextPhaseAtFrame = SubFrame(1);
        for (int i = 0; i < 5; ++i)
            match->PlayFrame();
        ASSERT_EQ(match->State().m_phase, GamePhase::Results);
        if (isTold)
            match->Act(0, {.m_type = InputType::Goal, .m_subFrame = match->Simulation().GetMatch().CurrentSubFrame()});
        else
            match->BallOf(0).PlaceAt(match->Simulation().GetMatch().CurrentLevel().m_goal + Vector3{0, 0.75F, 0});
        for (int i = 0; i < 5; ++i)
            match->PlayFrame();
        EXPECT_EQ(match->State().m_players.Humans()[0].m_playerScore, 0);
        EXPECT_FALSE(match->BallOf(0).HasSunkBall());
        EXPECT_EQ(celebrations, 0);
    }
}

TEST_F(MatchTest, AGoalEndsTheLevelSoonerAndNeverLater)
{
    struct Case
    {
        GameMode m_mode;
        bool m_isBots;
        double m_secondsLeft;
        bool m_endsSooner;
    };
    for (const Case& each :
         {Case{GameMode::Endless, false, 100, true}, Case{GameMode::Endless, true, 100, true},
          Case{GameMode::Endless, false, 0.5, false}, Case{GameMode::NUF, false, 100, true},
          Case{GameMode::NUF, true, 100, false}}) // New players have the time they need.
    {
        const auto match = PlayInRectangle();
        const Match& simulated = match->Simulation().GetMatch();
        match->State().m_mode = each.m_mode;
        const SubFrame end = simulated.CurrentSubFrame() + simulated.SecondsToSubFrames(each.m_secondsLeft);
        match->State().m_nextPhaseAtFrame = end;
        match->BallOf(0).m_isBot = each.m_isBots;
        match->BallOf(0).m_frameBallSink = simulated.CurrentSubFrame();
        match->PlayFrame();
        EXPECT_LE(match->State().m_nextPhaseAtFrame, end);
        EXPECT_EQ(match->State().m_nextPhaseAtFrame < end, each.m_endsSooner)
            << Engine::EnumToText(each.m_mode) << each.m_isBots << each.m_secondsLeft;
    }
}

// It is worth its place, and the others' goals are worth less.
TEST_F(MatchTest, AnEarlierGoalMayBeToldLater)
{
    const auto match = PlayInRectangle();
    match->PlaySeconds(3);
    const Match& simulated = match->Simulation().GetMatch();
    const std::span<PlayerState> players = match->State().m_players.Humans();
    for (const int slot : {1, 0})
    {
        players[0].m_playerInput = players[1].m_playerInput = {};
        players[std::size_t(slot)].m_playerInput = {
            .m_type = InputType::Goal,
            .m_subFrame = simulated.CurrentSubFrame() - simulated.SecondsToSubFrames(2 - slot)};
        GameController(match->Simulation().GetMatch()).ApplyInputs(match->FrameNumber(), match->m_bots);
    }
    EXPECT_EQ(players[0].m_playerScore, 9);
    EXPECT_EQ(players[1].m_playerScore, 8);
}

// Otherwise one false goal would end the level for everybody.
TEST_F(MatchTest, WhatNeverHappenedIsNotBelieved)
{
    const auto match = PlayInRectangle();
    const SubFrame now = match->Simulation().GetMatch().CurrentSubFrame();
    const SubFrame start = match->State().m_toyStartSubFrame;
    PlayerInput& input = match->State().m_players.Humans()[0].m_playerInput;
    GameController controller(match->Simulation().GetMatch());
    for (const InputType type : {InputType::Hit, InputType::Goal})
        for (const SubFrame moment : {start - SubFrame(1), now + SubFrame(1), now})
        {
            input = {.m_type = type, .m_subFrame = moment};
            controller.ApplyInputs(match->FrameNumber(), match->m_bots);
            const Ball& ball = match->BallOf(0);
            EXPECT_EQ(type == InputType::Hit ? ball.HasPendingHit() : ball.HasSunkBall(), moment == now)
                << ToText(moment);
        }
}

// Otherwise everybody could say that they had been the first.
TEST_F(MatchTest, GoalsOfLongAgoCountOnlyIfTheMatchSawThem)
{
    for (const auto& [age, wasSeen, counts] :
         {std::tuple(1.5, false, true), std::tuple(4.0, false, false), std::tuple(4.0, true, true)})
    {
        SCOPED_TRACE(testing::Message() << age << (wasSeen ? " seen" : ""));
        const auto match = PlayInRectangle();
        match->PlaySeconds(5);
        const Match& simulated = match->Simulation().GetMatch();
        const SubFrame moment = simulated.CurrentSubFrame() - simulated.SecondsToSubFrames(age);
        Ball& ball = match->BallOf(0);
        if (wasSeen) // The player was away meanwhile.
        {
            ball.m_entry = InputType::Goal;
            ball.m_entrySubFrame = moment;
        }
        match->State().m_players.Humans()[0].m_playerInput = {.m_type = InputType::Goal, .m_subFrame = moment};
        GameController(match->Simulation().GetMatch()).ApplyInputs(match->FrameNumber(), match->m_bots);
        EXPECT_EQ(ball.HasSunkBall(), counts);
    }
}

// Told on their return, it could come when the others have been paid.
TEST_F(MatchTest, AGoalCountsWhenItsPlayerHasGone)
{
    for (const bool hasLeft : {false, true})
    {
        const auto match = PlayInRectangle();
        PlayerState& player = match->State().m_players.Humans()[0];
        Ball& ball = match->BallOf(0);
        player.m_hasLeftTheGame = hasLeft;
        ball.m_entry = InputType::Goal;
        ball.m_entrySubFrame = match->Simulation().GetMatch().CurrentSubFrame();
        GameController(match->Simulation().GetMatch()).ApplyInputs(match->FrameNumber(), match->m_bots);
        EXPECT_EQ(ball.HasSunkBall(), hasLeft);
        EXPECT_EQ(player.m_playerScore, hasLeft ? 9 : 0);
    }
}

TEST_F(MatchTest, NobodyGetsMoreBoostsThanThereCanBe)
{
    PlayerState player;
    for (const std::int32_t count : {-1, PlayerInput::MaxBoosts + 1})
    {
        player.SetHumanPlayer({.m_playerId = "100", .m_boosts = {0, count}});
        EXPECT_EQ(player.m_playerBoosts[BoostType::Wings], count < 0 ? 0 : PlayerInput::MaxBoosts);
    }
}

// Each would spoil the match for more than a moment.
TEST_F(MatchTest, StatesThatNoMatchCanBeInAreRefused)
{
    static constexpr float Infinity = std::numeric_limits<float>::infinity();
    static constexpr SubFrame Never(std::numeric_limits<int>::max());
    static constexpr int Levels = 5;
    using Change = void (*)(GameState & state, PlayerState & player, Ball & ball);
    constexpr Change Changes[] = {
        [](GameState& state, PlayerState&, Ball&) { state.m_phase = GamePhase::Undefined; },
        [](GameState& state, PlayerState&, Ball&)
        {
            state.m_phase = GamePhase::Undefined;
            state.m_nextPhaseAtFrame = SubFrame(0);
        },
        [](GameState& state, PlayerState&, Ball&) { state.m_phase = GamePhase::Lobby; },
        [](GameState& state, PlayerState&, Ball&) { state.m_phase = GamePhase::Loading; },
        [](GameState& state, PlayerState&, Ball&) { state.m_phase = GamePhase::Results; },
        [](GameState& state, PlayerState&, Ball&) { state.m_nextPhaseAtFrame = state.m_toyStartSubFrame; },
        [](GameState& state, PlayerState&, Ball&) { state.m_nextPhaseAtFrame = Never; },
        [](GameState& state, PlayerState&, Ball&) { state.m_toyStartSubFrame = SubFrame::None; },
        [](GameState& state, PlayerState&, Ball&) { state.m_toyStartSubFrame = Never; },
        [](GameState& state, PlayerState&, Ball&) { state.m_totalCompletedLevels = Levels; },
        [](GameState& state, PlayerState&, Ball&) { state.m_currentBotMode = BotMode::OnlyBots; },
        [](GameState& state, PlayerState&, Ball&) { state.m_currentLevelName = "LEVELS_NOWHERE"; },
        [](GameState& state, PlayerState&, Ball&) { state.m_currentEnvironment = -1; },
        [](GameState& state, PlayerState&, Ball&) { state.m_players.Humans()[1].m_orvaneId = PlayerId(100); },
        [](GameState& state, PlayerState&, Ball&) { state.m_players.Bots()[3].m_orvaneId = PlayerId(4); },
        [](GameState&, PlayerState& player, Ball&) { player.m_playerBoosts[BoostType::Wings] = -1; },
        [](GameState&, PlayerState& player, Ball&) { player.m_playerScore = -1; },
        [](GameState&, PlayerState& player, Ball&) { player.m_botPersonae.m_name.assign(900, 'a'); },
        [](GameState&, PlayerState&, Ball& ball) { ball.Body().m_velocity.x = Infinity; },
        [](GameState&, PlayerState&, Ball& ball) { ball.m_impulseMultiplier = Infinity; },
        [](GameState&, PlayerState&, Ball& ball) { ball.m_frameBallDrown = Never; },
        [](GameState&, PlayerState&, Ball& ball) { ball.m_orvaneId = NoPlayer; },
        [](GameState&, PlayerState&, Ball& ball) { ball.Hide(); },
        [](GameState&, PlayerState&, Ball& ball) { ball.m_entry = InputType::Hit; }};

    const auto match = PlayInRectangle();
    match->m_rules.m_levelsToPlay = Levels;
    match->PlayFrame();
    Match& state = match->Simulation().GetMatch();
    const SubFrame now = state.CurrentSubFrame();
    Rollback::RollbackDataBuffer sound(TestConfig.m_maxGameStateBufferCapacity);
    match->Simulation().SaveGameState(sound);
    EXPECT_TRUE(IsPossible(state, now));
    for (const Change change : Changes)
    {
        SCOPED_TRACE(&change - Changes);
        change(state.State(), state.State().m_players.Humans()[0], state.Balls()[0]);
        EXPECT_FALSE(IsPossible(state, now));
        match->Simulation().LoadGameState(sound);
    }
}

TEST_F(MatchTest, NumbersThatAnEnumerationDoesNotHaveAreRefused)
{
    TestMatch match(1);
    match.PlayFrame();
    std::vector<Rollback::ByteField> fields;
    Rollback::RollbackDataBuffer sound(TestConfig.m_maxGameStateBufferCapacity);
    sound.NameFields(fields);
    match.Simulation().SaveGameState(sound);
    for (const std::string_view name : {"phase", "mode", "bot mode", "play state", "boost", "boost state", "entry"})
    {
        SCOPED_TRACE(name);
        std::vector<std::uint8_t> bytes(sound.Bytes().begin(), sound.Bytes().end());
        bytes[std::ranges::find(fields, name, &Rollback::ByteField::m_name)->m_offset] = 99;
        Rollback::RollbackDataBuffer state(bytes.size());
        state.Assign(bytes);
        EXPECT_THROW(match.Simulation().LoadGameState(state), std::out_of_range);
    }
}

TEST_F(MatchTest, WhoReturnsHasTheirStandInsPoints)
{
    TestMatch match(1);
    match.Join(0);
    match.Join(1);
    ASSERT_TRUE(match.PlayUntil(GamePhase::Toy));
    match.State().m_players.Humans()[1].m_playerScore = 7;
    match.Leave(1);
    match.PlayFrame();
    ASSERT_TRUE(match.PlayUntil(GamePhase::Loading));
    ASSERT_TRUE(match.PlayUntil(GamePhase::Toy));
    PlayerState& standIn = match.State().m_players.Bots()[1];
    ASSERT_EQ(standIn.m_botPersonae.m_name, "Player 1");
    EXPECT_GE(standIn.m_playerScore, 7);
    standIn.m_playerScore = 20;

    match.Join(1);
    match.PlayFrame();
    EXPECT_EQ(match.State().m_players.Humans()[1].m_playerScore, 20);
    EXPECT_FALSE(standIn.IsActive());
    EXPECT_EQ(standIn.m_playerScore, 0);

    Rollback::PlayerData other = TestMatch::PlayerOf(1); // Takes the place in the middle of a level.
    other.m_playerId = "555";
    GameController controller(match.Simulation().GetMatch());
    controller.PlayerLeft(1);
    controller.PlayerJoined(1, &other, true);
    EXPECT_EQ(match.State().m_players.Humans()[1].m_playerScore, 0);
}

TEST_F(MatchTest, AFriendWhoReturnsHasTheirPoints)
{
    TestMatch match(1);
    match.m_rules.m_bots = {};
    match.m_rules.m_bots.m_initialBotCount = match.m_rules.m_bots.m_minRealPlayerThreshold = 0;
    match.m_rules.m_bots.m_maxBotsAddedPerRound = 0;
    match.Join(0);
    match.Join(1);
    ASSERT_TRUE(match.PlayUntil(GamePhase::Toy));
    match.State().m_players.Humans()[1].m_playerScore = 7;
    match.Leave(1);
    match.PlayFrame();
    for (const int level : {1, 2})
    {
        ASSERT_TRUE(match.PlayUntil([&] { return match.State().m_totalCompletedLevels == level; }));
        ASSERT_TRUE(match.PlayUntil(GamePhase::Toy));
        EXPECT_EQ(match.State().m_players.ActivePlayerCount(), 1);
        match.State().m_players.Humans()[0].m_isReady = true;
    }
    match.Join(1);
    match.PlayFrame();
    EXPECT_EQ(match.State().m_players.Humans()[1].m_playerScore, 7);
    EXPECT_EQ(match.State().m_players.ActivePlayerCount(), 2);
}

// Later players would refuse a match that has somebody twice.
TEST_F(MatchTest, WhoJoinsLeavesAnyOtherPlaceThatAHostGaveThem)
{
    const auto match = PlayInRectangle();
    Match& state = match->Simulation().GetMatch();
    match->State().m_players.Humans()[5].m_orvaneId = match->BallOf(5).m_orvaneId = PlayerId(102);
    match->PlayFrame();
    EXPECT_TRUE(IsPossible(state, state.CurrentSubFrame()));

    match->Join(2);
    match->PlayFrame();
    EXPECT_TRUE(IsPossible(state, state.CurrentSubFrame()));
    EXPECT_EQ(match->BallOf(5).m_orvaneId, NoPlayer);
    EXPECT_EQ(match->PlayAgain(1, true), ""); // As on other phones.
}

TEST_F(MatchTest, BotsOfOneAgeLeaveOneByOne)
{
    TestMatch match(1);
    match.Join(0);
    for (int level = 0; level < 5; ++level)
    {
        ASSERT_TRUE(match.PlayUntil(
            [&] { return match.State().m_totalCompletedLevels == level && match.State().m_phase == GamePhase::Toy; }));
        const auto newcomers = std::ranges::count_if(
            match.State().m_players.Bots(),
            [](const PlayerState& bot) { return bot.IsActive() && bot.m_botPersonae.m_roundsAlive == 0; });
        EXPECT_EQ(newcomers, level + 1 >= match.m_rules.m_bots.m_botLifetimeInRounds) << level;
        match.State().m_interstitialCounter = 9; // Nobody is kept away.
        match.State().m_players.Humans()[0].m_isReady = true;
    }
}

TEST_F(MatchTest, WhoChangesTheirSlotTakesTheirBallAlong)
{
    const auto match = PlayInRectangle(1);
    const Vector3 position = match->BallOf(0).Body().m_position;
    const Vector3 other = match->BallOf(1).Body().m_position;
    match->BallOf(0).m_totalStrokes = 3;
    match->Decide({.m_type = EventType::ChangePlayerSlot, .m_playerId = PlayerId(100), .m_slotIndex = 1});
    match->PlayFrame();
    EXPECT_EQ(match->State().m_players.Humans()[1].m_orvaneId, PlayerId(100));
    EXPECT_EQ(match->State().m_players.Humans()[1].m_slotIndex, 1);
    EXPECT_EQ(match->BallOf(1).m_orvaneId, PlayerId(100));
    EXPECT_EQ(match->BallOf(1).m_totalStrokes, 3);
    EXPECT_EQ(match->BallOf(1).Body().m_position, position);
    EXPECT_EQ(match->BallOf(0).Body().m_position, other);
}

TEST_F(MatchTest, BoostsComeDuringAMatch)
{
    const auto match = PlayInRectangle();
    match->Act(0, {.m_type = InputType::BoostsGiven, .m_boosts = {{2, 0, 1}}});
    match->PlayFrame();
    EXPECT_EQ(match->State().m_players.Humans()[0].m_playerBoosts, (BoostCounts{{7, 4, 4}}));
}

// Nothing waits for a moment that has passed.
TEST_F(MatchTest, WhatIsDueLateStillHappens)
{
    const auto match = PlayInRectangle();
    Ball& ball = match->BallOf(0);
    ball.m_frameToHitBall = SubFrame(1);
    ball.m_ballHitVelocity = {5, 0, 0};
    match->PlayFrame();
    EXPECT_EQ(ball.m_totalStrokes, 1);

    ball.Hide();
    ball.m_frameBallDrown = SubFrame(1);
    match->PlayFrame();
    EXPECT_TRUE(ball.IsVisible());

    for (const GamePhase next : {GamePhase::Results, GamePhase::Loading, GamePhase::Toy})
    {
        match->State().m_nextPhaseAtFrame = SubFrame(1);
        match->PlayFrame();
        EXPECT_EQ(match->State().m_phase, next);
    }
}

TEST_F(MatchTest, WhoIsReadyLateSitsTheLevelOut)
{
    TestMatch match(1);
    match.Join(0);
    match.Join(1);
    ASSERT_TRUE(match.PlayUntil(GamePhase::Results));
    ASSERT_TRUE(match.PlayUntil(GamePhase::Loading));
    match.Act(0, {.m_type = InputType::Ready});
    ASSERT_TRUE(match.PlayUntil(GamePhase::Toy));
    match.Act(1, {.m_type = InputType::Ready});
    match.PlaySeconds(1);
    EXPECT_EQ(match.State().m_players.Humans()[0].m_currentState, PlayState::Playing);
    EXPECT_NE(match.State().m_players.Humans()[1].m_currentState, PlayState::Playing);
    EXPECT_FALSE(match.BallOf(1).IsVisible());
}

TEST_F(MatchTest, NobodyPlaysOnBehindAnAdvert)
{
    TestMatch match(1);
    match.Join(0);
    match.Join(1);
    const auto goToAdvert = [&match]
    {
        ASSERT_TRUE(match.PlayUntil(GamePhase::Toy));
        match.State().m_interstitialCounter = 1;
        ASSERT_TRUE(match.PlayUntil(GamePhase::Results));
        ASSERT_TRUE(match.PlayUntil(GamePhase::Loading));
    };
    goToAdvert();
    match.PlaySeconds(100);
    EXPECT_EQ(match.State().m_phase, GamePhase::Loading);
    match.Act(0, {.m_type = InputType::Ready});
    match.PlaySeconds(3);
    EXPECT_EQ(match.State().m_phase, GamePhase::Loading) << "there is no countdown";
    match.PlaySeconds(1.5);
    EXPECT_EQ(match.State().m_phase, GamePhase::Toy) << "one waits for the other";

    goToAdvert();
    match.Act(0, {.m_type = InputType::Ready});
    match.Act(1, {.m_type = InputType::Ready});
    match.PlaySeconds(4.5);
    EXPECT_EQ(match.State().m_phase, GamePhase::Toy) << "all wait for nobody";

    goToAdvert();
    match.Leave(1); // The phone has put the game aside.
    match.Act(0, {.m_type = InputType::Ready});
    match.PlaySeconds(8);
    EXPECT_EQ(match.State().m_phase, GamePhase::Loading) << "who has fallen out comes back";
    match.Join(1);
    match.PlaySeconds(4.5);
    EXPECT_EQ(match.State().m_phase, GamePhase::Toy);
    EXPECT_EQ(match.State().m_players.Humans()[1].m_currentState, PlayState::Playing);
}

TEST_F(MatchTest, AFiniteMatchEndsOnce)
{
    TestMatch match(1, GameMode::BestOf);
    match.m_rules.m_levelsToPlay = 2;
    std::vector<RoomEvent> events;
    match.m_effects.EventTriggered<RoomEvent>().Add([&](int, SubFrame, const RoomEvent& event)
                                                    { events.push_back(event); });
    match.Join(0);
    match.PlaySeconds(120);
    EXPECT_EQ(match.State().m_totalCompletedLevels, 1);
    const std::vector expected{
        RoomEvent::LobbyOpened, RoomEvent::LobbyClosed, RoomEvent::FinalResultsOpen, RoomEvent::MatchEnded};
    EXPECT_EQ(events, expected);
}

// But for a match of friends, which begins when its host says so.
TEST_F(MatchTest, TheHostDecidesNothingForOthers)
{
    for (const GameMode mode : {GameMode::BestOf, GameMode::FriendsBestOf})
        for (const int people : {1, 2})
        {
            TestMatch match(1, mode);
            for (int slot = 0; slot < people; ++slot)
                match.Join(slot);
            match.PlaySeconds(1);
            match.Decide({.m_type = EventType::SkipLobby});
            match.PlayFrame();
            EXPECT_EQ(match.State().m_phase == GamePhase::Loading, people == 1 || mode == GameMode::FriendsBestOf);
            ASSERT_TRUE(match.PlayUntil(GamePhase::Toy));
            match.Decide({.m_type = EventType::EndRound});
            match.PlayFrame();
            EXPECT_EQ(match.State().m_phase == GamePhase::Results, people == 1);
        }
}

TEST_F(MatchTest, TheHostSkipsTheLobby)
{
    TestMatch match(1);
    EXPECT_EQ(match.State().m_phase, GamePhase::Lobby);
    match.Join(0);
    match.PlaySeconds(1);
    match.Decide({.m_type = EventType::SkipLobby});
    match.PlayFrame();
    EXPECT_EQ(match.State().m_phase, GamePhase::Loading);
    EXPECT_EQ(match.State().m_currentPhaseStartFrame, SubFrame(int(match.FrameNumber()) * 6 + 3));
}

// A new course counts from the next level on, also for peers that load the state meanwhile, and is over after its last.
TEST_F(MatchTest, ACourseReplacesTheShuffledLevels)
{
    const auto match = PlayInRectangle(1);
    match->State().m_players.Humans()[0].m_isReady = true;
    match->Decide(
        {.m_type = EventType::ChangeCourseOverrides,
         .m_clearOverrideOnCompletion = true,
         .m_levelOverrideDatas = {{"ENV_REDROCK_01", "LEVELS_T_SHAPE_01", 1}, {"", "", -1}}});
    match->PlayFrame();
    EXPECT_EQ(match->PlayAgain(1, true), "");
    EXPECT_EQ(match->State().m_currentLevelName, "LEVELS_RECTANGLE_01");

    std::vector<std::string> played;
    for (int level = 1; level < 4; ++level)
    {
        ASSERT_TRUE(match->PlayUntil([&] { return match->State().m_totalCompletedLevels == level; }));
        EXPECT_EQ(match->PlayAgain(8, true), "");
        played.push_back(match->State().m_currentLevelName);
    }
    EXPECT_EQ(played.front(), "LEVELS_T_SHAPE_01");
    EXPECT_TRUE(match->State().m_overrideDataList.empty());
}

TEST_F(MatchTest, SteadyPlayAllocatesNothing)
{
    const auto match = PlayInRectangle();
    const auto round = [&]
    {
        for (int slot = 0; slot < 2; ++slot)
            match->BallOf(slot).Body().m_velocity = {60, 0, float(20 * slot)};
        match->PlaySeconds(2);
        Rollback::RollbackDataBuffer& state = match->FrameAt(match->FrameNumber()).m_gameStateData;
        match->Simulation().LoadGameState(state);
        match->Simulation().SaveGameState(state);
    };
    round();
    round();
    const std::size_t before = CountAllocations();
    round();
    EXPECT_EQ(CountAllocations() - before, 0U);
}

TEST_F(MatchTest, ThePartsOfTheSavedStateKeepTheirPlaces)
{
    TestMatch match(1);
    std::vector<Rollback::ByteField> fields;
    Rollback::RollbackDataBuffer state(TestConfig.m_maxGameStateBufferCapacity);
    state.NameFields(fields);
    match.Simulation().SaveGameState(state);
    const auto offsetOf = [&](std::string_view name, int index = -1)
    {
        const auto field = std::ranges::find_if(
            fields, [&](const auto& f) { return f.m_name == name && (index < 0 || f.m_index == index); });
        return field->m_offset;
    };
    EXPECT_EQ(offsetOf("phase"), 0U);
    EXPECT_EQ(offsetOf("next phase at"), 41U);
    EXPECT_EQ(offsetOf("player id", 0), 73U);
    EXPECT_EQ(offsetOf("player id", 1), 73U + 57);
    EXPECT_EQ(offsetOf("overrides changed"), 73U + 16 * 57);
    const std::size_t ball = offsetOf("visible", 0);
    EXPECT_EQ(ball, 73U + 16 * 57 + 6);
    EXPECT_EQ(offsetOf("position", 0), ball + 46);
    EXPECT_EQ(offsetOf("visible", 1), ball + 126);
}

TEST(PlayerInputTest, KeepsItsBytesAndRefusesWhatIsUnsound)
{
    Engine::BallBody ball;
    ball.m_position = {1, 2, 3};
    ball.m_velocity = {4, 5, 6};
    constexpr std::array<std::size_t, 8> Sizes{1, 49, 57, 1, 17, 17, 9, 13};
    for (std::size_t type = 0; type < Sizes.size(); ++type)
    {
        std::vector<std::uint8_t> bytes(64);
        ByteWriter writer(bytes);
        PlayerInput::Of(InputType(type), SubFrame(7), ball).SaveInputState(writer);
        ASSERT_EQ(writer.Written().size(), Sizes[type]);
        EXPECT_EQ(std::size_t(PlayerInput::Decode(writer.Written()).m_type), type);
        EXPECT_EQ(PlayerInput::Decode(writer.Written().first(Sizes[type] - 1)).m_type, InputType::Idle);
    }

    const float infinity = std::numeric_limits<float>::infinity();
    const std::vector<PlayerInput> unsound{
        {.m_type = InputType::Hit, .m_subFrame = SubFrame(1), .m_velocity = {0, std::nanf(""), 0}},
        {.m_type = InputType::Hit, .m_subFrame = SubFrame::None},
        {.m_type = InputType::Correction, .m_position = {infinity, 0, 0}},
        {.m_type = InputType::Correction, .m_drag = -1},
        {.m_type = InputType::BoostChanged, .m_subFrame = SubFrame(1), .m_boostType = BoostType::MAX},
        {.m_type = InputType::BoostChanged, .m_subFrame = SubFrame(1), .m_boostType = BoostType(-1)},
        {.m_type = InputType::BoostsGiven, .m_boosts = {{0, -1, 0}}},
        {.m_type = InputType(8)}};
    for (const PlayerInput& input : unsound)
    {
        std::vector<std::uint8_t> bytes(64);
        ByteWriter writer(bytes);
        input.SaveInputState(writer);
        EXPECT_EQ(PlayerInput::Decode(writer.Written()).m_type, InputType::Idle) << &input - unsound.data();
    }
}

TEST(HostEventTest, ComesBackWholeOrNotAtAll)
{
    HostEventInput event{.m_type = EventType::ChangeCourseOverrides, .m_levelOverrideDatas = {{"env", "level", 3}}};
    std::vector<std::uint8_t> bytes(64);
    ByteWriter writer(bytes);
    event.Save(writer);
    const auto written = writer.Written();
    EXPECT_EQ(HostEventInput::Decode(written).m_levelOverrideDatas, event.m_levelOverrideDatas);
    EXPECT_EQ(HostEventInput::Decode(written.first(written.size() - 1)).m_type, EventType::None);
    EXPECT_EQ(HostEventInput::Decode(std::vector<std::uint8_t>{200}).m_type, EventType::None);

    writer.Clear();
    HostEventInput{.m_type = EventType::ChangePlayerLevels, .m_playerXp = -1}.Save(writer); // Nobody could join then.
    EXPECT_EQ(HostEventInput::Decode(writer.Written()).m_type, EventType::None);
}

TEST_F(MatchTest, TheHostRefusesUnsoundJoiners)
{
    TestMatch match(1);
    const GameState& state = match.State();
    const auto answer = [&](const std::string& level, const Rollback::PlayerData& player)
    {
        std::vector<std::uint8_t> bytes(4096);
        ByteWriter writer(bytes);
        writer.WriteText(state.m_currentEnvironmentName, Rollback::TextForm::OneByte);
        writer.WriteText(level, Rollback::TextForm::OneByte);
        writer.Write(state.m_currentNode);
        player.Serialise(writer);
        ByteReader reader(writer.Written());
        return match.Simulation().Handshake().ProcessHandshakeResponseMessage(reader);
    };
    const std::string& level = state.m_currentLevelName;
    EXPECT_EQ(answer(level, TestMatch::PlayerOf(1)), TestMatch::PlayerOf(1));
    EXPECT_TRUE(answer(level, {"9", {}}));
    EXPECT_FALSE(answer("another", TestMatch::PlayerOf(1)));
    EXPECT_FALSE(answer(level, {"9", {1, 2, 3, 4}}));
    EXPECT_FALSE(answer(level, {"9", {-1}}));

    EXPECT_TRUE(answer(level, {"9", {}, 1, 1, std::string(MaxPlayerNameLength, 'x')}));
    EXPECT_FALSE(answer(level, {"9", {}, 1, 1, std::string(MaxPlayerNameLength + 1, 'x')}));
}

void ReplaceAll(Engine::JsonValue& value, std::string_view key, int number)
{
    if (auto* list = value.As<Engine::JsonList>())
        for (Engine::JsonValue& entry : *list)
            ReplaceAll(entry, key, number);
    if (auto* dictionary = value.As<Engine::JsonDictionary>())
    {
        for (Engine::JsonValue& entry : dictionary->Values())
            ReplaceAll(entry, key, number);
        if (Engine::JsonValue* found = dictionary->Find(key))
            *found = number;
    }
}

TEST(MatchContentTest, KeepsOnlyThoseApartWhoseMatchesWouldDiffer)
{
    const struct
    {
        const char* m_key;
        bool m_matters;
    } cases[] = {{"rate_game_delay", false}, {"max_player_name_characters", false},
                 {"Color", false},           {"reward_id", false},
                 {"xp_required", true},      {"base_drag", true}};
    for (const auto& [key, matters] : cases)
    {
        SCOPED_TRACE(key);
        Engine::Application application;
        const Engine::Context::Scope current(application.GetContext());
        const Engine::ConsoleCapture console;
        Engine::Assets::Current().SetSource(std::make_shared<Engine::FolderSource>("content"));
        BalancingData data;
        data.LoadBuiltIn();
        Engine::JsonValue levels = PlayerLevelBalancingData::Write(data.Get<PlayerLevelBalancingData>().Data());
        Engine::JsonValue settings = data.Settings().Serialize();
        ReplaceAll(levels, key, 3);
        ReplaceAll(settings, key, 3);
        data.LoadTables({{"PlayerLevel", std::move(levels)}});
        data.LoadSettings(settings);
        data.RemoveDataNotForVersion(ClientVersion::Current());
        BalancingManager::Instance()->Use(std::move(data));
        EXPECT_EQ(MatchContent::Load(*BalancingManager::Instance()).m_hash != ShippedContent().m_hash, matters);
    }
}

constexpr const char* EverythingLevel = R"({
    "outline": [{"x": -12, "z": -6}, {"x": 12, "z": -8}, {"x": 12, "z": 6}, {"x": -12, "z": 6}],
    "goal": {"x": 9, "z": 0},
    "starts": [{"x": -11, "z": -4}, {"x": -11, "z": -2}, {"x": -11, "z": 0}, {"x": -11, "z": 2},
                {"x": -9, "z": -4}, {"x": -9, "z": -2}, {"x": -9, "z": 0}, {"x": -9, "z": 2}],
    "objects": [{"type": "Bumper", "x": 0, "z": 3, "width": 2, "depth": 2, "turn": 0},
                {"type": "Wall", "x": 4, "z": 3, "width": 1, "depth": 3, "turn": 30},
                {"type": "Water", "x": 0, "z": -4.5, "width": 7, "depth": 6, "turn": 10},
                {"type": "Ice", "x": -5, "z": 2, "width": 3, "depth": 5, "turn": 0},
                {"type": "Dirt", "x": 5, "z": -3, "width": 3, "depth": 5, "turn": 0}],
    "cameraZones": []
})";

// Other code, another fingerprint. It is the same in every build, and doesn't depend on what designers change.
TEST(MatchContentTest, TellsCodeApartThatPlaysDifferently)
{
    const auto clock = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application application({.m_clock = clock});
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;
    clock->Advance(std::chrono::seconds(1)); // Matches draw their seeds from it.
    Engine::Random::Current().SetSeed(1);
    std::map<std::string, std::string, std::less<>> files{{"Resources/Levels/LEVEL.0.json", EverythingLevel}};
    Engine::Assets::Current().SetSource(std::make_shared<Engine::MemorySource>(std::move(files)));

    MatchContent content;
    content.m_levels = {Level::Load("LEVEL", 0)};
    content.m_environments = {"ENVIRONMENT"};
    content.m_botNames = {"Ann", "Bob", "Eve"};
    content.m_ball = {
        .m_hitBallDelaySeconds = 0.1F,
        .m_goalRimSpeedMultiplier = 5,
        .m_goalMaxVelocityToSink = 40,
        .m_goalBotMaxVelocityToSink = 50};
    content.m_boosts = {
        .m_boostSpeedImpulseMultiplier = 1.5F,
        .m_boostHoverDuration = 2,
        .m_boostHoverImpulseMultiplier = 1.2F,
        .m_boostBounceMaxBounces = 4,
        .m_boostBounceVelocityMultiplier = 1.3F,
        .m_boostMax = 9};
    content.m_obstacles = {
        .m_outOfBoundsResetSeconds = 1,
        .m_bumperMaxBounces = 3,
        .m_bumperBounceMultiplier = 1.2F,
        .m_bumperBounceAddition = 4};
    content.m_course.m_levelsPerCourse = 2;

    std::mt19937 random(1);
    TestMatch match(1, GameMode::Endless, {}, content);
    Rollback::RollbackDataBuffer state(TestConfig.m_maxGameStateBufferCapacity);
    std::uint64_t fingerprint = 0;
    int goals = 0;
    int falls = 0;
    for (int slot = 0; slot < 4; ++slot)
        match.Join(slot);
    while (match.State().m_totalCompletedLevels < 10)
    {
        match.PlayRandomFrame(random);
        match.Simulation().SaveGameState(state);
        fingerprint = 31 * fingerprint + Rollback::HashOf(state.Bytes());
        for (int slot = 0; slot < TestConfig.m_maxPlayerSlots; ++slot)
        {
            goals += match.BallOf(slot).HasSunkBall();
            falls += match.BallOf(slot).HasDrownedBall();
        }
    }
    EXPECT_GT(goals, 0);
    EXPECT_GT(falls, 0);
    EXPECT_EQ(fingerprint, MatchContent::SimulationFingerprint)
        << "Matches go another way than on phones of before. Let these meet only each other: SimulationFingerprint = "
        << Engine::Format("0x{0:X16}", fingerprint);
}

TEST(CourseOrderTest, ReplacesWhatDoesNotExist)
{
    GameState state(1);
    state.m_overrideDataList = {{"nowhere", "nothing", 7}};
    const MatchContent& content = ShippedContent();
    EXPECT_EQ(std::ranges::count(content.m_environments, ShuffledEnvironments(state, content).front()), 1);
    EXPECT_TRUE(ShuffledLevels(state, content).front());
}

TEST(CourseOrderTest, ASeedGivesAnOrder)
{
    std::vector<char> letters{'a', 'b', 'c', 'd'};
    Shuffle(letters, 0);
    EXPECT_EQ(letters, (std::vector<char>{'b', 'c', 'd', 'a'}));
}

} // namespace
