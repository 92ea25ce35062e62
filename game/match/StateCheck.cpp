#include "game/match/StateCheck.h"

namespace Game
{

namespace
{

constexpr int MaxCount = 1'000'000;

bool AreCounts(std::convertible_to<int> auto... values)
{
    return ((values >= 0 && values <= MaxCount) && ...);
}

struct PhaseTraits
{
    bool m_wasEntered; // What entering it sets is so.
    double m_longest;  // Seconds that it lasts at most.
};

PhaseTraits TraitsOf(const Match& match)
{
    constexpr double Extension = 5; // By what happens in it.
    constexpr double Endless = std::numeric_limits<std::int32_t>::max();

    const GameState& state = match.State();
    const GameModeTimingsSettings& timings = match.Timings();
    const SubFrame start = state.m_currentPhaseStartFrame;
    const SubFrame roundStart = state.m_roundStartSubFrame;
    const SubFrame toyStart = state.m_toyStartSubFrame;
    switch (state.m_phase)
    {
    case GamePhase::Undefined:
        break;
    case GamePhase::Lobby:
        return {
            start.IsNone() && roundStart.IsNone() && toyStart.IsNone() && state.m_totalCompletedLevels == 0,
            timings.m_lobbyPlayerJoinTime + timings.m_lobbyBotFillTime + Extension};
    case GamePhase::Loading:
        return {
            start == roundStart && !start.IsNone() && toyStart.IsNone(),
            timings.m_waitForPlayersTime + match.Content().m_misc.m_interstitialLoadingDelay + Extension};
    case GamePhase::Toy:
        return {start == toyStart && !roundStart.IsNone() && roundStart < start, timings.m_levelDuration + Extension};
    case GamePhase::Results: // The host may have ended any other phase.
        return {true, match.IsLastLevel() ? Endless : timings.m_nextLevelWaitPeriod + Extension};
    }
    return {false, 0};
}

bool HasFallen(const Ball& ball)
{
    return ball.HasSunkBall() || ball.HasDrownedBall() || ball.m_entry != PlayerInput::InputType::Idle;
}

// While somebody plays, a level ends only with its time, or some time after a goal.
bool IsLevelLongEnough(const Match& match)
{
    const GameState& state = match.State();
    const bool isOver = state.m_phase == GamePhase::Results;
    if ((state.m_phase != GamePhase::Toy && !isOver) || state.m_toyStartSubFrame.IsNone())
        return true;
    if (isOver && state.m_currentPhaseStartFrame == state.m_toyStartSubFrame) // By a host who was alone in it.
        return std::ranges::count(state.m_players.Humans(), PlayState::Playing, &PlayerState::m_currentState) <= 1;

    SubFrame soonest = state.m_toyStartSubFrame + match.SecondsToSubFrames(match.Timings().m_levelDuration);
    bool isAnyonePlaying = false; // Or was until the results.
    for (const Ball& ball : match.Balls())
    {
        const PlayerState* player = state.m_players.TryGetPlayerState(ball.m_orvaneId);
        if (ball.HasSunkBall())
            soonest = std::min(
                soonest, ball.m_frameBallSink + match.SecondsToSubFrames(match.Timings().m_levelEndPeriodAfterGoal));
        else if (player && isOver)
            isAnyonePlaying |= player->m_currentState == PlayState::Spectating && (ball.IsVisible() || HasFallen(ball));
        else if (player)
            isAnyonePlaying |= player->m_currentState == PlayState::Playing;
    }
    return !isAnyonePlaying || (isOver ? state.m_currentPhaseStartFrame : state.m_nextPhaseAtFrame) >= soonest;
}

// Whoever plays has the ball of their slot, and it is seen unless it fell somewhere.
bool HaveTheirBalls(const Match& match)
{
    if (match.State().m_phase == GamePhase::Results)
        return true;
    return std::ranges::all_of(
        match.State().m_players.PlayerStates(),
        [&](const PlayerState& player)
        {
            const Ball& ball = match.Balls()[std::size_t(player.m_slotIndex)];
            return player.m_currentState != PlayState::Playing ||
                   (player.IsActive() && ball.m_orvaneId == player.m_orvaneId && (ball.IsVisible() || HasFallen(ball)));
        });
}

bool ArePossible(std::span<const PlayerState> players)
{
    for (const PlayerState& player : players)
    {
        const std::string& name = player.m_botPersonae.m_name;
        const bool isAlone =
            !player.IsActive() || std::ranges::count(players, player.m_orvaneId, &PlayerState::m_orvaneId) == 1;
        const bool hasSoundBoosts = std::ranges::all_of(
            player.m_playerBoosts.m_values, [](int count) { return count >= 0 && count <= PlayerInput::MaxBoosts; });
        // Bots have the numbers of their slots, or the ids of those whom they stand in for.
        const bool isSomebodyElse = player.m_isBot && player.IsActive() &&
                                    player.m_orvaneId != PlayerId(player.m_slotIndex) &&
                                    player.m_orvaneId < PlayerId(std::int64_t(players.size() / 2));
        if (!isAlone || isSomebodyElse || !hasSoundBoosts || name != FitPlayerName(name) ||
            player.m_playerRandomSeed == 0 || player.m_playerLevel < 0 || player.m_playerXp < 0 ||
            !AreCounts(player.m_playerScore))
            return false;
    }
    return true;
}

bool IsPossible(const Ball& ball, SubFrame now)
{
    const auto arePast = [now](auto... moments) { return ((moments <= now) && ...); };
    return AreCounts(ball.m_totalStrokes, ball.m_totalBounces) && ball.m_impulseMultiplier >= 0 &&
           ball.m_impulseMultiplier <= SoundLimit &&
           (ball.m_entry == PlayerInput::InputType::Idle || ball.m_entry == PlayerInput::InputType::Goal ||
            ball.m_entry == PlayerInput::InputType::Drowned) &&
           arePast(
               ball.m_frameBallSink, ball.m_frameBallDrown, ball.m_frameToHitBall, ball.m_frameLastHit,
               ball.m_entrySubFrame, ball.m_restsSince);
}

// Whether all numbers that move the balls are finite, and shorter than the limit.
bool AreBelow(float limit, std::span<const Ball> balls)
{
    const auto isBelow = [limit](const auto&... values) { return ((Dot(values, values) < limit * limit) && ...); };
    return std::ranges::all_of(
        balls,
        [&](const Ball& ball)
        {
            const Engine::BallBody& body = ball.Body();
            return isBelow(body.m_position, body.m_rotation, body.m_velocity, body.m_angularVelocity) &&
                   isBelow(ball.m_lastHitPosition, ball.m_ballHitVelocity) && body.m_damping >= 0 &&
                   body.m_damping < limit;
        });
}

} // namespace

bool IsPossible(const Match& match, SubFrame now, float limit)
{
    const GameState& state = match.State();
    const MatchContent& content = match.Content();
    const Rollback::RollbackTime& time = match.Time();
    const bool isLevelKnown = content.FindLevel(state.m_currentLevelName, state.m_currentNode) &&
                              std::ranges::count(content.m_environments, state.m_currentEnvironmentName) > 0;
    const int levels = match.Rules().LevelsToPlay(state);
    const bool hasLevel = levels < 0 || state.m_totalCompletedLevels < levels; // Or the last results had no way out.
    const Frame roundStart =
        state.m_roundStartSubFrame.IsNone() ? Frame::None : time.ToFrames(state.m_roundStartSubFrame);
    const PhaseTraits phase = TraitsOf(match);
    return phase.m_wasEntered && state.m_currentBotMode == BotMode::Normal && state.m_random.State() != 0 &&
           isLevelKnown && hasLevel &&
           AreCounts(
               state.m_totalCompletedLevels, std::max(state.m_interstitialCounter, 0), state.m_currentLevel,
               state.m_currentEnvironment, state.m_botNameIndex, state.m_botsAddedThisRound, state.m_nufPart) &&
           std::max({state.m_currentPhaseStartFrame, state.m_roundStartSubFrame, state.m_toyStartSubFrame}) <= now &&
           state.m_roundStartFrame == roundStart &&
           time.SubStepFrameNumberToTimeInSeconds(state.m_nextPhaseAtFrame) <=
               time.SubStepFrameNumberToTimeInSeconds(now) + phase.m_longest &&
           ArePossible(state.m_players.PlayerStates()) && AreBelow(limit, match.Balls()) &&
           std::ranges::all_of(match.Balls(), [now](const Ball& ball) { return IsPossible(ball, now); }) &&
           HaveTheirBalls(match) && IsLevelLongEnough(match);
}

} // namespace Game
