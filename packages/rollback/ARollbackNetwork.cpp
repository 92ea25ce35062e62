#include "packages/rollback/ARollbackNetwork.h"

#include "engine/diagnostics/Console.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/LogID.h"
#include "packages/rollback/RollbackFramePacer.h"
#include "packages/rollback/RollbackSession.h"

namespace Rollback
{

using Core::Log;
using Rollback::LogID::ROLLBACK;

void ARollbackNetwork::RoomJoinCompleted()
{
    const std::span<const std::string> players = GetAllPlayers();
    m_room.m_earlierPlayers.assign(players.begin(), players.end());
    std::erase(m_room.m_earlierPlayers, LocalPlayer());
    if (IsMasterClient())
        m_rollbackSession->StartSession().Forget();
}

void ARollbackNetwork::AddPlayer(std::string_view playerId)
{
    if (IsMasterClient() && m_rollbackSession->IsSynced() && !IsPlayerLocal(playerId))
        InitiateHandshake(playerId);
}

void ARollbackNetwork::RemovePlayer(const std::string& playerId)
{
    std::erase(m_room.m_earlierPlayers, playerId);
    m_room.m_joiners.erase(playerId);
    m_room.m_gate.Forget(playerId);
    m_rollbackSession->Host().OnPlayerLeft(playerId);
}

void ARollbackNetwork::OnMasterClientSwitched()
{
    m_room.m_handshakeCancellation.Cancel();
    if (m_framePacedSim)
        m_framePacedSim->OnMasterClientSwitched();
    if (m_rollbackSession->IsSynced())
        m_rollbackSession->OnMasterClientSwitched();
    m_room.m_isNewHost = IsMasterClient();
    m_room.m_isGreeted = false;
}

void ARollbackNetwork::Update(bool stalled, const RollbackFrame* oldestFrame)
{
    // By now it is known whether the old host has left.
    if (std::exchange(m_room.m_isNewHost, false) && !m_rollbackSession->IsSynced())
    {
        if (OthersMayPlay())
            OnNetworkDesynced(NetworkDesyncReason::BecameMasterClientBeforeSync);
        else
            m_rollbackSession->StartSession().Forget();
    }
    if (m_rollbackSession->DiffersFromMost())
    {
        Log::Error(ROLLBACK, "The match has gone another way here than with most others");
        m_rollbackSession->EndSession();
        OnNetworkDesynced(NetworkDesyncReason::StateHashMismatch);
        return;
    }
    for (const std::string& liar : std::set(m_room.m_gate.Liars()))
        OnPlayerCheated(liar);
    Tick(stalled, oldestFrame);
}

// Players who came after this peer can only have joined a session that it knows of.
bool ARollbackNetwork::OthersMayPlay() const
{
    const std::span<const std::string> players = GetAllPlayers();
    return !m_room.m_earlierPlayers.empty() ||
           (players.size() > 1 &&
            std::ranges::any_of(
                players, [this](const std::string& player) { return m_rollbackSession->Host().IsAdmitted(player); }));
}

void ARollbackNetwork::OnDisconnected()
{
    Log::Info(ROLLBACK, "Disconnected");
    m_room.m_handshakeCancellation.Cancel();
    m_room = {};
    m_rollbackSession->EndSession();
    if (m_framePacedSim)
        m_framePacedSim->Reset();
}

bool ARollbackNetwork::IsJoining() const
{
    return !IsMasterClient() && !m_rollbackSession->IsSynced();
}

bool ARollbackNetwork::IsInSession(const std::string& playerId) const
{
    return m_rollbackSession->Host().HasSay(playerId);
}

void ARollbackNetwork::ForgetSession()
{
    m_rollbackSession->ClearSession();
}

void ARollbackNetwork::OnMessageReceived(
    const std::string& from, bool isFromHost, bool isBroadcast, std::span<const std::uint8_t> message)
{
    Rollback::ByteReader reader(message);
    try
    {
        const auto type = reader.Read<MessageType>();
        if (Admits({from, isFromHost}, isBroadcast, type, message.size()))
            Receive(from, isFromHost, type, reader);
    }
    catch (const std::exception& error)
    {
        m_room.m_gate.Blame(from, error.what());
    }
}

bool ARollbackNetwork::Admits(const MessageGate::Sender& sender, bool isBroadcast, MessageType type, std::size_t size)
{
    return m_room.m_gate.Admits(sender, isBroadcast, type, size, std::chrono::milliseconds(ServerTime()));
}

void ARollbackNetwork::HandshakeOthers()
{
    for (const std::string& player : GetAllPlayers())
        if (!IsPlayerLocal(player))
            InitiateHandshake(player);
}

Engine::Task<bool> ARollbackNetwork::HandshakeHost()
{
    const Engine::CancellationToken token = RestartHandshake();
    Rollback::ByteWriter handshake(MaxHandshakeBufferSize);
    Rollback::ByteWriter response(MaxHandshakeBufferSize);
    m_handshakeHandler->PrepareHandshakeMessage(handshake);
    Rollback::ByteReader reader(handshake.Written());
    const bool agrees = co_await m_handshakeHandler->ProcessHandshakeMessage(reader, response, token);
    if (token.IsCancelled())
        co_return false;

    Rollback::ByteReader responseReader(response.Written());
    std::optional<PlayerData> player;
    if (agrees)
        player = m_handshakeHandler->ProcessHandshakeResponseMessage(responseReader);
    if (player)
        AddPlayerToRollback(std::move(*player), LocalPlayer());
    else
    {
        Log::Error(ROLLBACK, "The host refused its own handshake");
        OnNetworkDesynced(NetworkDesyncReason::FailedToInitialiseStateSync);
    }
    co_return player.has_value();
}

void ARollbackNetwork::Receive(const std::string& from, bool isFromHost, MessageType type, Rollback::ByteReader& reader)
{
    const bool isSynced = m_rollbackSession->IsSynced();
    switch (type)
    {
    case MessageType::Handshake:
        m_room.m_isGreeted = true;
        if (isSynced)
            break;
        if (const Frame last = m_rollbackSession->CurrentFrameNumber(); !last.IsNone())
            Send(MessageType::LastFrame, from, [last](Rollback::ByteWriter& writer) { writer.Write(last); });
        RespondToHandshake(from, {reader.Remaining().begin(), reader.Remaining().end()}).Forget();
        break;
    case MessageType::HandshakeRespond:
        if (isSynced && IsMasterClient())
            ReceiveHandshakeResponse(from, reader);
        break;
    case MessageType::SyncFullGameState:
        if (isSynced)
            Engine::Console::Current().Error(
                Engine::Format("Unexpected full game state sync from {0} when we are already synced!", from));
        else if (m_rollbackSession->ExpectsState())
            JoinSession(from, reader);
        break;
    case MessageType::PlayerEvent:
        if (IsPlayerLocal(from))
            m_rollbackSession->Host().OnDecisionHeard();
        else
            m_rollbackSession->AddPlayerEvent(from, reader);
        break;
    case MessageType::InputUpdate:
        m_rollbackSession->AddPlayerInput(from, reader);
        break;
    case MessageType::FramePacingSync:
        if (m_framePacedSim)
            m_framePacedSim->OnFramePacingSync(reader);
        break;
    case MessageType::HostEvent:
        if (isSynced)
            m_rollbackSession->AddHostEvent(from, reader);
        break;
    case MessageType::StateHash:
        if (isSynced)
            m_rollbackSession->AddStateHash(from, isFromHost, reader);
        break;
    case MessageType::LastFrame:
        if (isSynced && IsMasterClient() && m_rollbackSession->HasMissed(reader.Read<Frame>()))
            OnPlayerKnowsMore(from);
        break;
    case MessageType::Packet:
        break;
    }
}

void ARollbackNetwork::InitiateHandshake(std::string_view playerId)
{
    ++m_room.m_joiners[std::string(playerId)].m_questions;
    Send(
        MessageType::Handshake, playerId,
        [this](Rollback::ByteWriter& writer) { m_handshakeHandler->PrepareHandshakeMessage(writer); });
}

Engine::Task<> ARollbackNetwork::RespondToHandshake(std::string from, std::vector<std::uint8_t> handshake)
{
    const Engine::CancellationToken token = RestartHandshake();
    Rollback::ByteReader reader(handshake);
    Rollback::ByteWriter response(MaxHandshakeBufferSize);
    const bool agrees = co_await m_handshakeHandler->ProcessHandshakeMessage(reader, response, token);
    if (!agrees || token.IsCancelled())
        co_return;
    m_rollbackSession->ExpectState();
    Send(
        MessageType::HandshakeRespond, from,
        [&](Rollback::ByteWriter& writer) { writer.WriteBytes(response.Written()); });
}

Engine::CancellationToken ARollbackNetwork::RestartHandshake()
{
    m_room.m_handshakeCancellation.Cancel();
    m_room.m_handshakeCancellation = {};
    return m_room.m_handshakeCancellation.Token();
}

// A joiner whose level has changed while it was loading is asked again, but not for ever.
void ARollbackNetwork::ReceiveHandshakeResponse(const std::string& from, Rollback::ByteReader& reader)
{
    constexpr int MostRefusals = 10;

    Joiner& joiner = m_room.m_joiners[from];
    if (joiner.m_questions == 0)
        return m_room.m_gate.Blame(from, "an answer without a question");
    --joiner.m_questions;
    if (std::optional<PlayerData> player = m_handshakeHandler->ProcessHandshakeResponseMessage(reader))
        AddPlayerToRollback(std::move(*player), from);
    else if (++joiner.m_refusals < MostRefusals)
        InitiateHandshake(from);
    else
        Log::Error(ROLLBACK, "{0} doesn't get ready to join and is asked no more", from);
}

void ARollbackNetwork::JoinSession(const std::string& from, Rollback::ByteReader& reader)
{
    try
    {
        m_rollbackSession->JoinSession(from, reader);
    }
    catch (const std::exception& error)
    {
        Engine::Console::Current().Error(error.what());
        m_rollbackSession->ClearSession();
        OnNetworkDesynced(NetworkDesyncReason::FailedToInitialiseStateSync);
    }
}

// The id comes from the transport: the player could have sent anybody's.
void ARollbackNetwork::AddPlayerToRollback(PlayerData player, const std::string& playerId)
{
    player.m_playerId = playerId;
    m_rollbackSession->Host().AddPlayer(std::move(player));
    if (m_framePacedSim && !IsPlayerLocal(playerId))
        m_framePacedSim->SendFramePacingSync(playerId);
}

} // namespace Rollback
