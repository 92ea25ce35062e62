#include "packages/rollback/replay/ReplaySession.h"

#include "engine/diagnostics/Console.h"
#include "engine/text/Format.h"
#include "packages/rollback/IRollbackSimulator.h"

#include <stdexcept>

namespace Rollback
{

namespace
{

RollbackConfig ToRollbackConfig(const ReplayConfig& config)
{
    RollbackConfig frame;
    frame.m_maxPlayerSlots = config.m_maxPlayerSlots;
    frame.m_maxGameStateBufferCapacity = config.m_maxGameStateBufferCapacity;
    frame.m_maxInputStateBufferCapacity = config.m_maxInputStateBufferCapacity;
    return frame;
}

} // namespace

ReplaySession::ReplaySession(
    IBasicSimulator& simulator, SimulationEventHandler& events, IReplayStreamReader& replayStream, Substeps substeps)
    : m_simulator(simulator),
      m_eventHandler(events),
      m_replayStream(replayStream),
      m_substeps(substeps),
      m_rollbackFrame(ToRollbackConfig(replayStream.Config()))
{
}

bool ReplaySession::HaveSubstepFrame(SubFrame substepFrameNumber) const
{
    return substepFrameNumber >= m_substeps.ToSubFrames(m_replayStream.FirstFrameNumber()) &&
           substepFrameNumber <= m_substeps.ToSubFrames(m_replayStream.LastFrameNumber());
}

bool ReplaySession::SeekToSubstepFrame(SubFrame substepFrameNumber)
{
    const std::vector<ReplayLookup> lookupTable = m_replayStream.GetLookupTable();
    const auto after = std::ranges::upper_bound(
        lookupTable, m_substeps.ToFrames(substepFrameNumber), {}, &ReplayLookup::m_frameNumber);
    if (after == lookupTable.begin())
        return false;
    try
    {
        return TrySeek(*std::prev(after), substepFrameNumber);
    }
    catch (const std::exception& error)
    {
        Engine::Console::Current().Error(error.what());
        m_state = State::Invalid;
        return false;
    }
}

// Loads a full state, and simulates from there to a sub-step without effects and sounds.
bool ReplaySession::TrySeek(const ReplayLookup& fullState, SubFrame substepFrameNumber)
{
    m_replayStream.Seek(fullState.m_offset);
    m_rollbackFrame.m_frameNumber = m_replayStream.Read<Frame>();
    if (m_rollbackFrame.m_frameNumber != fullState.m_frameNumber ||
        m_replayStream.Read<ChunkToken>() != ChunkToken::FullState)
        throw std::runtime_error("Unexpected token type! Expected ChunkToken.FullState! Data is corrupted!");
    ReadFullFrameState(m_replayStream, m_rollbackFrame);
    m_simulator.LoadGameState(m_rollbackFrame.m_gameStateData);
    m_simulator.LoadInputStates(m_rollbackFrame.m_playerInputData);
    ReadNextFrameNumber();

    m_currentSubstepFrame = m_substeps.ToSubFrames(m_rollbackFrame.m_frameNumber);
    Simulate();
    while (m_currentSubstepFrame < substepFrameNumber && m_state == State::HasMoreFrames && TryAdvance())
        continue;
    m_eventHandler.Reset(true);
    return m_currentSubstepFrame == substepFrameNumber;
}

bool ReplaySession::AdvanceFrame()
{
    try
    {
        if (!TryAdvance())
            return false;
    }
    catch (const std::exception& error)
    {
        Engine::Console::Current().Error(error.what());
        m_state = State::Invalid;
        return false;
    }
    m_eventHandler.ProcessAndDispatchEvents(m_currentSubstepFrame, std::nullopt);
    return true;
}

bool ReplaySession::TryAdvance()
{
    if (m_state != State::HasMoreFrames)
    {
        Engine::Console::Current().Error("Please call Seek() first before advancing a frame!");
        return false;
    }
    if (m_replayStream.ReadPosition() != m_expectedReadPosition)
        throw std::runtime_error("Unable to advance frame! Replay stream has lost the frame data to advance to!");
    if (m_substeps.BeginsFrame(++m_currentSubstepFrame))
        StartFrame();
    Simulate();
    return true;
}

void ReplaySession::StartFrame()
{
    ++m_rollbackFrame.m_frameNumber;
    m_rollbackFrame.ClearEvents();
    if (m_nextRecordedFrameNumber.IsNone()) // A session that is still being recorded goes on.
        ReadNextFrameNumber();
    if (m_rollbackFrame.m_frameNumber != m_nextRecordedFrameNumber)
        return;
    ReadChunks();
    m_simulator.LoadInputStates(m_rollbackFrame.m_playerInputData);
    ReadNextFrameNumber();
}

void ReplaySession::ReadChunks()
{
    for (;;)
        switch (const auto token = m_replayStream.Read<ChunkToken>())
        {
        case ChunkToken::FullState:
            ReadFullFrameState(m_replayStream, m_rollbackFrame);
            m_simulator.LoadGameState(m_rollbackFrame.m_gameStateData);
            return;
        case ChunkToken::PlayerEvents:
            ReadPlayerEvents(m_replayStream, m_rollbackFrame);
            ApplyPlayerEvents();
            break;
        case ChunkToken::InputEvents:
            ReadInputEvents(m_replayStream, m_rollbackFrame);
            break;
        case ChunkToken::End:
            return;
        default:
            throw std::runtime_error(Engine::Format("Unexpected token {0}!", int(token)));
        }
}

void ReplaySession::ApplyPlayerEvents()
{
    for (const PlayerChange& change : m_rollbackFrame.m_playerEvents)
        if (change.m_event == PlayerEvent::Add)
            m_rollbackFrame.m_playerSlots.AddPlayer(change.m_player.m_playerId);
        else
            m_rollbackFrame.m_playerSlots.RemovePlayer(change.m_player.m_playerId, m_rollbackFrame.m_frameNumber);
}

void ReplaySession::ReadNextFrameNumber()
{
    m_nextRecordedFrameNumber = m_replayStream.HasMoreToRead() ? m_replayStream.Read<Frame>() : Frame::None;
    m_expectedReadPosition = m_replayStream.ReadPosition();
}

void ReplaySession::Simulate()
{
    m_state = m_rollbackFrame.m_frameNumber < m_replayStream.LastFrameNumber() ? State::HasMoreFrames : State::Finished;
    m_eventHandler.SetCurrentSubstepFrameNumber(m_currentSubstepFrame);
    m_simulator.AdvanceFrame(m_rollbackFrame, m_currentSubstepFrame);
}

} // namespace Rollback
