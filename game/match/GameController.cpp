#include "game/match/GameController.h"

#include "engine/random/Random.h"
#include "engine/time/Clock.h"
#include "game/match/AState.h"
#include "game/match/BotIdentityManager.h"
#include "game/match/CourseOrder.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::SIMULATION;
using InputType = PlayerInput::InputType;

namespace
{

const AState* GetState(GamePhase phase)
{
    static const LobbyState Lobby;
    static const LoadingState Loading;
    static const ToyState Toy;
    static const ResultsState Results;
    switch (phase)
    {
    case GamePhase::Lobby:
        return &Lobby;
    case GamePhase::Loading:
        return &Loading;
    case GamePhase::Toy:
        return &Toy;
    case GamePhase::Results:
        return &Results;
    default:
        return nullptr;
    }
}

// Others' levels are about that of the player who starts the match.
void DrawBotLevel(PlayerState& bot, const MatchContent& content, int playerLevel)
{
    Engine::Random& random = Engine::Random::Current();
    bot.m_playerLevel = random.Range(std::max(playerLevel - 5, 1), playerLevel + 5);
    const PlayerLevelData* level = content.m_playerLevels.GetPlayerLevelData(bot.m_playerLevel);
    bot.m_playerXp = random.Range(0, level ? level->m_xpRequired : 0);
}

} // namespace

void GameController::StartMatch(GameMode mode, const ILocalGame::MatchOptions& options, int playerLevel)
{
    const MatchContent& content = m_match.Content();
    const double milliseconds = Engine::Clock::Current().RealtimeSinceStartup() * 1000;

    GameState state(m_match.MaxPlayerSlots());
    state.m_mode = mode;
    state.m_random = MatchRandom(std::max(std::uint32_t(std::uint64_t(milliseconds)), 1U)); // 0 would draw 0 for ever.
    state.m_interstitialCounter = content.m_misc.m_levelsBetweenInterstitials;
    state.m_overrideDataList = options.m_courseOverrides;
    state.m_overrideClearOnComplete = options.m_clearOverridesOnComplete;
    state.m_nufPart = options.m_nufPart;
    state.m_levelShuffleSeed = state.m_random.Next();
    state.m_environmentShuffleSeed = state.m_random.Next();
    state.m_botNameShuffleSeed = state.m_random.Next();
    SetCurrentLevel(state, content, 0);
    SetCurrentEnvironment(state, content, 0);

    double seed = 0;
    for (PlayerState& player : state.m_players.PlayerStates())
    {
        player.InitializePlayerSeed(std::uint32_t(std::uint64_t(seed += milliseconds)));
        if (player.m_isBot)
            DrawBotLevel(player, content, playerLevel);
    }
    m_match.Begin(std::move(state));
    EnterPhase(GamePhase::Lobby, SubFrame::None);
    Log::Info(SIMULATION, "Initialized GameState -- GameMode: {0}", mode);
}

void GameController::AdvanceFrame(SubFrame subFrame)
{
    const AState* state = GetState(m_match.State().m_phase);
    const GamePhase next = state ? state->AdvanceFrame(m_match, subFrame) : GamePhase::Undefined;
    if (next != GamePhase::Undefined)
        EnterPhase(next, subFrame);
}

void GameController::EnterPhase(GamePhase phase, SubFrame subFrame)
{
    Log::Info(SIMULATION, "GameController state {0} -> {1}: {2}", m_match.State().m_phase, phase, subFrame);
    m_match.State().m_phase = phase;
    m_match.State().m_currentPhaseStartFrame = subFrame;
    GetState(phase)->EnterState(m_match, subFrame);
}

void GameController::PlayerJoined(int slot, const Rollback::PlayerData* player, bool isNew)
{
    GameState& state = m_match.State();
    PlayerState& human = state.m_players.Humans()[std::size_t(slot)];
    BotIdentityManager bots(m_match);
    if (player)
    {
        human.SetHumanPlayer(*player);
        for (PlayerState& other : state.m_players.Humans())
            if (&other != &human && other.m_orvaneId == human.m_orvaneId) // By a lie of an earlier host.
            {
                other.Reset();
                m_match.Balls()[std::size_t(other.m_slotIndex)].ClearPlayer();
            }
        bots.ReplaceStandIn(human);
    }
    if (const PlayerState& bot = state.m_players.Bots()[std::size_t(slot)]; bot.IsActive())
    {
        Log::Error(SIMULATION, "Player in slot {0} reconnected into slot with active bot {1}", slot, bot.m_orvaneId);
        bots.RemoveBotPlayer(slot);
    }
    if (const AState* phase = GetState(state.m_phase))
        phase->PlayerJoined(m_match, slot);
    human.m_isReady = true;
    if (isNew && state.m_phase == GamePhase::Loading)
    {
        state.m_interstitialCounter = m_match.Content().m_misc.m_levelsBetweenInterstitials;
        Log::Info(SIMULATION, "Resetting interstitial counter {0}", state.m_interstitialCounter);
    }
}

void GameController::PlayerLeft(int slot)
{
    PlayerState& human = m_match.State().m_players.Humans()[std::size_t(slot)];
    Log::Info(LogID::BOTS, "Player at index {0} left, OrvaneID {1}", slot, human.m_orvaneId);
    if (const AState* phase = GetState(m_match.State().m_phase))
        phase->PlayerLeft(m_match, slot);
    human.m_hasLeftTheGame = true;
}

void GameController::ApplyInputs(Frame frame, IBotInputs& bots)
{
    GameState& state = m_match.State();
    for (PlayerState& bot : state.m_players.Bots())
        bot.m_playerInput = bot.IsActive() && state.m_phase == GamePhase::Toy
                                ? bots.GetBotInputAtFrame(m_match, bot.m_slotIndex, frame)
                                : PlayerInput();
    for (Ball& ball : m_match.Balls())
    {
        PlayerState* player = state.m_players.TryGetPlayerState(ball.m_orvaneId);
        if (player && player->HasLeft() && ball.m_entry != InputType::Idle) // They can't tell of it in time.
            player->m_playerInput = PlayerInput::Of(ball.m_entry, ball.m_entrySubFrame, ball.Body());
        if (player && IsBelievable(player->m_playerInput, ball))
            ApplyInput(*player, ball);
    }
    for (PlayerState& human : state.m_players.Humans())
        if (human.IsActive() && human.m_playerInput.m_type == InputType::BoostsGiven)
            human.GiveBoosts(human.m_playerInput.m_boosts);
}

// Players say themselves when they shot or scored. It was in this level, and not in the future. A goal was a moment
// ago, or else anybody could have been the first; but who fell out of the match tells of theirs when they return.
bool GameController::IsBelievable(const PlayerInput& input, const Ball& ball) const
{
    constexpr double LatestGoal = 3; // Seconds.

    if (!input.HasMoment())
        return true;
    const SubFrame start = m_match.State().m_toyStartSubFrame;
    const SubFrame now = m_match.CurrentSubFrame();
    if (start.IsNone() || input.m_subFrame < start || input.m_subFrame > now || m_match.IsLevelOver(input.m_subFrame))
        return false;
    const bool wasSeen = ball.m_entry == input.m_type && ball.m_entrySubFrame == input.m_subFrame;
    return input.m_type != InputType::Goal || wasSeen ||
           now - input.m_subFrame <= m_match.SecondsToSubFrames(LatestGoal);
}

void GameController::ApplyInput(PlayerState& player, Ball& ball)
{
    const bool hadSunk = ball.HasSunkBall();
    ball.ApplyPlayerInput(player.m_playerInput);
    if (player.m_playerInput.m_type == InputType::Ready)
        player.m_isReady = true;
    if (player.m_playerInput.m_type != InputType::Goal)
        return;
    // A goal of the last moment comes when the results have made everyone a spectator.
    const bool isLate = m_match.State().m_phase == GamePhase::Results;
    if (hadSunk || (player.m_currentState == PlayState::Spectating && !isLate))
    {
        Log::Info(
            LogID::GAME, "Attempted to apply PlayerInputGoal for {0}, but that player has already Sunk!",
            player.m_orvaneId);
        return;
    }
    Log::Info(LogID::GAME, "ApplyPlayerInput Goal {0}", m_match.CurrentSubFrame());
    player.m_currentState = PlayState::Spectating;
    m_match.AwardGoal(player, ball);
}

} // namespace Game
