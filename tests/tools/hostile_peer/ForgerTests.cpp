/*
 * Plays a random match for a while, saves its state, lets a Forger change it and loads it again. A
 * newcomer then joins and has to be playing before LongestWay is over, unless the match ends
 * first. The seed decides the match, the forgery and the frames that follow.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "tests/game/match/support/TestMatch.h"
#include "tests/support/Seeds.h"
#include "tools/hostile_peer/match/Forger.h"

#include <gtest/gtest.h>

using namespace Game;

namespace
{

constexpr double LongestWay = 60; // Seconds into a running level, with the short waits of these matches.

// A match in some moment, with people who come and go.
std::unique_ptr<TestMatch> PlaySome(std::mt19937& random)
{
    constexpr GameMode Modes[] = {GameMode::Endless, GameMode::BestOf, GameMode::FriendsBestOf};
    auto match = std::make_unique<TestMatch>(random(), Modes[random() % 3]);
    match->m_rules.m_levelsToPlay = random() % 2 ? 5 : -1;
    match->m_rules.m_bots.m_replaceLeavingPlayersWithBots = random() % 2;
    bool isHere = true;
    for (int slot = 0; slot < 3; ++slot)
        match->Join(slot);
    // Plays 1 to 900 frames, or fewer if the match ends.
    for (int frames = 1 + int(random() % 900); frames > 0 && !match->Simulation().GetMatch().IsOver(); --frames)
    {
        // About once in 100 frames, player 2 leaves or comes back; isHere makes the two take
        // turns.
        if (random() % 100 == 0)
            isHere ? match->Leave(2) : match->Join(2), isHere = !isHere;
        match->PlayRandomFrame(random);
    }
    return match;
}

class ForgedMatchTest : public testing::TestWithParam<int>
{
};

// Whoever comes gets the match from its host, who may have changed anything in it.
TEST_P(ForgedMatchTest, LetsWhoComesPlay)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;

    // Not one of the slots 0 to 2 that PlaySome fills, so it is new to the match.
    constexpr int Newcomer = 5;
    const PlayerId id = *PlayerId::Parse(TestMatch::PlayerOf(Newcomer).m_playerId);
    std::mt19937 random{unsigned(GetParam())};
    Forger forger(random());
    const auto match = PlaySome(random);
    Rollback::RollbackDataBuffer state(TestConfig.m_maxGameStateBufferCapacity);
    match->Simulation().SaveGameState(state);
    forger.ForgeMatch(state, match->FrameNumber() + Frame(1), match->Simulation());
    match->Simulation().LoadGameState(state);
    match->Join(Newcomer);
    // Asking plays a frame, so the loop below moves the match on by its condition alone.
    const auto isPlaying = [&]
    {
        match->PlayRandomFrame(random);
        return match->State().m_phase == GamePhase::Toy && match->State().m_players.IsPlayerCurrentlyPlaying(id);
    };
    double seconds = 0;
    // Each frame counts as 0.1 seconds, so 60 seconds are about 600 frames. If the match ends
    // early, seconds stays below the limit and the test passes.
    while (!isPlaying() && !match->Simulation().GetMatch().IsOver() && seconds < LongestWay)
        seconds += 0.1;
    EXPECT_LT(seconds, LongestWay) << Engine::EnumToText(match->State().m_phase);
}

INSTANTIATE_TEST_SUITE_P(Seeds, ForgedMatchTest, testing::ValuesIn(Tests::WantedSeeds("FORGED_SEEDS", "1-20")));

} // namespace
