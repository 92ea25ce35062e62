#include "services/rooms/client/Client.h"

#include "engine/time/ClockSource.h"

#include <algorithm>
#include <random>

using namespace std::chrono_literals;

namespace Rooms
{

namespace
{

constexpr auto PingInterval = 500ms;

// An application that stands still hears nothing: a longer frame doesn't count as more silence.
constexpr auto LongestFrame = 250ms;

} // namespace

Client::Client(Connector connector, const Engine::ClockSource& clock)
    : m_connector(std::move(connector)),
      m_clock(clock),
      m_ownSecret(MakeSecret()),
      m_lastService(clock.Monotonic())
{
}

Client::~Client() = default;

std::string Client::MakeSecret()
{
    std::random_device random;
    return std::to_string(random()) + std::to_string(random()) + std::to_string(random()) + std::to_string(random());
}

void Client::AddReceiver(Receiver& receiver)
{
    m_receivers.push_back(&receiver);
}

void Client::RemoveReceiver(Receiver& receiver)
{
    std::ranges::replace(m_receivers, &receiver, static_cast<Receiver*>(nullptr));
}

template<class... Parameters, class... Arguments>
void Client::Notify(void (Receiver::*notification)(Parameters...), const Arguments&... arguments)
{
    for (std::size_t i = 0; i < m_receivers.size(); ++i)
        if (m_receivers[i])
            (m_receivers[i]->*notification)(arguments...);
}

void Client::Service()
{
    std::erase(m_receivers, nullptr);
    const Time now = m_clock.Monotonic();
    m_silence += std::min<Time>(now - m_lastService, LongestFrame);
    m_lastService = now;

    if (m_ending)
        FinishDisconnecting();
    if (m_next)
        StartConnecting();
    if (m_state == State::FindingRegion)
        FindRegion();
    if (m_link)
        ServiceLink();
    if (m_ending)
        FinishDisconnecting();
}

// Connecting and disconnecting

bool Client::Connect(const ConnectionSettings& settings)
{
    if (!CanConnect())
        return false;
    m_settings = settings;
    if (m_settings.m_userSecret.empty())
        m_settings.m_userSecret = m_ownSecret;
    m_next = {m_settings.m_fixedRegion};
    return true;
}

bool Client::ConnectToRegionMaster(std::string_view token)
{
    const bool isBusy = m_isJoining || m_room;
    if (m_next || m_settings.m_regions.empty() || (isBusy && !m_ending))
        return false;
    if (m_state != State::Disconnected)
        Disconnect(DisconnectCause::None);
    m_next = {std::string(token)};
    return true;
}

bool Client::ReconnectAndRejoin()
{
    if (!CanConnect() || m_lastRoomName.empty())
        return false;
    m_next = {m_region, true};
    return true;
}

void Client::Disconnect(DisconnectCause cause)
{
    // Receivers that hear of a loss ask for the disconnection that is happening already.
    if (m_state == State::Disconnected && (m_ending || !m_next))
        return;
    m_next.reset();
    if (!m_ending)
        m_ending = cause;
}

void Client::FinishDisconnecting()
{
    m_state = State::Disconnected;
    m_link.reset();
    m_candidates.clear();
    m_isJoining = m_isLeaving = false;
    m_serverClock = {};
    m_pinged.reset();
    if (m_room)
    {
        m_room.reset();
        Notify(&Receiver::OnLeftRoom);
    }
    Notify(&Receiver::OnDisconnected, *std::exchange(m_ending, std::nullopt));
}

void Client::StartConnecting()
{
    m_destination = *std::exchange(m_next, std::nullopt);
    m_state = State::FindingRegion;
    m_silence = {};
    for (const Region& region : m_settings.m_regions)
        if (m_destination.m_region.empty() || m_destination.m_region == region.m_token)
            m_candidates.push_back({region, m_connector(region.m_address)});
    if (m_candidates.empty())
        Disconnect(DisconnectCause::InvalidRegion);
}

// All are asked at once; the first to answer is the nearest.
void Client::FindRegion()
{
    for (Candidate& candidate : m_candidates)
    {
        if (candidate.m_link->State() == LinkState::Open && !candidate.m_pinged)
        {
            Encode(Ping{}, m_outgoing);
            candidate.m_link->Send(m_outgoing);
            candidate.m_pinged = m_clock.Monotonic();
        }
        if (candidate.m_link->Receive(m_incoming) && candidate.m_pinged)
            if (const std::optional<Notice> notice = DecodeNotice(m_incoming))
                if (const Pong* pong = std::get_if<Pong>(&*notice))
                    return EnterRegion(candidate, *pong);
    }
    std::erase_if(
        m_candidates, [](const Candidate& candidate) { return candidate.m_link->State() == LinkState::Closed; });
    if (m_candidates.empty() || m_silence > m_disconnectTimeout)
        Disconnect(DisconnectCause::ExceptionOnConnect);
}

void Client::EnterRegion(Candidate& nearest, const Pong& pong)
{
    TakeAnswer(*nearest.m_pinged, pong);
    m_link = std::move(nearest.m_link);
    m_region = nearest.m_region.m_token;
    m_candidates.clear();
    m_state = State::Greeting;
    m_silence = {};
    Send(Hello{
        .m_application = m_settings.m_applicationId + '/' + m_settings.m_applicationVersion,
        .m_userId = m_self.m_userId,
        .m_secret = m_settings.m_userSecret});
    if (m_destination.m_region.empty())
    {
        m_bestRegion = m_region;
        m_regionPingSummary = m_region + ": " + std::to_string(RoundTripTime().count()) + " ms";
        Notify(&Receiver::OnRegionListReceived);
    }
    Notify(&Receiver::OnConnected);
}

void Client::ServiceLink()
{
    if (m_clock.Monotonic() - m_lastPing >= PingInterval)
        SendPing();
    while (!m_ending && m_link->Receive(m_incoming))
    {
        m_silence = {};
        if (std::optional<Notice> notice = DecodeNotice(m_incoming))
            std::visit([this](auto& content) { Handle(content); }, *notice);
        else
            Disconnect(DisconnectCause::Exception);
    }
    if (m_link->State() == LinkState::Closed)
        Disconnect(DisconnectCause::Exception);
    else if (m_silence > m_disconnectTimeout)
        Disconnect(DisconnectCause::ClientTimeout);
}

void Client::Handle(const Welcome&)
{
    m_state = State::Ready;
    if (m_destination.m_isRejoining)
        RejoinRoom(m_lastRoomName);
    else
        Notify(&Receiver::OnConnectedToMaster);
}

void Client::Handle(const Goodbye& goodbye)
{
    Disconnect(goodbye.m_cause);
}

void Client::Handle(const ErrorInfo& error)
{
    Notify(&Receiver::OnErrorInfo, error.m_text);
}

// Time

std::int64_t Client::ServerTime() const
{
    return m_serverClock.Now(m_clock.Monotonic());
}

std::chrono::milliseconds Client::RoundTripTime() const
{
    const Time due = m_pinged ? m_clock.Monotonic() - *m_pinged : Time(0);
    return std::chrono::round<std::chrono::milliseconds>(std::max(m_roundTrip, due));
}

bool Client::IsSilent() const
{
    constexpr auto UsualDelay = 200ms;
    return m_silence > PingInterval + UsualDelay;
}

bool Client::FetchServerTime()
{
    if (!IsConnected())
        return false;
    SendPing();
    return true;
}

void Client::SendPing()
{
    if (m_pinged)
        return;
    m_lastPing = m_clock.Monotonic();
    m_pinged = m_lastPing;
    Send(Ping{++m_pingNumber});
}

void Client::Handle(const Pong& pong)
{
    if (m_pinged && pong.m_number == m_pingNumber)
        TakeAnswer(*std::exchange(m_pinged, std::nullopt), pong);
}

void Client::TakeAnswer(Time pinged, const Pong& pong)
{
    const Time now = m_clock.Monotonic();
    m_roundTrip = now - pinged;
    m_serverClock.AddAnswer(pinged, now, std::chrono::milliseconds(pong.m_serverTime));
}

// Entering and leaving rooms

bool Client::JoinRandomOrCreateRoom(
    const Properties& expected, std::string_view name, const RoomOptions& options,
    const std::vector<std::string>& avoided)
{
    return RequestRoom(JoinKind::RandomOrCreate, name, options, expected, avoided);
}

bool Client::CreateRoom(std::string_view name, const RoomOptions& options)
{
    return RequestRoom(JoinKind::Create, name, options);
}

bool Client::JoinOrCreateRoom(std::string_view name, const RoomOptions& options)
{
    return RequestRoom(JoinKind::JoinOrCreate, name, options);
}

bool Client::JoinRoom(std::string_view name)
{
    return RequestRoom(JoinKind::Join, name);
}
bool Client::RejoinRoom(std::string_view name)
{
    return RequestRoom(JoinKind::Rejoin, name);
}

bool Client::RequestRoom(
    JoinKind kind, std::string_view name, const RoomOptions& options, const Properties& expected,
    const std::vector<std::string>& avoided)
{
    if (!IsConnected() || m_isJoining || m_room)
        return false;
    m_isJoining = Send(Rooms::JoinRoom{kind, std::string(name), options, expected, avoided, m_self.m_properties});
    return m_isJoining;
}

void Client::Handle(const JoinFailed& failure)
{
    m_isJoining = false;
    if (std::exchange(m_destination.m_isRejoining, false))
        Notify(&Receiver::OnConnectedToMaster);
    const auto notification = failure.m_kind == JoinKind::Create           ? &Receiver::OnCreateRoomFailed
                              : failure.m_kind == JoinKind::RandomOrCreate ? &Receiver::OnJoinRandomFailed
                                                                           : &Receiver::OnJoinRoomFailed;
    Notify(notification, failure.m_code, failure.m_message);
}

void Client::Handle(RoomJoined& joined)
{
    const Room& room = joined.m_room;
    if (m_room || !room.IsActive(joined.m_localActorNumber) || !room.IsActive(room.m_masterClientId))
        return Disconnect(DisconnectCause::Exception);
    m_isJoining = m_destination.m_isRejoining = false;
    m_room = std::move(joined.m_room);
    m_localActorNumber = joined.m_localActorNumber;
    m_lastRoomName = m_room->m_name;
    if (joined.m_isCreated)
        Notify(&Receiver::OnCreatedRoom);
    Notify(&Receiver::OnJoinedRoom);
}

bool Client::LeaveRoom(bool becomeInactive)
{
    const bool isAccepted = SendInRoom(Rooms::LeaveRoom{becomeInactive});
    m_isLeaving |= isAccepted;
    return isAccepted;
}

void Client::Handle(const Kicked& kicked)
{
    if (!m_isLeaving)
        Notify(&Receiver::OnKicked, kicked.m_cause);
    Handle(RoomLeft());
}

void Client::Handle(const RoomLeft&)
{
    m_isLeaving = false;
    m_room.reset();
    Notify(&Receiver::OnLeftRoom);
}

void Client::Handle(const RoomList& list)
{
    Notify(&Receiver::OnRoomListUpdate, std::span<const RoomInfo>(list.m_rooms));
}

// In a room

const Player& Client::LocalPlayer() const
{
    return m_room ? m_room->m_players.at(m_localActorNumber) : m_self;
}

bool Client::RaiseEvent(std::uint8_t code, EventContent content, const EventOptions& options)
{
    return m_room && SendInRoom(Rooms::RaiseEvent{code, options, content, m_room->m_revision});
}

bool Client::SetRoomProperties(const Properties& changes)
{
    return SendInRoom(RoomPropertiesChange{changes});
}
bool Client::SetRoomOptions(const RoomOptionsChange& change)
{
    return SendInRoom(change);
}

bool Client::KickPlayer(std::int32_t actorNumber, DisconnectCause cause, bool becomeInactive)
{
    return m_room && SendInRoom(PlayerKick{actorNumber, becomeInactive, cause, m_room->m_revision});
}

bool Client::SetPlayerProperties(const Properties& changes)
{
    SetProperties(m_self.m_properties, changes);
    return !m_room || SendInRoom(PlayerPropertiesChange{m_localActorNumber, changes});
}

bool Client::SendInRoom(const Request& request)
{
    return IsConnected() && m_room && !m_isLeaving && Send(request);
}

bool Client::Send(const Request& request)
{
    Encode(request, m_outgoing);
    const bool isAllowed = m_outgoing.size() <= MaxRequestSize;
    if (isAllowed)
        m_link->Send(m_outgoing);
    return isAllowed;
}

template<class RoomNotice>
void Client::Handle(const RoomNotice& notice)
{
    if (!m_room)
        Disconnect(DisconnectCause::Exception);
    else if (!m_isLeaving) // Otherwise this player has left already.
        HandleInRoom(notice);
}

void Client::HandleInRoom(const RoomEvent& event)
{
    Notify(&Receiver::OnEvent, event);
}

void Client::Apply(const auto& change)
{
    const std::int32_t previous = m_room->m_masterClientId;
    m_room->Apply(change);
    if (m_room->m_masterClientId != previous)
        Notify(&Receiver::OnMasterClientSwitched, *m_room->FindPlayer(m_room->m_masterClientId));
}

void Client::HandleInRoom(const PlayerEntered& change)
{
    Apply(change);
    Notify(&Receiver::OnPlayerEnteredRoom, change.m_player);
}

void Client::HandleInRoom(const PlayerLeft& change)
{
    const Player* found = m_room->FindPlayer(change.m_actorNumber);
    const bool hasHost = m_room->IsActive(change.m_masterClientId) && change.m_masterClientId != change.m_actorNumber;
    if (!found || change.m_actorNumber == m_localActorNumber || !hasHost)
        return Disconnect(DisconnectCause::Exception);
    Player player = *found;
    player.m_isInactive = change.m_isInactive;
    Apply(change);
    Notify(&Receiver::OnPlayerLeftRoom, player);
}

void Client::HandleInRoom(const PlayerPropertiesChange& change)
{
    Apply(change);
    if (const Player* player = m_room->FindPlayer(change.m_actorNumber))
        Notify(&Receiver::OnPlayerPropertiesUpdate, *player, change.m_properties);
}

void Client::HandleInRoom(const RoomPropertiesChange& change)
{
    Apply(change);
    Notify(&Receiver::OnRoomPropertiesUpdate, change.m_properties);
}

} // namespace Rooms
