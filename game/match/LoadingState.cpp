#include "game/match/AState.h"
#include "game/match/BotIdentityManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::BOTS;
using LogID::SIMULATION;

namespace
{

// Whoever left during the last level makes room for a bot of their name. Among friends nobody takes their place: they
// keep it, and their points, until they are back.
void ReplaceLeavers(Match& match)
{
    const std::span<PlayerState> humans = match.State().m_players.Humans();
    const bool replace = match.Rules().GetBotSettings(match.State()).m_replaceLeavingPlayersWithBots;
    if (replace)
        Log::Info(
            BOTS, "Looking for leaving humans to replace with bots: {0}",
            std::ranges::count_if(humans, &PlayerState::HasLeft));
    for (PlayerState& human : humans)
    {
        if (!human.HasLeft())
            continue;
        if (!replace)
        {
            human.ForgetLevel();
            continue;
        }
        Log::Info(BOTS, "Attempting to replace human player {0} with bot", human.m_orvaneId);
        BotIdentityManager(match).AddBotClone(human);
        human.Reset();
    }
}

void TakeOutOfPlay(Ball& ball, PlayerState& player)
{
    ball.ResetSimulation();
    ball.ClearPlayer();
    player.ResetSimulation();
    player.m_currentState = PlayState::Spectating;
}

// Finds who is to play with a slot's ball in this level, and gives it to them. Null if there is nobody yet.
PlayerState* FindPlayer(Match& match, Ball& ball)
{
    BotIdentityManager bots(match);
    const int slot = ball.BallIndex();
    PlayerState& human = match.State().m_players.Humans()[std::size_t(slot)];
    PlayerState& bot = match.State().m_players.Bots()[std::size_t(slot)];
    const bool onlyBots = match.State().m_currentBotMode == BotMode::OnlyBots;
    const bool canHumanPlay = human.IsActive() && human.m_isReady && !onlyBots;

    if (ball.IsInPlay() && ball.m_orvaneId == human.m_orvaneId && !ball.m_isBot)
    {
        if (onlyBots && human.m_currentState == PlayState::Playing)
            TakeOutOfPlay(ball, human);
        return onlyBots ? nullptr : &human;
    }
    if (bot.IsActive() && match.State().m_currentBotMode == BotMode::NoBots)
    {
        bots.RemoveBotPlayer(slot);
        ball.ResetSimulation();
        return nullptr;
    }
    if (canHumanPlay && !human.m_hasLeftTheGame)
    {
        if (bot.IsActive())
        {
            Log::Info(SIMULATION, "Replacing {0} bot {1} with human {2}", slot, bot.m_orvaneId, human.m_orvaneId);
            bots.RemoveBotPlayer(slot);
        }
        ball.InitializeHumanPlayer(human.m_orvaneId);
        return &human;
    }
    if (!bot.IsActive() && ((human.IsActive() && !onlyBots) || !bots.TryAddBot(slot, false)))
        return nullptr;
    bot.m_isReady = true;
    return &bot;
}

void PutOnStart(Match& match, Ball& ball)
{
    Log::Info(SIMULATION, "[LoadingState] Initializing {0} is local {1}", ball.m_orvaneId, match.IsLocal(ball));
    const Engine::Vector3& start = match.StartPosition(ball.BallIndex());
    ball.m_lastHitPosition = start;
    ball.PlaceAt(start);
    ball.CurrentBoostEffect().AdvanceFrame(ball);
}

// An advert keeps players for as long as they look at it. The phone may put the game aside for it, and then they fall
// out of the match meanwhile. Once all are back, the level begins as usual, and never before the first is there.
void WaitForAdverts(Match& match, SubFrame subFrame)
{
    constexpr double Countdown = 4; // Seconds, with a moment to arrive.

    GameState& state = match.State();
    bool isAnyoneHere = false;
    bool isAnyoneAway = false;
    for (const PlayerState& human : state.m_players.Humans())
    {
        const bool isHere = human.m_currentState == PlayState::Playing;
        isAnyoneHere |= isHere;
        isAnyoneAway |= !isHere && human.IsActive() && !human.IsAway();
    }
    const SubFrame soonest = subFrame + match.SecondsToSubFrames(Countdown);
    const SubFrame usual = state.m_roundStartSubFrame + match.SecondsToSubFrames(match.Timings().m_waitForPlayersTime);
    SubFrame& start = state.m_nextPhaseAtFrame;
    if (!isAnyoneAway)
        start = std::min(start, std::max(soonest, usual));
    else if (!isAnyoneHere)
        start = std::max(start, soonest);
}

} // namespace

void LoadingState::EnterState(Match& match, SubFrame subFrame) const
{
    GameState& state = match.State();
    state.m_roundStartFrame = match.Time().ToFrames(subFrame);
    state.m_roundStartSubFrame = subFrame;
    state.m_toyStartSubFrame = SubFrame::None;
    double wait = match.Timings().m_waitForPlayersTime;
    if (state.InterstitialOffCooldown())
        wait += match.Content().m_misc.m_interstitialLoadingDelay;
    EndAfter(match, subFrame, wait);
    ReplaceLeavers(match);
    BotIdentityManager(match).UpdateForNewRound();
}

GamePhase LoadingState::AdvanceFrame(Match& match, SubFrame subFrame) const
{
    if (match.State().InterstitialOffCooldown() && match.State().m_currentBotMode != BotMode::OnlyBots)
        WaitForAdverts(match, subFrame);
    if (subFrame >= match.State().m_nextPhaseAtFrame)
        return GamePhase::Toy;
    if (!match.State().m_players.IsAnyHumansActive())
        return GamePhase::Undefined;
    for (Ball& ball : match.Balls())
    {
        PlayerState* player = FindPlayer(match, ball);
        if (!player || !player->m_isReady || player->m_currentState == PlayState::Playing)
            continue;
        PutOnStart(match, ball);
        player->m_currentState = PlayState::Playing;
    }
    return GamePhase::Undefined;
}

// Their ball is free from the next sub-frame on.
void LoadingState::PlayerJoined(Match& match, int slot) const
{
    if (match.State().m_players.Bots()[std::size_t(slot)].IsActive())
        BotIdentityManager(match).RemoveBotPlayer(slot);
}

} // namespace Game
