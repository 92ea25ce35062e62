#include "game/match/RIROSimulation.h"

#include "game/match/StateCheck.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/ARollbackNetwork.h"

#include <cassert>

namespace Game
{

using Core::Log;
using LogID::SIMULATION;
using Rollback::AdvanceFrameResult;
using Rollback::RollbackFrame;
using EventType = HostEventInput::EventType;
using InputType = PlayerInput::InputType;
using SlotState = RollbackFrame::PlayerSlotState;

namespace
{

template<class T, class Type>
void Queue(std::vector<T>& queue, T item, Type T::*type, std::string_view duplicateText)
{
    const auto waiting = std::ranges::find(queue, item.*type, type);
    if (waiting == queue.end())
        return queue.push_back(std::move(item));
    Log::Info(SIMULATION, duplicateText, item.*type);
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
      m_controller(m_match),
      m_handshake(m_match, localGame)
{
    m_match.m_localPlayer = &localGame.GetLocalPlayer();
}

void RIROSimulation::Initialise(Rollback::ARollbackNetwork& network, int maxPlayerSlots)
{
    if (maxPlayerSlots != m_match.MaxPlayerSlots())
        throw std::invalid_argument("The room and the match have different numbers of players");
    network.SetHandshakeHandler(m_handshake);
    m_session.emplace(*this, network, m_config);
    m_framePacer.emplace(*m_session, Match::FrameLength / m_config.m_substeps.Count());
    m_match.m_eventHandler = &m_session->EventHandler();
    Log::Info(
        SIMULATION, "Initializing Simulation: Max Slots: {0} PhysicsTimestep: {1}", m_config.m_maxPlayerSlots,
        m_framePacer->SubStepFrameNumberToTimeInSeconds(SubFrame(1)));
}

void RIROSimulation::Update()
{
    if (!m_framePacer)
        return;
    const bool hasAdvanced = m_framePacer->Update() != AdvanceFrameResult::NoOp;
    if (m_replay)
        m_framePacer->ShowTime(*m_replay);
    if (hasAdvanced || m_replay)
        TellHandlers();
}

template<class... Arguments>
void RIROSimulation::Tell(void (IRollbackTickHandler::*news)(Arguments...), Arguments... arguments)
{
    for (const auto& handler : m_handlers)
        if (Hears(*handler))
            (*handler.*news)(arguments...);
}

void RIROSimulation::TellHandlers()
{
    if (std::exchange(m_playersHaveChanged, false))
        Tell(&IRollbackTickHandler::OnPlayersChanged);
    if (m_cachedTotalLevels != State().m_totalCompletedLevels)
    {
        Log::Info(
            SIMULATION, "Cached levels changed from {0} and {1}", m_cachedTotalLevels, State().m_totalCompletedLevels);
        const bool courseChanged = m_cachedEnvironment != State().m_currentEnvironmentName;
        m_cachedTotalLevels = State().m_totalCompletedLevels;
        m_cachedEnvironment = State().m_currentEnvironmentName;
        Tell(&IRollbackTickHandler::OnLevelChanged, courseChanged);
    }
    for (const auto& handler : m_handlers)
        if (Hears(*handler) && (!m_isAbandoned || !handler->ChangesProfile()))
            handler->Tick();
}

void RIROSimulation::StartWatching(const Rollback::RollbackTime& replay, LocalPlayer viewer)
{
    m_replay = &replay;
    m_viewer = std::move(viewer);
    m_match.m_localPlayer = &m_viewer;
    m_cachedTotalLevels = -1; // Its level has to be shown first.
    Tell(&IRollbackTickHandler::OnSynchronised);
}

void RIROSimulation::StopWatching()
{
    m_replay = nullptr;
    m_match.m_localPlayer = &m_localGame.GetLocalPlayer();
}

void RIROSimulation::OnLeaving()
{
    for (const auto& handler : m_handlers)
        handler->OnLeaving();
}

void RIROSimulation::OnExitGame()
{
    OnLeaving();
    m_session->ClearSession();
    m_armedBoost = BoostType::None;
    m_boostsUsed = {};
    for (const auto& handler : m_handlers)
        handler->OnGameClosed();
}

bool RIROSimulation::IsPhaseCertain() const
{
    const RollbackFrame* oldest = m_session->OldestFrame(); // Null once the connection is lost, and news with it.
    return !oldest || m_match.Time().ToFrames(State().m_currentPhaseStartFrame) < oldest->m_frameNumber;
}

void RIROSimulation::QueueAction(PlayerInput action)
{
    action.m_subFrame = m_match.CurrentSubFrame();
    Queue(
        m_queuedActions, std::move(action), &PlayerInput::m_type,
        "Attempted to queue duplicated action: '{0}', Overriding original action.");
}

void RIROSimulation::QueueHostEvent(HostEventInput event)
{
    if (m_session->Network().IsMasterClient())
        Queue(
            m_queuedHostEvents, std::move(event), &HostEventInput::m_type,
            "Attempted to queue duplicated host event: '{0}', Overriding original event.");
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
    m_controller.StartMatch(GameMode(gameMode), m_localGame.GetMatchOptions(), m_localGame.GetPlayerData().m_level);
}

void RIROSimulation::OnSynchronised()
{
    m_queuedActions.clear(); // Of a match before this one.
    m_queuedHostEvents.clear();
    m_cachedTotalLevels = State().m_totalCompletedLevels;
    m_cachedEnvironment = State().m_currentEnvironmentName;
    Tell(&IRollbackTickHandler::OnSynchronised);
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

void RIROSimulation::CheckGameState(const Rollback::RollbackDataBuffer& gameState, Frame frame)
{
    LoadGameState(gameState);
    if (State().m_mode != GameMode(m_session->Network().GameMode()) ||
        !IsPossible(m_match, m_config.m_substeps.ToSubFrames(frame)))
        throw std::out_of_range("No match can be like that");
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
        action.m_boosts = queued.m_boosts;
        m_queuedActions.erase(m_queuedActions.begin());
        CountBoosts(action);
    }
    else if (!m_match.IsLocal(ball))
        return input.SetNoInput();
    else if (ball.m_entry != InputType::Idle)
        action = PlayerInput::Of(ball.m_entry, ball.m_entrySubFrame, body);
    else if (ball.m_shouldSendPhysicsCorrection)
        action = PlayerInput::Of(InputType::Correction, SubFrame::None, body);
    else
        return input.SetNoInput();

    if (action.m_type == InputType::Goal)
        Log::Info(LogID::GAME, "Goal at frame {0} {1}", action.m_subFrame, m_match.CurrentSubFrame());
    if (action.TellsPlace())
        ball.m_shouldSendPhysicsCorrection = false;
    input.m_data.Fill([&action](ByteWriter& writer) { action.SaveInputState(writer); });
}

void RIROSimulation::CountBoosts(const PlayerInput& action)
{
    if (action.m_type == InputType::BoostChanged)
        m_armedBoost = action.m_boostType;
    else if (action.m_type == InputType::Hit && m_armedBoost != BoostType::None)
        ++m_boostsUsed[std::exchange(m_armedBoost, BoostType::None)];
}

void RIROSimulation::PredictInputState(const Rollback::RollbackInput&, Rollback::RollbackInput& current)
{
    current.SetNoInput();
}

void RIROSimulation::LoadInputStates(std::span<const Rollback::RollbackInput> inputs)
{
    if (inputs.size() != std::size_t(m_match.MaxPlayerSlots()))
        throw std::invalid_argument("A match that was recorded for another number of players");
    for (std::size_t slot = 0; slot < inputs.size(); ++slot)
        m_match.State().m_players.Humans()[slot].m_playerInput = PlayerInput::Decode(inputs[slot].m_data.Bytes());
}

void RIROSimulation::AdvanceFrame(const RollbackFrame& frame, SubFrame substepFrameNumber)
{
    // What this peer plays, others take from it when they join: a possible match stays one.
    [[maybe_unused]] bool wasPossible = false;
    assert((wasPossible = IsPossible(m_match, substepFrameNumber), true)); // Not even looked at without assertions.

    m_match.BeginSubFrame(substepFrameNumber);
    if (m_config.m_substeps.BeginsFrame(substepFrameNumber))
    {
        HandlePlayerEvents(frame);
        m_controller.ApplyInputs(frame.m_frameNumber, m_bots);
    }
    m_controller.AdvanceFrame(substepFrameNumber);
    m_match.Step();
    assert(!wasPossible || IsPossible(m_match, substepFrameNumber, std::numeric_limits<float>::infinity()));
}

void RIROSimulation::HandlePlayerEvents(const RollbackFrame& frame)
{
    assert(frame.m_playerSlots.Capacity() == m_match.MaxPlayerSlots());
    for (int slot = 0; slot < m_match.MaxPlayerSlots(); ++slot)
        switch (frame.GetPlayerSlotState(slot))
        {
        case SlotState::JustLeft:
            m_playersHaveChanged = true;
            m_controller.PlayerLeft(slot);
            break;
        case SlotState::JustJoined:
        case SlotState::JustRejoined:
        {
            m_playersHaveChanged = true;
            const auto event = std::ranges::find(
                frame.m_playerEvents, frame.m_playerSlots[slot],
                [](const auto& change) -> const std::string& { return change.m_player.m_playerId; });
            const bool isNew = frame.GetPlayerSlotState(slot) == SlotState::JustJoined;
            Log::Info(SIMULATION, "Player {0} {1}", frame.m_playerSlots[slot], isNew ? "JustJoined" : "JustRejoined");
            m_controller.PlayerJoined(slot, event == frame.m_playerEvents.end() ? nullptr : &event->m_player, isNew);
            break;
        }
        default:
            break;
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
    if (event.m_type == EventType::ChangeCourseOverrides) // By developers, who see errors without the whole log.
        Log::Error(SIMULATION, "Sending Course Overrides");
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
    if (!m_hostEvent.IsFairIn(State()))
        return Log::Warning(SIMULATION, "Ignoring host event {0}", m_hostEvent.m_type);
    Log::Info(SIMULATION, "Applying host event {0}", m_hostEvent.m_type);
    if (m_hostEvent.m_type == EventType::ChangePlayerSlot)
        ChangePlayerSlot(history, frame);
    m_hostEvent.ApplyTo(m_match, m_config.m_substeps.ToSubFrames(frame.m_frameNumber));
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

} // namespace Game
