#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/scenes/AssetSource.h"
#include "game/bots/BotReplay.h"
#include "game/bots/RIROBotRecorder.h"
#include "tests/game/match/support/TestMatch.h"

#include <cmath>
#include <filesystem>
#include <set>

#include <gtest/gtest.h>

using namespace Game;
using Engine::Vector3;
using InputType = PlayerInput::InputType;

namespace
{

BotKeyFrame KeyFrame(int frame, InputType type, int subFrame)
{
    BotKeyFrame keyFrame{Frame(frame), {}};
    keyFrame.m_input.m_type = type;
    keyFrame.m_input.m_subFrame = SubFrame(subFrame);
    return keyFrame;
}

BotRecording Record(std::initializer_list<BotKeyFrame> keyFrames)
{
    BotRecording recording;
    recording.SetKeyFrames({keyFrames.begin(), keyFrames.size()});
    return recording;
}

// A ball at rest on an empty field, that comes to lie at once where a shot sends it.
class BotReplayTest : public testing::Test
{
protected:
    void Add(std::initializer_list<BotKeyFrame> keyFrames) { m_replay.Add(Record(keyFrames)); }
    static BotKeyFrame At(int frame, InputType type, const Vector3& position, const Vector3& velocity = {})
    {
        BotKeyFrame keyFrame = KeyFrame(frame, type, 0);
        keyFrame.m_input.m_position = position;
        keyFrame.m_input.m_velocity = velocity;
        return keyFrame;
    }

    void LieAt(const Vector3& position, int frame)
    {
        m_ball.PlaceAt(position);
        m_ball.m_restsSince = m_match.Time().ToSubFrames(Start + Frame(frame));
    }
    static constexpr Frame Start{100};

    PlayerInput Play(int frame, float timeMultiplier, std::uint32_t seed) const
    {
        return Play(frame, {Start, timeMultiplier, seed});
    }
    PlayerInput Play(int frame, const BotReplay::Pace& pace) const
    {
        return m_replay.GetInputAtFrame(m_ball, Start + Frame(frame), pace);
    }
    std::vector<int> PlayShots(float timeMultiplier, std::uint32_t seed, const Vector3& next)
    {
        std::vector<int> played;
        m_ball.m_totalStrokes = 0;
        for (int frame = -5; frame < 60; ++frame)
        {
            if (Play(frame, timeMultiplier, seed).m_type != InputType::Hit)
                continue;
            played.push_back(frame);
            ++m_ball.m_totalStrokes;
            const float delay = ShippedContent().m_ball.m_hitBallDelaySeconds;
            m_ball.m_frameLastHit =
                m_match.Time().ToSubFrames(Start + Frame(frame)) + m_match.SecondsToSubFrames(delay);
            LieAt(next, frame + 1);
        }
        return played;
    }

    BotReplay m_replay;
    TestRules m_rules;
    Match m_match{ShippedContent(), m_rules, TestConfig.m_maxPlayerSlots, TestConfig.m_substeps};
    Ball& m_ball = m_match.Balls()[0];
};

TEST_F(BotReplayTest, PausesBeforeShots)
{
    const Vector3 start{0, 0.75F, 0};
    const Vector3 second{10, 0.75F, 0};
    Add(
        {At(100, InputType::Hit, start, {20, 0, 0}), At(104, InputType::Correction, {5, 0.75F, 0}),
         At(120, InputType::Hit, second, {0, 0, 20}), At(130, InputType::Goal, {10, 0.75F, 10})});
    struct Case
    {
        float m_timeMultiplier;
        std::uint32_t m_seed;
        std::vector<int> m_played;
    };
    // The last bot is the first to begin.
    for (const Case& pace : {Case{0.5F, 123456789, {3, 23}}, {1.5F, 123456789, {13, 41}}, {1.5F, 1, {3, 31}}})
    {
        LieAt(start, -10);
        std::vector<int> played = PlayShots(pace.m_timeMultiplier, pace.m_seed, second);
        played.resize(2); // It lies there for ever, and is shot again.
        EXPECT_EQ(played, pace.m_played);
    }
}

TEST_F(BotReplayTest, PlaysTheNearestShotFromWhereTheBallLies)
{
    const Vector3 goal{10, 0.75F, 0};
    Add(
        {At(0, InputType::Hit, {-20, 0.75F, 0}, {50, 0, 0}), At(30, InputType::Hit, {0, 0.75F, 0}, {20, 0, 0}),
         At(50, InputType::Goal, goal)});
    const Vector3 place{0.5F, 0.75F, 0.5F};
    LieAt(place, 0);
    EXPECT_EQ(Play(3, 1, 1).m_type, InputType::Idle) << "It has only just come to rest.";

    const PlayerInput shot = Play(10, 1, 1);
    ASSERT_EQ(shot.m_type, InputType::Hit);
    EXPECT_EQ(shot.m_position, place);
    const float way = Engine::Distance(place, goal);
    EXPECT_LT(Engine::Distance(shot.m_velocity, 20 * way / 10 * Engine::Normalised(goal - place)), 1e-4F);

    m_ball.Hide();
    m_ball.m_restsSince = SubFrame::None;
    EXPECT_EQ(Play(20, 1, 1).m_type, InputType::Idle);
}

// A pond lies between the ball and the goal, to which people shot from its upper side.
TEST_F(BotReplayTest, FindsAWayRoundWaterWhenItWasPushedAway)
{
    m_match.State().m_currentLevelName = "LEVELS_RECTANGLE_01";
    m_match.State().m_currentNode = 5;
    m_match.ChangeLevel();
    m_ball.ResetSimulation();
    const Vector3 above{-10.5F, 0.75F, 10};
    Add(
        {At(0, InputType::Hit, {-18, 0.75F, 10}, {11, 0, 0}), At(30, InputType::Hit, above, {45, 0, 0}),
         At(50, InputType::Goal, m_match.CurrentLevel().m_goal)});
    LieAt({-10.5F, 0.75F, 3}, 0);
    const Vector3 shot = Play(50, 1, 1).m_velocity;
    EXPECT_NEAR(shot.x, 0, 1e-4F);
    EXPECT_NEAR(shot.z / m_ball.Body().m_damping, 7, 1e-4F) << "It would roll farther, or not so far.";

    constexpr float RightBesideWater = 0.5F;
    float leftmost = 0;
    for (std::uint32_t seed = 1; seed < 50; ++seed)
    {
        const Vector3 careless = Play(50, {Start, 1, seed, 1}).m_velocity;
        EXPECT_LT(careless.x / careless.z, RightBesideWater) << seed;
        leftmost = std::min(leftmost, careless.x / careless.z);
    }
    EXPECT_LT(leftmost, -0.5F);
}

TEST_F(BotReplayTest, LeavesTheGoalToPeopleInTheirFirstMatch)
{
    Add({At(0, InputType::Hit, {0, 0.75F, 0}, {20, 0, 0}), At(30, InputType::Goal, {10, 0.75F, 0})});
    LieAt(m_match.CurrentLevel().m_goal + Vector3{5, 0.75F, 0}, 0);
    Ball& person = m_match.Balls()[1];
    person.m_orvaneId = PlayerId(1);
    const BotReplay::Pace guest{.m_start = Start, .m_isGuest = true};
    EXPECT_EQ(Play(50, guest).m_type, InputType::Idle);
    EXPECT_EQ(Play(50, 1, 1).m_type, InputType::Hit);
    person.m_frameBallSink = SubFrame(1);
    EXPECT_EQ(Play(50, guest).m_type, InputType::Hit);
}

TEST_F(BotReplayTest, TriesAnotherShotWhereOneWasInVain)
{
    const Vector3 start{0, 0.75F, 0};
    const Vector3 farther{4, 0.75F, 0};
    const Vector3 goal{20, 0.75F, 0};
    Add({At(0, InputType::Hit, start, {0, 0, 90}), At(30, InputType::Goal, start)}); // Into the water: never again.
    Add({At(0, InputType::Hit, start, {50, 0, 0}), At(30, InputType::Goal, goal)});
    Add({At(0, InputType::Hit, farther, {40, 0, 30}), At(30, InputType::Goal, goal)});
    Add({At(0, InputType::Hit, farther, {30, 0, -40}), At(30, InputType::Goal, goal)});
    const auto countWays = [&]
    {
        std::set<float> ways;
        for (std::uint32_t seed = 1; seed < 30; ++seed)
            ways.insert(std::round(Play(50, 1, seed).m_velocity.z));
        return ways.size();
    };
    LieAt(start, 0);
    EXPECT_EQ(countWays(), 1);
    m_ball.m_totalStrokes = 1;
    m_ball.m_lastHitPosition = {-10, 0.75F, 0};
    EXPECT_EQ(countWays(), 1);
    m_ball.m_lastHitPosition = start;
    m_ball.m_ballHitVelocity = {50, 0, 0};
    EXPECT_EQ(countWays(), 2) << "It would do the same again.";
}

TEST_F(BotReplayTest, LetsThoseInTheWayBeginButStandsAboutForNobody)
{
    const Vector3 start{0, 0.75F, 0};
    Add({At(0, InputType::Hit, start, {50, 0, 0}), At(30, InputType::Goal, {20, 0.75F, 0})});
    LieAt(start, -10);
    Ball& other = m_match.Balls()[1];
    other.PlaceAt({5, 0.75F, 1});
    EXPECT_EQ(Play(10, 1, 1).m_type, InputType::Idle);
    EXPECT_EQ(Play(40, 1, 1).m_type, InputType::Hit);
    other.m_totalStrokes = 1;
    EXPECT_EQ(Play(10, 1, 1).m_type, InputType::Hit);

    constexpr float Slow = 9;
    EXPECT_EQ(Play(39, Slow, 123456789).m_type, InputType::Idle);
    EXPECT_EQ(Play(40, Slow, 123456789).m_type, InputType::Hit);
}

TEST(BotRecording, KeepsItsFileFormat)
{
    BotRecording recording = Record({KeyFrame(258, InputType::Ready, 0)});
    recording.m_header = {"1.0", "L", 2, 1, 300};
    const std::string file("\x03\x31\x2E\x30\x01\x4C\x02\x00\x01\x00\x2C\x01\x02\x01\x03", 15);
    EXPECT_EQ(recording.Write(), file);
    EXPECT_EQ(BotRecording::Read(file).Write(), file);

    recording.m_header.m_levelId = std::string(300, 'x');
    EXPECT_EQ(BotRecording::Read(recording.Write()).m_header.m_levelId, recording.m_header.m_levelId);

    for (std::size_t size = 0; size < 12; ++size)
        EXPECT_THROW(BotRecording::Read(file.substr(0, size)), std::overflow_error);
    EXPECT_THROW(BotRecording::Read(std::string(20, '\xFF')), std::overflow_error);
}

TEST(BotRecorder, WritesWhatLedToTheGoal)
{
    const std::filesystem::path folder =
        std::filesystem::path(testing::TempDir()) / ("bots" + std::to_string(getpid()));
    Engine::Application application({.m_persistentFolder = folder});
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;

    RIROBotRecorder recorder;
    recorder.AddInput(Frame(1), KeyFrame(0, InputType::Hit, 1).m_input);
    recorder.StartRecording({"1.0", "LEVEL", 4, 7});
    EXPECT_EQ(recorder.RecordingIndex(), 7);
    recorder.AddInput(Frame(2), KeyFrame(0, InputType::Ready, 0).m_input);
    recorder.AddInput(Frame(9), KeyFrame(0, InputType::Drowned, 50).m_input);
    recorder.AddInput(Frame(9), KeyFrame(0, InputType::Hit, 51).m_input);
    recorder.AddInput(Frame(10), PlayerInput());
    recorder.AddInput(Frame(30), KeyFrame(0, InputType::Goal, 180).m_input);
    EXPECT_EQ(recorder.RecordingIndex(), -1);

    const std::optional<std::string> file = Engine::FolderSource(folder).Read("LEVEL+4+7.bot");
    std::filesystem::remove_all(folder);
    ASSERT_TRUE(file);
    const BotRecording recording = BotRecording::Read(*file);
    EXPECT_EQ(recording.m_header.m_frameFinished, 30);
    const std::vector<BotKeyFrame> keyFrames = recording.GetKeyFrames();
    ASSERT_EQ(keyFrames.size(), 2);
    EXPECT_EQ(keyFrames[0].m_frame, Frame(9));
    EXPECT_EQ(keyFrames[0].m_input.m_type, InputType::Hit);
    EXPECT_EQ(keyFrames[1].m_input.m_subFrame, SubFrame(180));
}

} // namespace
