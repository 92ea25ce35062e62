/*
 * Plays seeded random matches to check that replayed frames reproduce the recorded bytes. Each
 * turn may toggle a player or inject a host decision, then plays a frame and replays a recent
 * stretch. The loop runs until seven levels are completed.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "tests/game/match/support/TestMatch.h"

#include <gtest/gtest.h>

using namespace Game;

namespace
{

HostEventInput RandomDecision(std::mt19937& random)
{
    // Braced initialisers are evaluated in order, so a given seed draws these fields in the same
    // sequence.
    return {
        .m_type = HostEventInput::EventType(random() % 8),
        .m_clearOverrideOnCompletion = random() % 2 == 0,
        .m_levelOverrideDatas = {{"", "", -1}, {"ENV_BEACH_01", "LEVELS_X_SHAPE_01", -1}},
        .m_playerId = PlayerId(100 + int(random() % 4)),
        .m_slotIndex = std::uint16_t(random() % 8),
        .m_playerLevel = 9,
        .m_currentBotMode = BotMode(random() % 3)};
}

// Whole matches with everything in them: each frame is played again from up to 8 frames before, and nothing may differ.
TEST(MatchRollback, PlayingAgainGivesTheSameBytes)
{
    const unsigned seed = std::random_device()();
    SCOPED_TRACE("seed " + std::to_string(seed));
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;

    std::mt19937 random(seed);
    TestMatch match(seed);
    int goals = 0;
    bool isHere = true;
    for (int slot = 0; slot < 4; ++slot)
        match.Join(slot);
    while (match.State().m_totalCompletedLevels < 7)
    {
        if (random() % 200 == 0)
            isHere ? match.Leave(3) : match.Join(3), isHere = !isHere;
        if (random() % 100 == 0)
            match.Decide(RandomDecision(random));
        match.PlayRandomFrame(random);
        // The depth is capped by the frames that exist: at frame 0, a draw of 8 becomes 1.
        ASSERT_EQ(match.PlayAgain(std::min(1 + int(random() % 8), int(match.FrameNumber()) + 1), random() % 2), "");
        // A ball that stays sunk counts again each frame, so only zero or non-zero matters.
        for (int slot = 0; slot < TestConfig.m_maxPlayerSlots; ++slot)
            goals += match.BallOf(slot).HasSunkBall();
    }
    EXPECT_GT(goals, 0);
}

} // namespace
