#include "game/match/RIROSimulation.h"

#include "engine/random/Random.h"
#include "engine/time/Clock.h"
#include "game/match/BotIdentityManager.h"
#include "game/match/CourseOrder.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/ARollbackNetwork.h"

namespace Game
{

using Core::Log;
using LogID::SIMULATION;
using Rollback::AdvanceFrameResult;
using Rollback::RollbackFrame;
using EventType = HostEventInput::EventType;
using InputType = PlayerInput::InputType;
using SlotState = RollbackFrame::PlayerSlotState;
using Rollback::TextForm;

namespace
{

// Others' levels are about that of the player who starts the match.
void DrawBotLevel(PlayerState& bot, const MatchContent& content, int playerLevel)
{
    Engine::Random& random = Engine::Random::Current();
    bot.m_playerLevel = random.Range(std::max(playerLevel - 5, 1), playerLevel + 5);
    const PlayerLevelData* level = content.m_playerLevels.GetPlayerLevelData(bot.m_playerLevel);
    bot.m_playerXp = random.Range(0, level ? level->m_xpRequired : 0);
}

template<class T, class Type>
void Queue(std::vector<T>& queue, T item, Type T::*type)
{
    const auto waiting = std::ranges::find(queue, item.*type, type);
    if (waiting == queue.end())
        queue.push_back(std::move(item));
    else
        *waiting = std::move(item);
}

} // namespace

RIROSimulation::RIROSimulation(
    const MatchContent& content, const IGameModeRules& rules, IBotInputs& bots, ILocalGame& localGame,
    const Rollback::RollbackConfig& config)
    : m_bots(bots),
      m_localGame(localGame),
      m_config(config),
      m_match(content, rules, config.m_maxPlayerSlots, config.m_substeps),
      m_controller(m_match)
{
    m_match.m_localPlayer = &localGame.GetLocalPlayer();
}

void RIROSimulation::Initialise(Rollback::ARollbackNetwork& network, int maxPlayerSlots)
{
    if (maxPlayerSlots != m_match.MaxPlayerSlots())
        throw std::invalid_argument("The room and the match have different numbers of players");
    network.SetHandshakeHandler(*this);
    m_session.emplace(*this, network, m_config);
    m_framePacer.emplace(*m_session, 100 / m_config.m_substeps.Count());
    m_match.m_eventHandler = &m_session->EventHandler();
    Log::Info(SIMULATION, "Initializing Simulation: Max Slots: {0}", m_config.m_maxPlayerSlots);
}

void RIROSimulation::Update()
{
    if (m_framePacer && m_framePacer->Update() != AdvanceFrameResult::NoOp)
        TellHandlers();
}

void RIROSimulation::TellHandlers()
{
    if (std::exchange(m_playersHaveChanged, false))
        for (const auto& handler : m_handlers)
            handler->OnPlayersChanged();
    if (m_cachedTotalLevels != State().m_totalCompletedLevels)
    {
        Log::Info(
            SIMULATION, "Cached levels changed from {0} and {1}", m_cachedTotalLevels, State().m_totalCompletedLevels);
        const bool courseChanged = m_cachedEnvironment != State().m_currentEnvironmentName;
        m_cachedTotalLevels = State().m_totalCompletedLevels;
        m_cachedEnvironment = State().m_currentEnvironmentName;
        for (const auto& handler : m_handlers)
            handler->OnLevelChanged(courseChanged);
    }
    for (const auto& handler : m_handlers)
        handler->Tick();
}

void RIROSimulation::OnExitGame()
{
    m_session->ClearSession();
    for (const auto& handler : m_handlers)
        handler->OnGameClosed();
}

void RIROSimulation::QueueAction(PlayerInput action)
{
    action.m_subFrame = m_match.CurrentSubFrame();
    Queue(m_queuedActions, std::move(action), &PlayerInput::m_type);
}

void RIROSimulation::QueueHostEvent(HostEventInput event)
{
    if (m_session->Network().IsMasterClient())
        Queue(m_queuedHostEvents, std::move(event), &HostEventInput::m_type);
}

Ball* RIROSimulation::LocalBall()
{
    const auto found = std::ranges::find_if(m_match.Balls(), [this](const Ball& b) { return m_match.IsLocal(b); });
    return found == m_match.Balls().end() ? nullptr : &*found;
}

Engine::Vector3 RIROSimulation::GetShownPosition(const Ball& ball) const
{
    const auto passed = float(m_framePacer->SimTime() - m_framePacer->SimFixedTime());
    const float step = float(m_framePacer->SubStepFrameNumberToTime(SubFrame(1)));
    return Engine::Lerp(ball.m_lastPhysicsPosition, ball.Body().m_position, std::clamp(passed / step, 0.0F, 1.0F));
}

// ---- A new match ----------------------------------------------------------------------------------------------------

void RIROSimulation::InitialiseNewGameState(int gameMode)
{
    if (!Engine::HasName(GameMode(gameMode)))
        throw std::out_of_range("mode");
    const MatchContent& content = m_match.Content();
    const ILocalGame::MatchOptions options = m_localGame.GetMatchOptions();
    const double milliseconds = Engine::Clock::Current().RealtimeSinceStartup() * 1000;

    GameState& state = m_match.State();
    state = GameState(m_match.MaxPlayerSlots());
    state.m_mode = GameMode(gameMode);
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

    const int playerLevel = m_localGame.GetPlayerData().m_level;
    double seed = 0;
    for (PlayerState& player : state.m_players.PlayerStates())
    {
        player.InitializePlayerSeed(std::uint32_t(std::uint64_t(seed += milliseconds)));
        if (player.m_isBot)
            DrawBotLevel(player, content, playerLevel);
    }
    for (Ball& ball : m_match.Balls())
    {
        ball.ResetSimulation();
        ball.m_orvaneId = NoPlayer;
    }
    m_match.ChangeLevel();
    m_controller.EnterPhase(GamePhase::Lobby, SubFrame::None);
    Log::Info(SIMULATION, "Initialized GameState -- GameMode: {0}", state.m_mode);
}

void RIROSimulation::OnSynchronised()
{
    m_cachedTotalLevels = State().m_totalCompletedLevels;
    m_cachedEnvironment = State().m_currentEnvironmentName;
    for (const auto& handler : m_handlers)
        handler->OnSynchronised();
    m_onSimulationSynchronised.Raise();
}

// ---- Frames ---------------------------------------------------------------------------------------------------------

void RIROSimulation::SaveGameState(Rollback::RollbackDataBuffer& gameState)
{
    gameState.Fill([this](ByteWriter& writer) { m_match.Save(writer); });
}

void RIROSimulation::LoadGameState(const Rollback::RollbackDataBuffer& gameState)
{
    ByteReader reader = gameState.Reader();
    m_match.Load(reader);
}

// That the ball fell somewhere is told until the state has heard it, so nothing gets lost or told in vain when the
// simulation changes its mind.
void RIROSimulation::SaveLocalInputState(Rollback::RollbackInput& input, int slot)
{
    Ball& ball = m_match.Balls()[std::size_t(slot)];
    const Engine::BallBody& body = ball.Body();
    PlayerInput action;
    if (!m_queuedActions.empty())
    {
        const PlayerInput& queued = m_queuedActions.front();
        action = PlayerInput::Of(queued.m_type, queued.m_subFrame, body);
        action.m_velocity = queued.m_velocity;
        action.m_boostType = queued.m_boostType;
        m_queuedActions.erase(m_queuedActions.begin());
    }
    else if (!m_match.IsLocal(ball))
        return input.SetNoInput();
    else if (ball.m_entry != InputType::Idle)
        action = PlayerInput::Of(ball.m_entry, ball.m_entrySubFrame, body);
    else if (ball.m_shouldSendPhysicsCorrection)
        action = PlayerInput::Of(InputType::Correction, SubFrame::None, body);
    else
        return input.SetNoInput();

    if (action.m_type != InputType::BoostChanged && action.m_type != InputType::Ready)
        ball.m_shouldSendPhysicsCorrection = false;
    input.m_data.Fill([&action](ByteWriter& writer) { action.SaveInputState(writer); });
}

void RIROSimulation::PredictInputState(const Rollback::RollbackInput&, Rollback::RollbackInput& current)
{
    current.SetNoInput();
}

void RIROSimulation::LoadInputStates(std::span<const Rollback::RollbackInput> inputs)
{
    for (std::size_t slot = 0; slot < inputs.size(); ++slot)
        m_match.State().m_players.Humans()[slot].m_playerInput = PlayerInput::Decode(inputs[slot].m_data.Bytes());
}

void RIROSimulation::AdvanceFrame(const RollbackFrame& frame, SubFrame substepFrameNumber)
{
    m_match.BeginSubFrame(substepFrameNumber);
    if (m_config.m_substeps.BeginsFrame(substepFrameNumber))
    {
        HandlePlayerEvents(frame);
        ApplyInputs(frame.m_frameNumber);
    }
    m_controller.AdvanceFrame(substepFrameNumber);
    m_match.Step();
}

void RIROSimulation::HandlePlayerEvents(const RollbackFrame& frame)
{
    for (int slot = 0; slot < m_match.MaxPlayerSlots(); ++slot)
        switch (frame.GetPlayerSlotState(slot))
        {
        case SlotState::JustLeft:
            m_playersHaveChanged = true;
            m_controller.PlayerLeft(slot);
            m_match.State().m_players.Humans()[std::size_t(slot)].m_hasLeftTheGame = true;
            break;
        case SlotState::JustJoined:
        case SlotState::JustRejoined:
            m_playersHaveChanged = true;
            AddPlayer(frame, slot);
            break;
        default:
            break;
        }
}

void RIROSimulation::AddPlayer(const RollbackFrame& frame, int slot)
{
    GameState& state = m_match.State();
    PlayerState& human = state.m_players.Humans()[std::size_t(slot)];
    const PlayerState& bot = state.m_players.Bots()[std::size_t(slot)];
    const std::string& id = frame.m_playerSlots[slot];
    const auto event = std::ranges::find(
        frame.m_playerEvents, id, [](const auto& change) -> const std::string& { return change.m_player.m_playerId; });
    if (event != frame.m_playerEvents.end())
        human.SetHumanPlayer(event->m_player);
    if (bot.IsActive())
    {
        Log::Error(SIMULATION, "Player in slot {0} reconnected into slot with active bot {1}", slot, bot.m_orvaneId);
        BotIdentityManager(m_match).RemoveBotPlayer(slot);
    }
    m_controller.PlayerJoined(slot);
    human.m_isReady = true;
    if (frame.GetPlayerSlotState(slot) == SlotState::JustJoined && state.m_phase == GamePhase::Loading)
        state.m_interstitialCounter = m_match.Content().m_misc.m_levelsBetweenInterstitials;
}

void RIROSimulation::ApplyInputs(Frame frameNumber)
{
    GameState& state = m_match.State();
    for (PlayerState& bot : state.m_players.Bots())
        bot.m_playerInput = bot.IsActive() && state.m_phase == GamePhase::Toy
                                ? m_bots.GetBotInputAtFrame(m_match, bot.m_slotIndex, frameNumber)
                                : PlayerInput();
    for (Ball& ball : m_match.Balls())
    {
        PlayerState* player = state.m_players.TryGetPlayerState(ball.m_orvaneId);
        if (player && player->m_playerInput.m_type != InputType::Idle)
            ApplyInput(*player, ball);
    }
}

void RIROSimulation::ApplyInput(PlayerState& player, Ball& ball)
{
    const bool hadSunk = ball.HasSunkBall();
    ball.ApplyPlayerInput(player.m_playerInput);
    if (player.m_playerInput.m_type == InputType::Ready)
        player.m_isReady = true;
    if (player.m_playerInput.m_type != InputType::Goal)
        return;
    // A goal of the last moment comes when the results have made everyone a spectator.
    if (hadSunk || (player.m_currentState == PlayState::Spectating && State().m_phase != GamePhase::Results))
    {
        Log::Info(
            LogID::GAME, "Attempted to apply PlayerInputGoal for {0}, but that player has already Sunk!",
            player.m_orvaneId);
        return;
    }
    player.m_currentState = PlayState::Spectating;
    const int place = m_match.GetBallSunkPosition(ball);
    const int points = m_match.Rules().GetPointsEarned(State(), place);
    Log::Info(
        LogID::GAME, "Increasing Player {0} Score from {1} by {2}", player.m_orvaneId, player.m_playerScore, points);
    player.m_playerScore += points;
    MoveBack(place);
}

// Goals are told later than they happen: those behind the new one had one place better until now.
void RIROSimulation::MoveBack(int newPlace)
{
    const auto points = [this](int place) { return m_match.Rules().GetPointsEarned(State(), place); };
    for (const Ball& ball : m_match.Balls())
    {
        const int place = ball.HasSunkBall() ? m_match.GetBallSunkPosition(ball) : 0;
        PlayerState* player = m_match.State().m_players.TryGetPlayerState(ball.m_orvaneId);
        if (player && place > newPlace)
            player->m_playerScore += points(place) - points(place - 1);
    }
}

// ---- The host's decisions -------------------------------------------------------------------------------------------

void RIROSimulation::SaveHostEvent(Rollback::RollbackDataBuffer& hostEvent)
{
    hostEvent.Clear();
    if (m_queuedHostEvents.empty())
        return;
    const HostEventInput event = std::move(m_queuedHostEvents.front());
    m_queuedHostEvents.erase(m_queuedHostEvents.begin());
    hostEvent.Fill([&event](ByteWriter& writer) { event.Save(writer); });
}

void RIROSimulation::LoadHostEvent(const Rollback::RollbackDataBuffer& hostEvent)
{
    m_hostEvent = HostEventInput::Decode(hostEvent.Bytes());
}

void RIROSimulation::ApplyHostEvent(Rollback::RollbackHistory& history, RollbackFrame& frame)
{
    if (m_hostEvent.m_type == EventType::None)
        return;
    constexpr double LastSeconds = 2;
    constexpr SubFrame LobbyRest{3};

    Log::Info(SIMULATION, "Applying host event {0}", m_hostEvent.m_type);
    GameState& state = m_match.State();
    const SubFrame subFrame = m_config.m_substeps.ToSubFrames(frame.m_frameNumber);
    switch (m_hostEvent.m_type)
    {
    case EventType::ChangeCourseOverrides:
        state.m_overrideDataList = m_hostEvent.m_levelOverrideDatas;
        state.m_overrideClearOnComplete = m_hostEvent.m_clearOverrideOnCompletion;
        state.m_overridesChanged = true;
        break;
    case EventType::ChangePlayerSlot:
        ChangePlayerSlot(history, frame);
        break;
    case EventType::EndRound:
        state.m_phase = GamePhase::Results;
        state.m_nextPhaseAtFrame = subFrame + m_match.SecondsToSubFrames(LastSeconds);
        break;
    case EventType::ChangePlayerLevels:
        if (PlayerState* player = state.m_players.TryGetPlayerState(m_hostEvent.m_playerId))
        {
            player->m_playerLevel = m_hostEvent.m_playerLevel;
            player->m_playerXp = m_hostEvent.m_playerXp;
        }
        break;
    case EventType::SkipTutorial:
        if (state.m_phase == GamePhase::Loading)
            state.m_nextPhaseAtFrame = subFrame + m_match.SecondsToSubFrames(LastSeconds);
        break;
    case EventType::SkipLobby:
        if (state.m_phase == GamePhase::Lobby)
            state.m_nextPhaseAtFrame = subFrame + LobbyRest;
        break;
    case EventType::ChangeBotMode:
        state.m_currentBotMode = m_hostEvent.m_currentBotMode;
        break;
    case EventType::None:
        break;
    }
}

void RIROSimulation::ChangePlayerSlot(Rollback::RollbackHistory& history, RollbackFrame& frame)
{
    const std::string id = ToText(m_hostEvent.m_playerId);
    const int target = m_hostEvent.m_slotIndex;
    const int former = target < frame.m_playerSlots.Capacity() ? frame.m_playerSlots.SwapPlayerSlot(id, target) : -1;
    if (former == -1 || former == target)
    {
        Log::Info(SIMULATION, "Swapped to same slot!");
        return;
    }
    Log::Info(SIMULATION, "Swapped slots {0} & {1}", former, target);
    for (RollbackFrame& later : history)
        if (later.m_frameNumber > frame.m_frameNumber)
            later.m_playerSlots.SwapPlayerSlot(id, target);
}

// ---- Joining --------------------------------------------------------------------------------------------------------

namespace
{

void WriteLevel(ByteWriter& writer, const LevelOverrideData& level)
{
    writer.WriteText(level.m_environment, TextForm::OneByte);
    writer.WriteText(level.m_level, TextForm::OneByte);
    writer.Write(level.m_node);
}

LevelOverrideData ReadLevel(ByteReader& reader)
{
    LevelOverrideData level;
    reader.ReadText(level.m_environment, TextForm::OneByte);
    reader.ReadText(level.m_level, TextForm::OneByte);
    level.m_node = reader.Read<std::int32_t>();
    return level;
}

bool IsSound(const Rollback::PlayerData& player)
{
    return player.m_boosts.size() <= std::tuple_size_v<decltype(PlayerState::m_playerBoosts)> &&
           std::ranges::all_of(player.m_boosts, [](int count) { return count >= 0; }) && player.m_level >= 0 &&
           player.m_xp >= 0;
}

} // namespace

LevelOverrideData RIROSimulation::CurrentLevel() const
{
    return {State().m_currentEnvironmentName, State().m_currentLevelName, State().m_currentNode};
}

void RIROSimulation::PrepareHandshakeMessage(ByteWriter& writer)
{
    const LevelOverrideData level = CurrentLevel();
    Log::Info(SIMULATION, "[HandshakeHandler] Preparing {0} {1} {2}", level.m_environment, level.m_level, level.m_node);
    WriteLevel(writer, level);
}

Engine::Task<bool>
RIROSimulation::ProcessHandshakeMessage(ByteReader& reader, ByteWriter& responseWriter, Engine::CancellationToken)
{
    const LevelOverrideData wanted = ReadLevel(reader);
    Log::Info(
        SIMULATION, "[HandshakeHandler] Processing {0} {1} {2}", wanted.m_environment, wanted.m_level, wanted.m_node);
    const Engine::Task<LevelOverrideData> loading = m_localGame.LoadLevel(wanted);
    WriteLevel(responseWriter, co_await loading);
    Rollback::PlayerData player = m_localGame.GetPlayerData();
    player.m_playerId = m_session->Network().LocalPlayer();
    player.Serialise(responseWriter);
    Log::Info(SIMULATION, "[HandshakeHandler] Processing Done ");
    co_return true;
}

std::optional<Rollback::PlayerData> RIROSimulation::ProcessHandshakeResponseMessage(ByteReader& reader)
{
    const LevelOverrideData loaded = ReadLevel(reader);
    Rollback::PlayerData player;
    player.Deserialise(reader);
    if (loaded != CurrentLevel())
    {
        Log::Error(
            SIMULATION, "[HandshakeHandler] Handshake failed. level mismatch: {0} {1} {2} != {3} {4} {5}",
            State().m_currentEnvironmentName, State().m_currentLevelName, State().m_currentNode, loaded.m_environment,
            loaded.m_level, loaded.m_node);
        return std::nullopt;
    }
    if (!IsSound(player))
    {
        Log::Error(SIMULATION, "[HandshakeHandler] Handshake failed. {0} sent bad data", player.m_playerId);
        return std::nullopt;
    }
    Log::Info(
        SIMULATION, "[HandshakeHandler] Successful verification {0} {1} {2}", loaded.m_environment, loaded.m_level,
        loaded.m_node);
    player.m_name = FitPlayerName(player.m_name);
    return player;
}

} // namespace Game
