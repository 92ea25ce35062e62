#include "game/rooms/RoomServiceRollbackNetwork.h"

#include "engine/time/Clock.h"
#include "game/rooms/Properties.h"
#include "game/rooms/RealtimeConfig.h"
#include "game/utils/PlayerId.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/LogID.h"
#include "packages/rollback/RollbackFrame.h"
#include "packages/rollback/RollbackFramePacer.h"

namespace Rollback
{

using Core::Log;
namespace PlayerProperty = Realtime::PlayerProperty;
namespace RoomProperty = Realtime::RoomProperty;
using Realtime::RealtimeConfig;
using Realtime::RIRODisconnectCause;
using Rollback::LogID::ROLLBACK;
using Rollback::LogID::ROOMSERVICE;

namespace
{

enum EventCode : std::uint8_t
{
    Broadcast, // A message for all other peers.
    Direct     // A message for one.
};

// Seconds.
constexpr double Patience = 1;              // With whoever is late, at once or by and by.
constexpr double PatienceRegained = 0.2;    // Within each second.
constexpr double TimeForHosts = 3;          // To end a stall, after it began and after somebody has left.
constexpr double MostPatienceWithHosts = 6; // Who let others stall, or don't greet who comes.
constexpr double LongestJoining = 15;
constexpr double QuestionInterval = 0.5;
constexpr double HighestGoodPing = 0.5;

bool Contains(const std::vector<std::int32_t>& actors, std::int32_t actor)
{
    return std::ranges::find(actors, actor) != actors.end();
}

// Why a host may throw somebody out. The other causes come from the game itself or from the server.
bool IsCauseOfHosts(RIRODisconnectCause cause)
{
    switch (cause)
    {
    case RIRODisconnectCause::Exception:
    case RIRODisconnectCause::ClientTimeout:
    case RIRODisconnectCause::InvalidAuthentication:
    case RIRODisconnectCause::ClientVersionOutOfDate:
    case RIRODisconnectCause::ServerVersionOutOfDate:
    case RIRODisconnectCause::KnowsLess:
        return true;
    default:
        return false;
    }
}

bool HoldsPlace(RIRODisconnectCause cause)
{
    return cause == RIRODisconnectCause::ClientTimeout || cause == RIRODisconnectCause::KnowsLess;
}

RIRODisconnectCause CauseOf(NetworkDesyncReason reason)
{
    switch (reason)
    {
    case NetworkDesyncReason::StateHashMismatch:
        return RIRODisconnectCause::StateHashMismatch;
    case NetworkDesyncReason::LostDecisions: // The others heard nothing of this peer for a while.
        return RIRODisconnectCause::ClientTimeout;
    default:
        return RIRODisconnectCause::Exception;
    }
}

RIRODisconnectCause VersionMismatchCause(int comparison)
{
    return comparison < 0 ? RIRODisconnectCause::ServerVersionOutOfDate : RIRODisconnectCause::ClientVersionOutOfDate;
}

} // namespace

RoomServiceRollbackNetwork::RoomServiceRollbackNetwork(Rooms::Client& client, const RealtimeConfig& config)
    : m_config(config),
      m_client(client)
{
    m_client.AddReceiver(*this);
}

RoomServiceRollbackNetwork::~RoomServiceRollbackNetwork()
{
    m_client.RemoveReceiver(*this);
}

int RoomServiceRollbackNetwork::GameMode() const
{
    const Rooms::Room* room = m_client.CurrentRoom();
    return room ? RoomProperty::GameMode.In(room->m_properties).value_or(0) : 0;
}

std::optional<std::vector<std::uint8_t>> RoomServiceRollbackNetwork::TryGetRoomCachedGameState() const
{
    const Rooms::Room* room = m_client.CurrentRoom();
    const auto bytes = room ? RoomProperty::SavedSession.In(room->m_properties) : std::nullopt;
    if (!bytes || bytes->empty())
        return std::nullopt;
    const auto* data = reinterpret_cast<const std::uint8_t*>(bytes->data());
    return std::vector(data, data + bytes->size());
}

void RoomServiceRollbackNetwork::OnNetworkDesynced(NetworkDesyncReason reason)
{
    Log::Error(ROOMSERVICE, "OMG: {0}", reason);
    m_client.Disconnect(Rooms::DisconnectCause(CauseOf(reason)));
}

void RoomServiceRollbackNetwork::OnPlayerCheated(const std::string& playerId)
{
    const auto cheat = m_room.m_actorNumbers.find(playerId);
    if (cheat == m_room.m_actorNumbers.end())
        return;
    if (m_room.m_isMasterClient)
        KickPlayer(cheat->second, RIRODisconnectCause::Exception);
    else if (cheat->second == m_client.CurrentRoom()->m_masterClientId && !TryReplaceHost())
        LocalPlayerKicked(RIRODisconnectCause::StateHashMismatch);
}

// Everybody else comes back to the new host. A liar could gain no more than by coming back first.
void RoomServiceRollbackNetwork::OnPlayerKnowsMore(const std::string& playerId)
{
    if (!m_record.m_successors.insert(playerId).second)
        return;
    Log::Info(ROLLBACK, "{0} knows more of the match", playerId);
    for (const auto& [player, actorNumber] : m_room.m_actorNumbers)
        if (player != playerId && !IsPlayerLocal(player))
            KickPlayer(actorNumber, RIRODisconnectCause::KnowsLess);
    LocalPlayerKicked(RIRODisconnectCause::KnowsLess);
}

void RoomServiceRollbackNetwork::SendMessage(std::string_view to, std::span<const std::uint8_t> message, bool returns)
{
    Rooms::EventOptions options{returns ? Rooms::ReceiverGroup::All : Rooms::ReceiverGroup::Others};
    if (!to.empty())
    {
        const auto player = m_room.m_actorNumbers.find(to);
        if (player == m_room.m_actorNumbers.end())
            return Log::Error(ROOMSERVICE, "Failed to send message to {0}! Player is not in the room!", to);
        options.m_targetActors = {player->second};
    }
    m_client.RaiseEvent(to.empty() ? Broadcast : Direct, std::as_bytes(message), options);
}

// Players

void RoomServiceRollbackNetwork::OnJoinedRoom()
{
    const Rooms::Room& room = *m_client.CurrentRoom();
    const auto version = RoomProperty::Version.In(room.m_properties).value_or("");
    if (const int comparison = RealtimeConfig::IsVersionAOlder(version, m_config.m_version))
        return LocalPlayerKicked(VersionMismatchCause(comparison));
    if (RoomProperty::MatchRules.In(room.m_properties).value_or("") != m_config.m_matchRules)
        return LocalPlayerKicked(RIRODisconnectCause::OtherRules);

    if (m_record.m_roomName != room.m_name)
    {
        m_record = {.m_roomName = room.m_name};
        ForgetSession();
    }
    m_room.m_isMasterClient = m_client.IsMasterClient();
    Log::Info(
        ROOMSERVICE, "OnJoinedRoom m_isMasterClient: {0} players: {1}", m_room.m_isMasterClient, room.m_players.size());
    for (const auto& [actorNumber, player] : room.m_players)
        if (player.m_isInactive)
            Log::Info(ROOMSERVICE, "Ignoring {0} because they are inactive", player.m_userId);
        else if (!Game::PlayerId::Parse(player.m_userId))
            Log::Warning(ROOMSERVICE, "Ignoring {0}, which is no player's id", player.m_userId);
        else
            AddParticipant(player);
    RoomJoinCompleted();
}

void RoomServiceRollbackNetwork::OnLeftRoom()
{
    Log::Info(ROOMSERVICE, "OnLeftRoom");
    const RIRODisconnectCause cause = std::exchange(m_room, {}).m_disconnectCause;
    ARollbackNetwork::OnDisconnected();
    m_client.Disconnect(Rooms::DisconnectCause(cause));
}

void RoomServiceRollbackNetwork::OnPlayerEnteredRoom(const Rooms::Player& player)
{
    const auto roomVersion = RoomProperty::Version.In(m_client.CurrentRoom()->m_properties).value_or("");
    const auto version = PlayerProperty::Version.In(player.m_properties).value_or("");
    if (const int comparison = RealtimeConfig::IsVersionAOlder(roomVersion, version))
        return KickPlayer(player.m_actorNumber, VersionMismatchCause(comparison));

    if (!Game::PlayerId::Parse(player.m_userId))
        return KickPlayer(player.m_actorNumber, RIRODisconnectCause::InvalidAuthentication);

    Log::Info(ROOMSERVICE, "OnPlayerEnteredRoom: {0} Inactive: {1}", player.m_userId, player.m_isInactive);
    AddParticipant(player);
    AddPlayer(player.m_userId);
}

void RoomServiceRollbackNetwork::OnPlayerLeftRoom(const Rooms::Player& player)
{
    Log::Info(ROOMSERVICE, "OnPlayerLeftRoom: {0} Inactive: {1}", player.m_userId, player.m_isInactive);
    std::erase(m_room.m_kicked, player.m_actorNumber);
    RemoveParticipant(player.m_userId);
}

void RoomServiceRollbackNetwork::OnMasterClientSwitched(const Rooms::Player&)
{
    m_room.m_isMasterClient = m_client.IsMasterClient();
    Log::Info(ROOMSERVICE, "OnMasterClientSwitched. I am master: {0}", m_room.m_isMasterClient);
    m_room.m_lastPacketReceived = m_room.m_lastDeparture = Engine::Clock::Current().UnscaledTime();
    m_room.m_wishes = 0;
    m_room.m_lastWish = m_room.m_lastDeparture; // For the last host.
    m_room.m_ungreetedFor = 0;
    m_room.m_nextStallCheck = 0; // The others have waited long enough for the last host.
    m_room.m_kicked.clear();     // Those kicks may not have counted any more.
    ARollbackNetwork::OnMasterClientSwitched();
}

void RoomServiceRollbackNetwork::AddParticipant(const Rooms::Player& player)
{
    m_room.m_players.push_back(player.m_userId);
    m_room.m_actorNumbers.insert_or_assign(player.m_userId, player.m_actorNumber);
}

// Players can leave twice: first by a kick or a drop, and then for good.
void RoomServiceRollbackNetwork::RemoveParticipant(const std::string& playerId)
{
    const auto player = m_room.m_actorNumbers.find(playerId);
    if (player == m_room.m_actorNumbers.end())
        return;
    m_room.m_actorNumbers.erase(player);
    m_room.m_lastDeparture = Engine::Clock::Current().UnscaledTime();
    std::erase(m_room.m_players, playerId);
    RemovePlayer(playerId);
}

// Messages

void RoomServiceRollbackNetwork::OnEvent(const Rooms::RoomEvent& event)
{
    m_room.m_lastPacketReceived = Engine::Clock::Current().UnscaledTime();
    const Rooms::Player* sender = m_client.CurrentRoom()->FindPlayer(event.m_sender);
    const auto* content = std::get_if<std::span<const std::byte>>(&event.m_content);
    if (event.m_code > Direct || !sender || !content)
        return;
    const std::string from = sender->m_userId; // The room may change meanwhile.
    if (!m_room.m_actorNumbers.contains(from))
        return Log::Error(ROOMSERVICE, "{0} tried sending a packet but they were kicked!?", from);

    const std::span message(reinterpret_cast<const std::uint8_t*>(content->data()), content->size());
    // The server says whether it was a broadcast: a sender could lie.
    OnMessageReceived(from, event.m_isFromMasterClient, event.m_isBroadcast, message);
}

bool RoomServiceRollbackNetwork::AdmitsPacket(const Rooms::RoomEvent& event)
{
    const auto* text = std::get_if<std::string_view>(&event.m_content);
    const std::string from = m_client.CurrentRoom()->FindPlayer(event.m_sender)->m_userId;
    return text && Admits({from, event.m_isFromMasterClient}, event.m_isBroadcast, MessageType::Packet, text->size());
}

// A kick takes its place among the events of the room, for the host too: until then all peers still count what the
// player says, and from then on nobody hears it.
void RoomServiceRollbackNetwork::KickPlayer(std::int32_t actorNumber, RIRODisconnectCause cause)
{
    if (!m_room.m_isMasterClient || Contains(m_room.m_kicked, actorNumber))
        return;
    const bool mayReturn = HoldsPlace(cause);
    const Rooms::Player* player = m_client.CurrentRoom()->FindPlayer(actorNumber);
    if (player && !mayReturn)
        m_record.m_timeouts.erase(player->m_userId);
    Log::Info(ROLLBACK, "Kicking player {0}: {1}", actorNumber, cause);
    m_room.m_kicked.push_back(actorNumber);
    m_client.KickPlayer(actorNumber, Rooms::DisconnectCause(cause), mayReturn);
}

void RoomServiceRollbackNetwork::OnKicked(Rooms::DisconnectCause cause)
{
    const auto told = RIRODisconnectCause(cause);
    m_room.m_disconnectCause = IsCauseOfHosts(told) ? told : RIRODisconnectCause::DisconnectByClientLogic;
    Log::Info(ROOMSERVICE, "I'm being kicked! {0}", told);
}

void RoomServiceRollbackNetwork::LocalPlayerKicked(RIRODisconnectCause cause)
{
    m_room.m_disconnectCause = cause;
    LeaveRoom(HoldsPlace(cause));
}

void RoomServiceRollbackNetwork::LeaveRoom(bool holdPlace)
{
    ARollbackNetwork::OnDisconnected();
    m_client.LeaveRoom(holdPlace);
}

// Stalls

// A player who is late again and again costs the others as much as one whose phone stands still. But patience comes
// back soon enough for networks that fail for a moment now and then.
void RoomServiceRollbackNetwork::Tick(bool stalled, const RollbackFrame* oldestFrame)
{
    // The first frame after an absence lasts as long as the absence, in which nobody has kept this peer waiting.
    const double frame = Engine::Clock::Current().UnscaledDeltaTime();
    const double elapsed = std::min(frame, Engine::Clock::MaximumDeltaTime);
    const double now = Engine::Clock::Current().UnscaledTime();
    if (IsForgottenByHost(elapsed))
    {
        Log::Info(ROLLBACK, "The host doesn't let this peer in");
        m_room.m_joiningFor = m_room.m_ungreetedFor = 0; // It takes a moment to leave.
        return LocalPlayerKicked(RIRODisconnectCause::ClientTimeout);
    }
    for (auto& [player, seconds] : m_record.m_waitedFor)
        seconds = std::max(seconds - PatienceRegained * elapsed, 0.0);
    if (!stalled || frame >= Patience) // The others may be back just now, too.
        m_room.m_stalledFor = 0;
    if (m_room.m_stalledFor >= Patience || m_room.m_joiningFor >= 2 * Patience) // Joiners have to load the level.
        AskWhoIsThere();
    // A peer that hears nothing at all can't say who is late.
    if (!stalled || !oldestFrame || !m_client.CurrentRoom() || m_client.IsSilent())
        return;
    m_room.m_stalledFor += elapsed;
    Stall stall = FindStall(*oldestFrame);
    CountWaiting(stall, elapsed);
    const auto isTooMuch = [this](auto player) { return m_record.m_waitedFor[player] >= MostPatienceWithHosts; };
    if (!m_room.m_isMasterClient &&
        (m_room.m_stalledFor >= MostPatienceWithHosts || std::ranges::any_of(stall.m_stalling, isTooMuch)))
    {
        Log::Info(ROLLBACK, "The host lets others stall the game");
        return LocalPlayerKicked(RIRODisconnectCause::DisconnectByClientLogic);
    }

    const bool isLong = m_room.m_stalledFor >= Patience;
    if (isLong && m_room.m_stalledFor < Patience + 2 * Ping()) // The room's answer is on its way.
        return;
    if (!isLong)
        std::erase_if(
            stall.m_stalling, [this](auto player) { return m_record.m_waitedFor[player] < PatienceWith(player); });
    if ((!isLong && stall.m_stalling.empty()) || now < m_room.m_nextStallCheck)
        return;
    m_room.m_nextStallCheck = now + QuestionInterval;
    HandleStall(stall, oldestFrame->m_frameNumber);
}

void RoomServiceRollbackNetwork::AskWhoIsThere()
{
    const double now = Engine::Clock::Current().UnscaledTime();
    if (now < m_room.m_nextQuestion)
        return;
    Log::Info(ROLLBACK, "Who is there?");
    m_room.m_nextQuestion = now + QuestionInterval;
    m_client.AskWhoIsThere();
}

bool RoomServiceRollbackNetwork::IsForgottenByHost(double elapsed)
{
    const bool isJoining = m_client.CurrentRoom() && IsJoining();
    const double waited = m_client.IsSilent() ? 0 : elapsed;
    m_room.m_joiningFor = isJoining ? m_room.m_joiningFor + waited : 0;
    m_room.m_ungreetedFor = isJoining && !IsGreeted() ? m_room.m_ungreetedFor + waited : 0;
    return m_room.m_joiningFor >= LongestJoining || m_room.m_ungreetedFor >= MostPatienceWithHosts;
}

// When no other player is heard, this peer's own network fails.
void RoomServiceRollbackNetwork::CountWaiting(const Stall& stall, double seconds)
{
    if (stall.m_stalling.size() == 1 || stall.m_stalling.size() + 1 < stall.m_occupied.size())
        for (const std::int32_t player : stall.m_stalling)
            m_record.m_waitedFor[player] += seconds;
}

// Less with players who have timed out before.
double RoomServiceRollbackNetwork::PatienceWith(std::int32_t actorNumber) const
{
    const Rooms::Player* player = m_client.CurrentRoom()->FindPlayer(actorNumber);
    const auto timeout = player ? m_record.m_timeouts.find(player->m_userId) : m_record.m_timeouts.end();
    return Patience / (timeout == m_record.m_timeouts.end() ? 1 : 1 + timeout->second.m_totalTimeouts);
}

RoomServiceRollbackNetwork::Stall RoomServiceRollbackNetwork::FindStall(const RollbackFrame& frame) const
{
    Stall stall;
    for (int slot = 0; slot < frame.m_playerSlots.Capacity(); ++slot)
    {
        const auto player = m_room.m_actorNumbers.find(frame.m_playerSlots[slot]);
        if (player == m_room.m_actorNumbers.end() || Contains(m_room.m_kicked, player->second) ||
            !IsInSession(player->first))
            continue; // The host has yet to take them out of the match, even if they are back in the room.
        stall.m_occupied.push_back(player->second);
        if (frame.m_playerInputData[std::size_t(slot)].m_predicted)
            stall.m_stalling.push_back(player->second);
    }
    return stall;
}

// By now the room has taken out whoever had gone silent. Who misses all others all the same, and has a slow network, is
// the late one.
void RoomServiceRollbackNetwork::HandleStall(const Stall& stall, Frame frameNumber)
{
    const auto& [occupied, stalling] = stall;
    const bool pingWithinParameters = Ping() < HighestGoodPing;
    const bool everyoneIsLagging = stalling.size() + 1 == occupied.size();
    const bool localPlayerStalling = everyoneIsLagging && !pingWithinParameters;
    const bool hostIsStalling = Contains(stalling, m_client.CurrentRoom()->m_masterClientId);
    const double now = Engine::Clock::Current().UnscaledTime();
    Log::Info(
        ROLLBACK,
        "{0}/{1} players are stalling the game!\n TimeSinceLastReceivedPacket {2} \n ServerRTT {3} "
        "\n pingWithinParameters {4} \n MoreThan2Players {5} \n EveryoneIsLagging {6} \n LocalPlayerStalling {7} "
        "\n HostIsStalling {8} \n IsConnected {9}",
        stalling.size(), occupied.size(), now - m_room.m_lastPacketReceived, ServerRTT(), pingWithinParameters,
        occupied.size() > 2, everyoneIsLagging, localPlayerStalling, hostIsStalling, m_client.IsConnected());

    if (localPlayerStalling)
    {
        Log::Info(ROLLBACK, "We are stalling the game and will be kick. So leave now!");
        LocalPlayerKicked(CountTimeout(LocalPlayer(), frameNumber));
    }
    else if (m_room.m_isMasterClient)
        for (const std::int32_t actorNumber : stalling)
        {
            const std::string& player = m_client.CurrentRoom()->m_players.at(actorNumber).m_userId;
            KickPlayer(actorNumber, CountTimeout(player, frameNumber));
        }
    else if (hostIsStalling)
    {
        Log::Info(ROLLBACK, "Host is stalling!");
        if (!TryReplaceHost())
            LocalPlayerKicked(CountTimeout(LocalPlayer(), frameNumber));
    }
    else if (m_room.m_stalledFor < TimeForHosts || now < m_room.m_lastDeparture + TimeForHosts)
        Log::Info(ROLLBACK, "Waiting for host to kick players.....");
    else
        TryReplaceHost();
}

// The room names another host if most members ask for one. Returns false when they haven't for a while: then nobody
// else is left to play with.
bool RoomServiceRollbackNetwork::TryReplaceHost()
{
    const double now = Engine::Clock::Current().UnscaledTime();
    const double sinceLast = now - m_room.m_lastWish;
    if (sinceLast < QuestionInterval)
        return true;
    if (sinceLast >= MostPatienceWithHosts) // That was another time.
        m_room.m_wishes = 0;
    m_room.m_lastWish = now;
    m_client.AskForOtherHost();
    return ++m_room.m_wishes * QuestionInterval <= TimeForHosts;
}

RIRODisconnectCause RoomServiceRollbackNetwork::CountTimeout(const std::string& playerId, Frame frameNumber)
{
    const auto [entry, isNew] = m_record.m_timeouts.try_emplace(playerId);
    PlayerTimeout& timeout = entry->second;
    if (isNew)
        Log::Info(ROLLBACK, "New Player timing out {0}", playerId);
    else
    {
        const int seconds = int(FramePacedSim().FrameNumberToTimeInSeconds(frameNumber - timeout.m_lastTimeoutFrame));
        Log::Info(ROLLBACK, "Seconds since last timeout {0}", seconds);
        if (seconds >= m_config.m_retryKickDelay)
            timeout.m_totalTimeouts = 0;
    }
    timeout.m_lastTimeoutFrame = frameNumber;
    return ++timeout.m_totalTimeouts > m_config.m_maxRetryKicks ? RIRODisconnectCause::DisconnectByClientLogic
                                                                : RIRODisconnectCause::ClientTimeout;
}

} // namespace Rollback
