#include "packages/rollback/RollbackHost.h"

#include "packages/core/logging/Log.h"
#include "packages/rollback/ARollbackNetwork.h"
#include "packages/rollback/IRollbackSimulator.h"
#include "packages/rollback/LogID.h"
#include "packages/rollback/RollbackTimeline.h"

namespace Rollback
{

using Core::Log;
using Rollback::LogID::ROLLBACK;

namespace
{

auto IsAbout(std::string_view playerId)
{
    return [playerId](const PlayerChange& change) { return change.m_player.m_playerId == playerId; };
}

} // namespace

RollbackHost::RollbackHost(RollbackTimeline& timeline, ARollbackNetwork& network, IRollbackSimulator& simulator)
    : m_timeline(timeline),
      m_network(network),
      m_simulator(simulator)
{
}

void RollbackHost::AddPlayer(PlayerData player)
{
    const std::string& id = player.m_playerId;
    if (!m_network.IsPlayerLocal(id) && std::ranges::find(m_term.m_joiners, id) == m_term.m_joiners.end())
        m_term.m_joiners.push_back(id);
    if (!IsAdmitted(id))
        m_term.m_pendingPlayerEvents.push_back({PlayerEvent::Add, std::move(player)});
}

void RollbackHost::OnPlayerLeft(const std::string& playerId)
{
    m_leavers.push_back(playerId);
    if (m_network.IsMasterClient())
        RemovePlayer(playerId);
}

void RollbackHost::OnPlayerEvent(const PlayerChange& change)
{
    if (change.m_event == PlayerEvent::Add)
        std::erase(m_leavers, change.m_player.m_playerId);
}

void RollbackHost::OnRoomLeft()
{
    m_term = {};
    m_leavers = {};
}

void RollbackHost::OnDecisionHeard()
{
    if (!m_term.m_unheard.empty())
        m_term.m_unheard.pop_front();
}

bool RollbackHost::HasSay(const std::string& playerId) const
{
    const auto isAboutPlayer = [&](const auto& changes) { return std::ranges::any_of(changes, IsAbout(playerId)); };
    return std::ranges::find(m_leavers, playerId) == m_leavers.end() &&
           std::ranges::none_of(m_term.m_unheard, isAboutPlayer);
}

void RollbackHost::RemovePlayer(const std::string& playerId)
{
    std::erase(m_term.m_joiners, playerId);
    if (!IsAdmitted(playerId))
        return;
    const std::size_t undecided = std::erase_if(
        m_term.m_pendingPlayerEvents,
        [&](const PlayerChange& change) { return change.m_event == PlayerEvent::Add && IsAbout(playerId)(change); });
    if (undecided == 0)
        m_term.m_pendingPlayerEvents.push_back({PlayerEvent::Remove, {playerId, {}}});
}

bool RollbackHost::IsAdmitted(std::string_view playerId) const
{
    const auto pending =
        std::find_if(m_term.m_pendingPlayerEvents.rbegin(), m_term.m_pendingPlayerEvents.rend(), IsAbout(playerId));
    if (pending != m_term.m_pendingPlayerEvents.rend())
        return pending->m_event == PlayerEvent::Add;
    if (const auto* waiting = m_timeline.FindWaitingPlayerEvent(playerId))
        return waiting->m_value.m_event == PlayerEvent::Add;
    const RollbackFrame* newest = m_timeline.m_frameHistory.GetLastFrame();
    return newest && newest->m_playerSlots.IndexOf(playerId) >= 0;
}

void RollbackHost::SendStateToJoiners(const std::function<void(Rollback::ByteWriter&)>& writeState)
{
    // Joiners expect the host's inputs from their first frame on, so the host has to be in the session itself.
    const RollbackHistory& history = m_timeline.m_frameHistory;
    if (m_term.m_joiners.empty() || !m_timeline.m_playerEventQueue.IsEmpty() ||
        history.GetLastFrame()->m_playerSlots.IndexOf(m_network.LocalPlayer()) < 0)
        return;

    std::erase_if(
        m_term.m_joiners,
        [&](const std::string& joiner)
        {
            // In a state from before their leave, players who return would find themselves joined already.
            const auto change = std::ranges::find_if(m_term.m_pendingPlayerEvents, IsAbout(joiner));
            if (change != m_term.m_pendingPlayerEvents.end() && change->m_event == PlayerEvent::Remove)
                return false;
            m_network.Send(
                MessageType::SyncFullGameState, joiner,
                [&](Rollback::ByteWriter& writer)
                {
                    writeState(writer);
                    Log::Info(ROLLBACK, "Full Sync Data Size: {0}", writer.Position());
                });
            return true;
        });
}

void RollbackHost::DecideNewFrame(RollbackFrame& frame)
{
    // An earlier host may have decided for this frame already.
    if (frame.m_frameNumber <= m_timeline.m_playerEventQueue.LastFrameNumber() ||
        frame.m_frameNumber <= m_timeline.m_hostEventQueue.LastFrameNumber())
        return;

    // Joiners have to be sent the state first.
    const auto mustWait = [this](const PlayerChange& change)
    {
        return change.m_event == PlayerEvent::Add &&
               std::ranges::find(m_term.m_joiners, change.m_player.m_playerId) != m_term.m_joiners.end();
    };
    while (!m_term.m_pendingPlayerEvents.empty() && !mustWait(m_term.m_pendingPlayerEvents.front()))
    {
        OnPlayerEvent(m_term.m_pendingPlayerEvents.front());
        frame.m_playerEvents.push_back(std::move(m_term.m_pendingPlayerEvents.front()));
        m_term.m_pendingPlayerEvents.erase(m_term.m_pendingPlayerEvents.begin());
    }
    if (!frame.m_playerEvents.empty())
        Broadcast(frame.m_frameNumber, frame.m_playerEvents);

    m_simulator.SaveHostEvent(frame.m_hostEvent);
    if (frame.m_hostEvent.IsEmpty())
        return;
    m_term.m_lastDecidedFrame = frame.m_frameNumber;
    m_network.Send(
        MessageType::HostEvent, {},
        [&](Rollback::ByteWriter& writer)
        {
            writer.Write(frame.m_frameNumber);
            frame.m_hostEvent.Serialise(writer);
        });
    Log::Info(ROLLBACK, "Sending host event!");
}

void RollbackHost::DecideStalledLeaves()
{
    // No peer can have confirmed the newest frame, since all lack the same inputs.
    const RollbackHistory& history = m_timeline.m_frameHistory;
    const RollbackFrame& newest = *history.GetLastFrame();
    const auto stalls = [&](const PlayerChange& change)
    {
        const int slot = newest.m_playerSlots.IndexOf(change.m_player.m_playerId);
        return change.m_event == PlayerEvent::Remove && slot >= 0 &&
               std::all_of(
                   history.begin(), history.end(),
                   [slot](const RollbackFrame& frame)
                   { return frame.m_playerInputData[std::size_t(slot)].m_predicted; });
    };
    std::vector<PlayerChange> leaves;
    std::ranges::copy_if(m_term.m_pendingPlayerEvents, std::back_inserter(leaves), stalls);
    if (leaves.empty())
        return;
    Log::Info(ROLLBACK, "AddPendingLeavingPlayerEventsToFrame");
    std::erase_if(m_term.m_pendingPlayerEvents, stalls);
    Broadcast(newest.m_frameNumber, leaves);
    for (PlayerChange& leave : leaves)
        m_timeline.m_playerEventQueue.Push(newest.m_frameNumber, std::move(leave));
}

void RollbackHost::RecoverMissingPlayerEvents()
{
    for (const std::string& leaver : m_leavers)
        RemovePlayer(leaver);
    const std::span<const std::string> room = m_network.GetAllPlayers();
    for (const auto& slot : m_timeline.m_frameHistory.GetLastFrame()->m_playerSlots.Slots())
        if (!slot.m_player.empty() && std::ranges::find(room, slot.m_player) == room.end())
            RemovePlayer(slot.m_player);
    m_network.HandshakeOthers();
}

void RollbackHost::RemoveFormerPlayers()
{
    for (const auto& slot : m_timeline.m_frameHistory.GetLastFrame()->m_playerSlots.Slots())
        if (!slot.m_previousPlayer.empty() && !m_network.IsPlayerLocal(slot.m_previousPlayer))
            m_term.m_pendingPlayerEvents.push_back({PlayerEvent::Remove, {slot.m_previousPlayer, {}}});
}

bool RollbackHost::DecisionsCounted() const
{
    if (m_term.m_lastDecidedFrame.IsNone())
        return true;

    // An honest player's input shows that they had this peer's inputs up to one prediction window before it. Some may
    // not be honest, so all of them have to show it.
    const RollbackHistory& history = m_timeline.m_frameHistory;
    const RollbackPlayerSlots& slots = history.GetLastFrame()->m_playerSlots;
    int witnesses = 0;
    for (const std::string& player : m_network.GetAllPlayers())
        if (const int slot = slots.IndexOf(player); slot >= 0 && !m_network.IsPlayerLocal(player))
        {
            ++witnesses;
            if (m_term.m_lastDecidedFrame >=
                m_timeline.m_playerInputQueues.LastFrameNumber(slot) - Frame(history.Capacity()))
                return false;
        }
    return witnesses > 0;
}

void RollbackHost::Broadcast(Frame frameNumber, const std::vector<PlayerChange>& changes)
{
    m_term.m_lastDecidedFrame = frameNumber;
    m_term.m_unheard.push_back(changes);
    m_network.Send(
        MessageType::PlayerEvent, {},
        [&](Rollback::ByteWriter& writer)
        {
            writer.Write(std::uint8_t(changes.size()));
            for (const PlayerChange& change : changes)
            {
                writer.Write(frameNumber);
                change.Serialise(writer);
            }
        });
}

} // namespace Rollback
