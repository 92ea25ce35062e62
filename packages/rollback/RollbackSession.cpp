#include "packages/rollback/RollbackSession.h"

#include "engine/diagnostics/Console.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/ARollbackNetwork.h"
#include "packages/rollback/IFrameRecorder.h"
#include "packages/rollback/IRollbackSimulator.h"
#include "packages/rollback/LogID.h"

#include <cassert>

namespace Rollback
{

using Core::Log;
using Rollback::LogID::ROLLBACK;

RollbackSession::RollbackSession(IRollbackSimulator& simulator, ARollbackNetwork& network, const RollbackConfig& config)
    : m_simulator(simulator),
      m_network(network),
      m_config(config),
      m_timeline(config),
      m_host(m_timeline, network, simulator)
{
    if (config.m_maxPredictionFrames < 2 || config.m_maxPlayerSlots < 1 || config.m_maxPlayerSlots > 31 ||
        config.m_substeps.Count() < 1)
        throw std::invalid_argument("Not a rollback configuration");
    network.Setup(*this);
}

AdvanceFrameResult RollbackSession::Tick(bool advanceFrame)
{
    if (!m_state.m_isSynced)
        return AdvanceFrameResult::NoOp;

    const std::optional<SubFrame> firstResimulatedSubstep = HandleRollback();
    const SubFrame oldestSubstep = m_config.m_substeps.ToSubFrames(OldestFrame()->m_frameNumber);
    if (m_network.IsMasterClient())
        m_host.SendStateToJoiners([this](Rollback::ByteWriter& writer) { WriteSessionSyncData(writer); });
    const bool advanced = advanceFrame && TryAdvance();
    if (!advanced && !firstResimulatedSubstep)
        return AdvanceFrameResult::NoOp;

    m_eventHandler.ProcessAndDispatchEvents(oldestSubstep, firstResimulatedSubstep);
    return advanced ? AdvanceFrameResult::Advanced : AdvanceFrameResult::Rollbacked;
}

// Returns the first sub-step that was simulated again.
std::optional<SubFrame> RollbackSession::HandleRollback()
{
    RollbackHistory& history = History();
    const int forced = std::exchange(m_state.m_forceRollback, false) ? history.Start() : history.End();
    const int first = std::min({forced, TakeEvents(), TakeInputs()});
    std::optional<SubFrame> firstSubstep;
    if (first < history.End())
    {
        firstSubstep = m_config.m_substeps.ToSubFrames(history[first].m_frameNumber);
        Resimulate(first, false);
    }
    ConfirmLocalInput();
    ConfirmSkippedInputs();
    PruneConfirmedFrames();
    assert(history.IsGapless());
    assert(m_timeline.IsUpToDate());
    assert(NewestFrame()->m_playerSlots.AreOfDifferentPlayers());
    return firstSubstep;
}

// Moves received events into the stored frames. Returns the index of the first frame that changed, or else End.
int RollbackSession::TakeEvents()
{
    RollbackHistory& history = History();
    int first = history.End();
    const auto take = [&](auto& queue, const auto& put)
    {
        for (; !queue.IsEmpty() && queue.Front().m_frameNumber <= CurrentFrameNumber(); queue.PopFront())
        {
            const int index = history.IndexOf(queue.Front().m_frameNumber);
            put(history[index], queue.Front().m_value);
            first = std::min(first, index);
        }
    };
    take(
        m_timeline.m_playerEventQueue,
        [](RollbackFrame& frame, PlayerChange& change) { frame.m_playerEvents.push_back(std::move(change)); });
    take(
        m_timeline.m_hostEventQueue,
        [](RollbackFrame& frame, RollbackDataBuffer& event) { frame.m_hostEvent = std::move(event); });
    return first;
}

// Moves received inputs into the stored frames. A frame only changes where the prediction was wrong.
int RollbackSession::TakeInputs()
{
    RollbackHistory& history = History();
    RollbackInputQueue& queues = m_timeline.m_playerInputQueues;
    int first = history.End();
    for (int slot = 0; slot < m_config.m_maxPlayerSlots; ++slot)
        while (!queues.IsEmpty(slot) && queues.FrontFrameNumber(slot) <= CurrentFrameNumber())
        {
            const int index = history.IndexOf(queues.FrontFrameNumber(slot));
            RollbackInput& input = history[index].m_playerInputData[std::size_t(slot)];
            input.m_predicted = false;
            if (queues.TakeFront(slot, input.m_data))
                first = std::min(first, index);
        }
    return first;
}

void RollbackSession::Resimulate(int firstIndex, bool rebuildSlots)
{
    RollbackHistory& history = History();
    m_state.m_isInRollback = true;
    const Frame firstFrame = history[firstIndex].m_frameNumber;
    Log::Verbose(
        ROLLBACK, "Rollback starting at frame {0} {1}", firstFrame, m_config.m_substeps.ToSubFrames(firstFrame));
    m_simulator.LoadGameState(history[firstIndex].m_gameStateData);
    for (int i = firstIndex; i < history.End(); ++i)
    {
        RollbackFrame& frame = history[i];
        if (i > firstIndex)
            m_simulator.SaveGameState(frame.m_gameStateData);
        rebuildSlots |= frame.m_processedPlayerEvents < frame.m_playerEvents.size();
        if (rebuildSlots)
        {
            ApplyPlayerEvents(i);
            TakeInputs(); // A join releases inputs that came early.
        }
        for (int slot = 0; i > history.Start() && slot < m_config.m_maxPlayerSlots; ++slot)
            if (frame.m_playerInputData[std::size_t(slot)].m_predicted)
                PredictInput(frame, history[i - 1], slot);
        SimulateFrame(frame);
    }
    const Frame lastFrame = CurrentFrameNumber();
    Log::Verbose(ROLLBACK, "Rollback done at frame {0} {1}", lastFrame, m_config.m_substeps.ToSubFrames(lastFrame));
    m_state.m_isInRollback = false;
}

// The local player joined after this frame was simulated. The others still need an input from them to confirm it.
void RollbackSession::ConfirmLocalInput()
{
    RollbackFrame& newest = *History().GetLastFrame();
    const int slot = newest.m_playerSlots.IndexOf(m_network.LocalPlayer());
    if (slot < 0 || !newest.m_playerInputData[std::size_t(slot)].m_predicted)
        return;
    newest.m_playerInputData[std::size_t(slot)].m_predicted = false;
    SendInput(newest, slot);
}

// Inputs arrive in order: none can come any more for frames before a player's next one.
void RollbackSession::ConfirmSkippedInputs()
{
    for (int slot = 0; slot < m_config.m_maxPlayerSlots; ++slot)
        if (!m_timeline.m_playerInputQueues.IsEmpty(slot))
            History().GetLastFrame()->m_playerInputData[std::size_t(slot)].m_predicted = false;
}

void RollbackSession::PruneConfirmedFrames()
{
    const int start = History().PruneConfirmedFrames();
    for (int i = start; i < History().Start(); ++i)
        if (const auto told =
                m_state.m_comparison.TakeFinalFrame(History()[i], History().Capacity(), m_network.IsMasterClient()))
            m_network.Send(
                MessageType::StateHash, {},
                [&](Rollback::ByteWriter& writer)
                {
                    writer.Write(told->m_frame);
                    writer.Write(told->m_hash);
                });
    if (start < History().Start())
        TellRecorders([&](IFrameRecorder& recorder) { recorder.RecordFrames(History(), start, History().Start()); });
}

bool RollbackSession::TryAdvance()
{
    const SubFrame substep = CurrentSubstepFrameNumber() + SubFrame(1);
    if (m_config.m_substeps.BeginsFrame(substep))
        return TryStartFrame(substep);
    History().m_currentSubstepFrame = substep;
    SimulateSubstep(*NewestFrame(), substep);
    return true;
}

bool RollbackSession::TryStartFrame(SubFrame substep)
{
    RollbackHistory& history = History();
    RollbackFrame* frame = history.TryAddNewFrame();
    if (!frame)
    {
        if (m_network.IsMasterClient())
            m_host.DecideStalledLeaves();
        return false;
    }

    const RollbackFrame& previous = history[history.End() - 2];
    history.m_currentSubstepFrame = substep;
    frame->m_frameNumber = previous.m_frameNumber + Frame(1);
    frame->ClearEvents();
    m_simulator.SaveGameState(frame->m_gameStateData);

    TakeEvents();
    if (m_network.IsMasterClient())
        m_host.DecideNewFrame(*frame);
    ApplyPlayerEvents(history.End() - 1);
    FillInputs(*frame, previous);
    SimulateFrame(*frame);
    BlameForInputsAhead();
    return true;
}

void RollbackSession::BlameForInputsAhead() const
{
    for (int slot = 0; slot < m_config.m_maxPlayerSlots; ++slot)
        if (const std::string& player = NewestFrame()->m_playerSlots[slot];
            !player.empty() && m_timeline.m_playerInputQueues.LastFrameNumber(slot) > m_timeline.LastPossibleFrame())
            m_network.Blame(player, "inputs far ahead");
}

void RollbackSession::FillInputs(RollbackFrame& frame, const RollbackFrame& previous)
{
    RollbackInputQueue& queues = m_timeline.m_playerInputQueues;
    for (int slot = 0; slot < m_config.m_maxPlayerSlots; ++slot)
    {
        RollbackInput& input = frame.m_playerInputData[std::size_t(slot)];
        const std::string& player = frame.m_playerSlots[slot];
        const bool isQueued = !queues.IsEmpty(slot);
        input.SetNoInput();
        input.m_predicted = false;
        if (player.empty())
            continue;
        if (isQueued && queues.FrontFrameNumber(slot) == frame.m_frameNumber)
            queues.TakeFront(slot, input.m_data);
        else if (!isQueued && m_network.IsPlayerLocal(player))
        {
            m_simulator.SaveLocalInputState(input, slot);
            SendInput(frame, slot);
        }
        else
        {
            PredictInput(frame, previous, slot);
            input.m_predicted = !isQueued; // Players send nothing for frames that they have skipped.
        }
    }
}

// Predicts from the input of the frame before, so that all peers get the same one where a player never sends any.
void RollbackSession::PredictInput(RollbackFrame& frame, const RollbackFrame& previous, int slot)
{
    RollbackInput& input = frame.m_playerInputData[std::size_t(slot)];
    input.SetNoInput();
    m_simulator.PredictInputState(previous.m_playerInputData[std::size_t(slot)], input);
}

void RollbackSession::SendInput(const RollbackFrame& frame, int slot)
{
    m_network.Send(
        MessageType::InputUpdate, {},
        [&](Rollback::ByteWriter& writer)
        {
            writer.Write(frame.m_frameNumber);
            writer.WriteBytes(frame.m_playerInputData[std::size_t(slot)].m_data.Bytes());
        });
}

// A frame's slots are those of the frame before it, changed by its own events.
void RollbackSession::ApplyPlayerEvents(int index)
{
    RollbackHistory& history = History();
    RollbackFrame& frame = history[index];
    std::size_t event = frame.m_processedPlayerEvents;
    if (index > history.Start())
    {
        frame.m_playerSlots = history[index - 1].m_playerSlots;
        event = 0;
    }
    for (; event < frame.m_playerEvents.size(); ++event)
    {
        const PlayerChange& change = frame.m_playerEvents[event];
        const std::string& player = change.m_player.m_playerId;
        const bool joins = change.m_event == PlayerEvent::Add;
        const int slot = joins ? frame.m_playerSlots.AddPlayer(player)
                               : frame.m_playerSlots.RemovePlayer(player, frame.m_frameNumber);
        if (event < frame.m_processedPlayerEvents)
            continue;
        Log::Info(
            ROLLBACK, "[{0}] [{1}] {2} - {3}", m_network.LocalPlayer(), frame.m_frameNumber, joins ? "Add" : "Remove",
            player);
        if (slot < 0)
            continue;

        // A player who left sends no more inputs, and one who joined will send all of them.
        for (int i = index; i < history.End(); ++i)
        {
            RollbackInput& input = history[i].m_playerInputData[std::size_t(slot)];
            input.SetNoInput();
            input.m_predicted = joins;
        }
        m_timeline.m_playerInputQueues.RestartSlot(slot, frame.m_frameNumber);
    }
    if (frame.m_processedPlayerEvents == frame.m_playerEvents.size())
        return;
    frame.m_processedPlayerEvents = frame.m_playerEvents.size();
    for (const EarlyInput& early : m_state.m_earlyInputs.Take(frame.m_frameNumber))
    {
        const int slot = frame.m_playerSlots.IndexOf(early.m_playerId);
        if (slot >= 0)
            m_timeline.m_playerInputQueues.AddPendingInput(slot, early.m_frameNumber, early.m_bytes);
    }
}

void RollbackSession::SimulateFrame(RollbackFrame& frame)
{
    m_simulator.LoadInputStates(frame.m_playerInputData);
    m_simulator.LoadHostEvent(frame.m_hostEvent);
    m_simulator.ApplyHostEvent(History(), frame);
    const SubFrame end = m_config.m_substeps.ToSubFrames(frame.m_frameNumber + Frame(1));
    for (SubFrame i = m_config.m_substeps.ToSubFrames(frame.m_frameNumber); i < end && i <= CurrentSubstepFrameNumber();
         ++i)
        SimulateSubstep(frame, i);
}

void RollbackSession::SimulateSubstep(const RollbackFrame& frame, SubFrame substep)
{
    m_eventHandler.SetCurrentSubstepFrameNumber(substep);
    m_simulator.AdvanceFrame(frame, substep);
}

void RollbackSession::AddPlayerInput(const std::string& fromPlayerId, Rollback::ByteReader& reader)
{
    const auto frameNumber = reader.Read<Frame>();
    const std::span<const std::uint8_t> bytes = reader.Remaining();
    if (bytes.size() > m_config.m_maxInputStateBufferCapacity)
        throw std::length_error("The input is too long");
    if (m_host.HasSay(fromPlayerId))
        AddPlayerInput(fromPlayerId, frameNumber, bytes);
}

void RollbackSession::AddPlayerInput(
    const std::string& fromPlayerId, Frame frameNumber, std::span<const std::uint8_t> bytes)
{
    const auto keep = [&](Frame joinFrameNumber) {
        m_state.m_earlyInputs.Keep({fromPlayerId, joinFrameNumber, frameNumber, {bytes.begin(), bytes.end()}});
    };
    if (!m_state.m_isSynced)
        return m_state.m_expectsState ? keep(EarlyInputs::NoJoin) : void();
    if (const auto* waiting = m_timeline.FindWaitingPlayerEvent(fromPlayerId))
    {
        if (waiting->m_value.m_event == PlayerEvent::Add)
            keep(waiting->m_frameNumber);
        return;
    }
    const int slot = NewestFrame()->m_playerSlots.IndexOf(fromPlayerId);
    if (slot >= 0)
        m_timeline.m_playerInputQueues.AddPendingInput(slot, frameNumber, bytes);
}

void RollbackSession::AddPlayerEvent(const std::string& fromPlayerId, Rollback::ByteReader& reader)
{
    std::vector<FrameQueue<PlayerChange>::Entry> events(reader.Read<std::uint8_t>());
    for (auto& event : events)
    {
        event.m_frameNumber = reader.Read<Frame>();
        event.m_value.Deserialise(reader);
        if (!m_network.IsSound(event.m_value.m_player))
            throw std::out_of_range("Nobody is like that");
    }

    FrameQueue<PlayerChange>& queue = m_timeline.m_playerEventQueue;
    for (auto& [frameNumber, change] : events)
    {
        const std::string& player = change.m_player.m_playerId;
        Log::Info(ROLLBACK, "[{0}] from: {1} - AddPlayerEvent! {2}", m_network.LocalPlayer(), fromPlayerId, player);
        if (m_state.m_isSynced && !IsPossibleDecision(fromPlayerId, frameNumber))
            continue;
        m_host.OnPlayerEvent(change);
        if (!m_state.m_isSynced)
            m_state.m_earlyInputs.Forget(player); // The state that follows has the earlier ones.
        else if (frameNumber < queue.LastFrameNumber() || frameNumber < OldestFrame()->m_frameNumber)
            continue;
        queue.Push(frameNumber, std::move(change)); // Outside a session, the queue tells who plays.
    }
}

void RollbackSession::AddHostEvent(const std::string& fromPlayerId, Rollback::ByteReader& reader)
{
    const auto frameNumber = reader.Read<Frame>();
    RollbackDataBuffer event(m_config.m_maxInputStateBufferCapacity);
    event.Deserialise(reader);
    Log::Info(ROLLBACK, "Received host event from {0}", fromPlayerId);

    FrameQueue<RollbackDataBuffer>& queue = m_timeline.m_hostEventQueue;
    const Frame oldest = OldestFrame()->m_frameNumber;
    if (frameNumber < oldest || frameNumber < queue.LastFrameNumber())
        return Log::Error(
            ROLLBACK, "Invalid host event! Frame number too old! Oldest possible: {0}. Got: {1}, Last: {2}", oldest,
            frameNumber, queue.LastFrameNumber());
    if (IsPossibleDecision(fromPlayerId, frameNumber))
        queue.Push(frameNumber, std::move(event));
}

void RollbackSession::AddStateHash(const std::string& fromPlayerId, bool isFromHost, Rollback::ByteReader& reader)
{
    const auto frameNumber = reader.Read<Frame>();
    const auto hash = reader.Read<std::uint64_t>();
    if (NewestFrame()->m_playerSlots.IndexOf(fromPlayerId) >= 0 && frameNumber <= m_timeline.LastPossibleFrame())
        m_state.m_comparison.Hear(fromPlayerId, isFromHost, {frameNumber, hash});
}

// Decisions come in order, so one for a frame far ahead would block all before it.
bool RollbackSession::IsPossibleDecision(const std::string& fromPlayerId, Frame frameNumber)
{
    const bool isPossible = frameNumber <= m_timeline.LastPossibleFrame();
    if (!isPossible)
        m_network.Blame(fromPlayerId, "a decision far ahead");
    return isPossible;
}

Engine::Task<> RollbackSession::StartSession()
{
    const bool restored = TryReadCachedSession() || CurrentSubstepFrameNumber() > SubFrame(0);
    if (restored)
    {
        Log::Info(ROLLBACK, "Restoring session");
        RetainPlayers();
    }
    else
    {
        Log::Info(ROLLBACK, "Starting session");
        ClearSession();
        m_simulator.InitialiseNewGameState(m_network.GameMode());
    }
    if (!co_await m_network.HandshakeHost())
        co_return;

    if (!restored)
    {
        RollbackFrame& frame = *History().TryAddNewFrame();
        frame.m_frameNumber = Frame(0);
        m_simulator.SaveGameState(frame.m_gameStateData);
    }
    m_state.m_isTakenUp = restored;
    BecomeSynced();
    if (restored)
        m_host.RemoveFormerPlayers();
    else
        SimulateFrame(*History().GetLastFrame());
    m_network.HandshakeOthers();
}

// Whoever stops at the same time can be ahead by one prediction window.
bool RollbackSession::HasMissed(Frame lastFrame) const
{
    return m_state.m_isTakenUp && lastFrame > CurrentFrameNumber() + Frame(History().Capacity());
}

// All players have to join again, the host included, and get their old slots back.
void RollbackSession::RetainPlayers()
{
    if (RollbackFrame* newest = History().GetLastFrame())
    {
        newest->ClearEvents();
        newest->m_playerSlots.Clear(true, newest->m_frameNumber);
        for (RollbackInput& input : newest->m_playerInputData)
            input.m_predicted = false;
    }
    m_timeline.m_playerEventQueue = {};
    m_timeline.m_hostEventQueue = {};
    m_timeline.m_playerInputQueues = RollbackInputQueue(m_config);
}

// Takes over the room's saved session if that is newer than this peer's: others may have played on while this peer was
// away.
bool RollbackSession::TryReadCachedSession()
{
    const auto cached = m_network.TryGetRoomCachedGameState();
    if (!cached)
        return false;
    Log::Info(ROLLBACK, "Recreate session {0}", cached->size());
    RollbackDataBuffer own(m_config.m_maxGameStateBufferCapacity);
    m_simulator.SaveGameState(own);
    try
    {
        Rollback::ByteReader reader(*cached);
        RollbackTimeline timeline = ReadTimeline(reader);
        if (timeline.m_frameHistory.GetLastFrame()->m_frameNumber > CurrentFrameNumber())
        {
            m_eventHandler.Reset(false);
            std::swap(m_timeline, timeline);
            Resimulate(History().Start(), true);
            if (!m_simulator.IsOverForLocalPlayer())
                return true;
            std::swap(m_timeline, timeline); // Whoever still looks at its end goes on doing so.
        }
    }
    catch (const std::exception& error)
    {
        Log::Error(ROLLBACK, "The room's cached state can't be used: {0}", error.what());
    }
    m_simulator.LoadGameState(own);
    return false;
}

void RollbackSession::JoinSession(const std::string& hostId, Rollback::ByteReader& reader)
{
    m_eventHandler.Reset(false);
    ReadSession(reader);
    const RollbackFrame& newest = *NewestFrame();
    const int hostSlot = newest.m_playerSlots.IndexOf(hostId);
    if (hostSlot < 0)
        throw std::runtime_error("The host is not in its own session");
    m_timeline.m_playerInputQueues.SetLastFrameNumber(hostSlot, newest.m_frameNumber);
    Log::Info(ROLLBACK, "PlayerSlot: {0}", newest.m_playerSlots);
    BecomeSynced();
    m_eventHandler.ProcessAndDispatchEvents(
        m_config.m_substeps.ToSubFrames(OldestFrame()->m_frameNumber), std::nullopt);

    for (const EarlyInput& early : m_state.m_earlyInputs.Take(EarlyInputs::NoJoin))
        AddPlayerInput(early.m_playerId, early.m_frameNumber, early.m_bytes);
}

// The timeline stays as it is unless the bytes are a sound one. The simulation then runs up to where its writer was.
void RollbackSession::ReadSession(Rollback::ByteReader& reader)
{
    m_timeline = ReadTimeline(reader);
    Resimulate(History().Start(), true);
}

RollbackTimeline RollbackSession::ReadTimeline(Rollback::ByteReader& reader) const
{
    RollbackTimeline timeline = RollbackTimeline::Deserialise(reader, m_config);
    const RollbackFrame& oldest = *timeline.m_frameHistory.GetFirstFrame();
    m_simulator.CheckGameState(oldest.m_gameStateData, oldest.m_frameNumber);
    return timeline;
}

// The check loads that state, and the match goes on from where it was.
bool RollbackSession::WouldTake(std::span<const std::uint8_t> session) const
{
    RollbackDataBuffer now(m_config.m_maxGameStateBufferCapacity);
    m_simulator.SaveGameState(now);
    bool isSound = true;
    try
    {
        Rollback::ByteReader reader(session);
        ReadTimeline(reader);
    }
    catch (const std::exception& error)
    {
        Log::Error(ROLLBACK, "Others would refuse this session: {0}", error.what());
        isSound = false;
    }
    m_simulator.LoadGameState(now);
    return isSound;
}

void RollbackSession::WriteSessionSyncData(Rollback::ByteWriter& writer) const
{
    Log::Info(
        ROLLBACK, "Writing frames: Base - {0}, Current - {1}", OldestFrame()->m_frameNumber, CurrentFrameNumber());
    [[maybe_unused]] const std::size_t start = writer.Position();
    m_timeline.Serialise(writer);
    assert(WouldTake(writer.Written().subspan(start)));
}

void RollbackSession::OnMasterClientSwitched()
{
    const bool isHost = m_network.IsMasterClient();
    if (!isHost && !m_host.DecisionsCounted())
    {
        EndSession();
        m_network.OnNetworkDesynced(NetworkDesyncReason::LostDecisions);
        return;
    }
    m_host.Reset();
    if (!m_host.IsAdmitted(m_network.LocalPlayer()))
        LeaveSession(); // The new host lets this peer in again.
    else if (isHost)
        m_host.RecoverMissingPlayerEvents();
}

void RollbackSession::EndSession()
{
    LeaveSession();
    m_host.OnRoomLeft();
    RetainPlayers();
}

void RollbackSession::LeaveSession()
{
    if (m_state.m_isSynced)
    {
        Log::Info(ROLLBACK, "EndSession");
        TellRecorders([this](IFrameRecorder& recorder) { FinishRecording(recorder); });
    }
    m_state = {};
    m_host.Reset();
}

void RollbackSession::ClearSession()
{
    Log::Info(ROLLBACK, "ClearSession");
    EndSession();
    m_eventHandler.Reset(false);
    m_timeline = RollbackTimeline(m_config);
}

void RollbackSession::BecomeSynced()
{
    m_state.m_isSynced = true;
    m_state.m_expectsState = false;
    m_simulator.OnSynchronised();
    TellRecorders([this](IFrameRecorder& recorder) { recorder.OnSessionStarted(OldestFrame()->m_frameNumber); });
}

void RollbackSession::StartRecordingSession(IFrameRecorder& recorder)
{
    if (m_state.m_isSynced)
        recorder.OnSessionStarted(OldestFrame()->m_frameNumber);
    m_replayRecorders.push_back(&recorder);
}

void RollbackSession::StopRecordingSession(IFrameRecorder& recorder)
{
    if (m_state.m_isSynced)
        TellRecorders(
            [&](IFrameRecorder& other)
            {
                if (&other == &recorder)
                    FinishRecording(recorder);
            });
    std::erase(m_replayRecorders, &recorder);
}

void RollbackSession::TellRecorders(const std::function<void(IFrameRecorder& recorder)>& tell)
{
    const auto fails = [&tell](IFrameRecorder* recorder)
    {
        try
        {
            tell(*recorder);
            return false;
        }
        catch (...) // The disk is full, perhaps.
        {
            Engine::Console::Current().Exception(std::current_exception());
            return true;
        }
    };
    std::erase_if(m_replayRecorders, fails);
}

void RollbackSession::FinishRecording(IFrameRecorder& recorder)
{
    recorder.RecordFrames(History(), History().Start(), History().End());
    recorder.OnSessionEnded();
}

} // namespace Rollback
