#include "tools/hostile_peer/match/Liar.h"

#include "engine/diagnostics/Console.h"
#include "engine/text/Format.h"
#include "game/match/StateCheck.h"
#include "game/online/RealtimeManager.h"
#include "game/rooms/RoomServiceRealtimeLayer.h"
#include "game/utils/DataSerialisation.h"

using namespace Game;
using Rollback::MessageType;

// Hears all that passes between its game and the room.
class Liar::TappedLink : public Rooms::Link
{
public:
    TappedLink(Liar& liar, std::unique_ptr<Rooms::Link> link) : m_liar(liar), m_link(std::move(link)) {}

    void Send(std::span<const std::byte> message) override
    {
        if (m_liar.MayPass(message))
            m_link->Send(message);
    }
    bool Receive(Rooms::Bytes& message) override
    {
        if (!m_link->Receive(message))
            return false;
        const std::optional<Rooms::Notice> notice = Rooms::DecodeNotice(message);
        const auto* event = notice ? std::get_if<Rooms::RoomEvent>(&*notice) : nullptr;
        if (const auto* bytes = event ? std::get_if<std::span<const std::byte>>(&event->m_content) : nullptr)
            m_liar.m_heard.emplace_back(bytes->begin(), bytes->end());
        if (m_liar.m_heard.size() > 100)
            m_liar.m_heard.pop_front();
        return true;
    }
    Rooms::LinkState State() const override { return m_link->State(); }

private:
    Liar& m_liar;
    std::unique_ptr<Rooms::Link> m_link;
};

Liar::Liar(
    std::uint32_t seed, PlayerId userId, std::shared_ptr<const Engine::VirtualClockSource> clock,
    const Rooms::Connector& connector)
    : m_forger(seed),
      m_clock(std::move(clock)),
      m_game(
          {.m_userId = userId, .m_alias = "Eve", .m_clock = m_clock, .m_randomSeed = seed + 1, .m_isReturning = true},
          [this, conditioned = Rooms::WithConditions(connector, m_conditions, *m_clock, seed)](const std::string& to)
          { return std::make_unique<TappedLink>(*this, conditioned(to)); })
{
    m_identity.SignIn(userId, "Eve");
    m_game.Start();
    m_game.Application().Do(
        [this]
        {
            Engine::Console::Current().SetSink([](auto...) {});
            m_game.Managers().m_realtime.m_localPlayer = &m_identity;
        });
    ChooseWays();
}

void Liar::ChooseWays()
{
    constexpr Way All[] = {
        {"says anything", &Liar::SaySomething, 0},
        {"says anything", &Liar::SaySomething, 0},
        {"says one thing", &Liar::SayTheUsual, 0},
        {"says one thing", &Liar::SayTheUsual, 0},
        {"says one thing", &Liar::SayTheUsual, 0},
        {"repeats", &Liar::SayAgain, 0},
        {"sends packets", &Liar::SendPacket, 0},
        {"decides as host", &Liar::Decide, 0},
        {"changes its match", &Liar::ChangeMatch, 0},
        {"changes its properties", &Liar::ChangeOwnProperties, 0},
        {"changes the room's properties", &Liar::ChangeRoomProperties, 0},
        {"changes the room", &Liar::ChangeRoomOptions, 0},
        {"kicks", &Liar::Kick, 0},
        {"asks for other hosts", &Liar::AskForOtherHost, 0},
        {"leaves", &Liar::Leave, 0},
        {"drops out", &Liar::Drop, 0},
        {"freezes", &Liar::Freeze, 0},
        {"slows down", &Liar::SlowDown, 0},
        {"keeps things back", &Liar::KeepBack, 0},
        {"throws nobody out", &Liar::SpareAll, 0},
        {"falls silent", &Liar::FallSilent, 0}};

    m_usual = MessageType(m_forger.Below(int(MessageType::Packet)));
    for (int count = 1 + m_forger.Below(4); count > 0; --count)
    {
        Way way = m_forger.Pick(All);
        way.m_rate = 0.1 * std::pow(2, m_forger.Below(11)); // Up to 100 a second.
        m_ways.push_back(way);
    }
}

void Liar::Conspire(Liar& host, Liar& idler)
{
    host.m_ways = {{"throws nobody out", &Liar::SpareAll, 1}, {"leaves", &Liar::Leave, 0.05}};
    idler.m_ways = {{"follows and falls silent", &Liar::FallSilent, 1}};
    idler.m_leader = &host;
}

std::string Liar::Describe() const
{
    std::string text;
    for (const Way& way : m_ways)
        Engine::AppendFormat(text, "{0}{1} ({2}/s)", text.empty() ? "" : ", ", way.m_name, way.m_rate);
    return Engine::Format("{0}; one thing is {1}", text, int(m_usual));
}

void Liar::Step()
{
    if (Now() >= m_frozenUntil)
        m_game.Application().Step();
    if (m_hasCome)
        m_game.Application().Do([this] { Client().CurrentRoom() ? Act() : Return(); });
}

void Liar::Go()
{
    m_hasCome = m_sparesAll = m_isSilent = false;
    m_game.Application().Do([this]
                            { m_game.Managers().m_realtime.Disconnect(Realtime::ErrorCode::ManualDisconnection); });
}

void Liar::Return()
{
    m_sparesAll = m_isSilent = false;
    const auto pause = std::chrono::milliseconds(100 + m_forger.Below(5000));
    if (m_joining && !m_joining->IsComplete())
        return;
    if (m_joining && m_returnsAt == std::chrono::nanoseconds())
        m_returnsAt = Now() + pause;
    if (Now() < m_returnsAt)
        return;
    m_returnsAt = {};
    if (m_changesIdentity && m_joining)
        m_identity.SignIn(PlayerId(std::int64_t(m_identity.Id()) + 1), m_forger.Text());
    m_joining = Join();
}

Engine::Task<bool> Liar::Join()
{
    const Rooms::Room* room = m_leader ? m_leader->Client().CurrentRoom() : nullptr;
    return room ? m_game.Managers().m_realtime.JoinPrivateRoom(room->m_name, false, GameMode::BestOf)
                : m_game.JoinRoom(GameMode::BestOf);
}

void Liar::Act()
{
    const double now = std::chrono::duration<double>(Now()).count();
    for (Way& way : m_ways)
    {
        if (way.m_due == 0)
            way.m_due = now + double(m_forger.Below(10));
        for (; way.m_due <= now && Client().CurrentRoom(); way.m_due += 1 / way.m_rate)
            (this->*way.m_act)();
        way.m_due = std::max(way.m_due, now);
    }
}

bool Liar::MayPass(std::span<const std::byte> request)
{
    constexpr std::byte Ping{0}; // By their places among the requests.
    constexpr std::byte Event{4};
    constexpr std::byte Kick{9};
    const std::byte kind = request.empty() ? Ping : request[0];
    if ((m_isSilent && kind != Ping) || (m_sparesAll && kind == Kick))
        return false;
    if (m_keptBack == 0 || kind != Event)
        return true;
    --m_keptBack;
    return false;
}

Rooms::Client& Liar::Client() const
{
    return dynamic_cast<Realtime::RoomServiceRealtimeLayer&>(m_game.Managers().m_realtime.Layer()).RoomClient();
}

std::int32_t Liar::SomeActor()
{
    std::vector<std::int32_t> actors{m_forger.Number<std::int32_t>()};
    for (const auto& [actor, player] : Client().CurrentRoom()->m_players)
        actors.insert(actors.end(), 4, actor);
    return m_forger.Pick(actors);
}

void Liar::Raise(std::uint8_t code, Rooms::EventContent content)
{
    Rooms::EventOptions options;
    if (code == 1 || m_forger.Chance(8))
        options.m_targetActors = {SomeActor()};
    else if (m_forger.Chance(16))
        options.m_receivers = Rooms::ReceiverGroup(m_forger.Below(3));
    Client().RaiseEvent(code, content, options);
}

void Liar::Say(MessageType type)
{
    const bool isDirect = type <= MessageType::SyncFullGameState || type == MessageType::LastFrame;
    std::vector<std::uint8_t> message = m_forger.Message(type, m_game.Simulation());
    message.insert(message.begin(), std::uint8_t(type));
    if (m_forger.Chance(16))
        m_forger.Damage(message);
    Raise(std::uint8_t(isDirect != m_forger.Chance(16)), std::as_bytes(std::span(message)));
}

void Liar::SaySomething()
{
    Say(MessageType(m_forger.Below(int(MessageType::Packet) + 1)));
}

void Liar::SayTheUsual()
{
    Say(m_usual);
}

void Liar::SayAgain()
{
    if (m_heard.empty())
        return;
    const Rooms::Bytes message = m_heard[std::size_t(m_forger.Below(int(m_heard.size())))];
    Raise(std::uint8_t(m_forger.Below(2)), std::span(message));
}

void Liar::SendPacket()
{
    const auto code = std::uint8_t(m_forger.Chance(3) ? m_forger.Below(256) : 10);
    const std::string emote =
        RIROPacket::EmojiPacket{PlayerId(m_forger.Number<std::int64_t>(100)), m_forger.Number<std::int32_t>(1)}
            .ToJSON();
    const std::string text = m_forger.Chance(4) ? m_forger.Text() : emote;
    Raise(code, std::string_view(text));
}

// As an honest host would, but what it likes.
void Liar::Decide()
{
    m_game.Simulation().QueueHostEvent(m_forger.HostEvent(m_game.Simulation()));
}

// Who joins gets it like that. Others would refuse what can't be, and its own game doesn't hand that out.
void Liar::ChangeMatch()
{
    RIROSimulation& simulation = m_game.Simulation();
    if (!simulation.Session()->IsSynced())
        return;
    Match& match = simulation.GetMatch();
    Rollback::RollbackDataBuffer state(simulation.Session()->Config().m_maxGameStateBufferCapacity);
    simulation.SaveGameState(state);
    if (m_forger.Chance(2))
        m_forger.ForgeMatch(state, match.Time().ToFrames(match.CurrentSubFrame()), simulation);
    else
    {
        m_forger.SpoilMatch(match);
        if (IsPossible(match, match.CurrentSubFrame()))
            return;
    }
    simulation.LoadGameState(state);
}

void Liar::ChangeOwnProperties()
{
    using namespace Realtime::PlayerProperty;
    RIROPlayer player;
    player.m_orvaneId = PlayerId(m_forger.Number<std::int64_t>(100));
    player.m_alias = m_forger.Text();
    for (std::int32_t* item : {&player.m_flagId, &player.m_ballId, &player.m_ballTrailId, &player.m_goalVfxId})
        *item = m_forger.Number<std::int32_t>(1);
    const Rooms::Properties changes[] = {
        {Profile.Of(DataSerialisation::SerialiseToJSON(player))},
        {Profile.Of(m_forger.Text())},
        {Id.Of(m_forger.Number<std::int64_t>(100))},
        {Version.Of(m_forger.Text())},
        {{m_forger.Text(), m_forger.Text()}},
        {{"RIROPlayer", m_forger.Number<std::int32_t>()}}};
    Client().SetPlayerProperties(m_forger.Pick(changes));
}

void Liar::ChangeRoomProperties()
{
    using namespace Realtime::RoomProperty;
    const std::vector<std::uint8_t> state = m_forger.State(m_game.Simulation());
    const auto bytes = std::as_bytes(std::span(state));
    const Rooms::Properties changes[] = {
        {SavedSession.Of({bytes.begin(), bytes.end()})},
        {Realtime::RoomProperty::GameMode.Of(m_forger.Number<std::int32_t>(1))},
        {MatchRules.Of(m_forger.Text())},
        {Version.Of(m_forger.Chance(2) ? "0.0.1" : m_forger.Text())},
        {Created.Of(m_forger.Number<std::int64_t>())},
        {{m_forger.Text(), m_forger.Text()}},
        {{"gs", m_forger.Number<std::int32_t>()}}};
    Client().SetRoomProperties(m_forger.Pick(changes));
}

void Liar::ChangeRoomOptions()
{
    Rooms::RoomOptionsChange change;
    if (m_forger.Chance(3))
        change.m_isOpen = m_forger.Chance(2);
    if (m_forger.Chance(3))
        change.m_isVisible = m_forger.Chance(2);
    if (m_forger.Chance(3))
        change.m_playerTimeToLive = Rooms::Milliseconds(m_forger.Number<std::int32_t>());
    if (m_forger.Chance(3))
        change.m_emptyRoomTimeToLive = Rooms::Milliseconds(m_forger.Number<std::int32_t>());
    Client().SetRoomOptions(change);
}

void Liar::Kick()
{
    const auto cause =
        Rooms::DisconnectCause(m_forger.Chance(8) ? m_forger.Number<std::int32_t>() : m_forger.Below(24));
    const std::int32_t actor = SomeActor();
    if (actor != Client().LocalPlayer().m_actorNumber)
        Client().KickPlayer(actor, cause, m_forger.Chance(2));
}

void Liar::AskForOtherHost()
{
    Client().AskForOtherHost();
}

void Liar::Leave()
{
    Client().LeaveRoom(m_forger.Chance(2));
}

void Liar::Drop()
{
    m_game.Managers().m_realtime.Disconnect(Realtime::ErrorCode::Timeout);
}

void Liar::Freeze()
{
    m_frozenUntil = Now() + std::chrono::milliseconds(m_forger.Below(3000));
}

void Liar::SlowDown()
{
    m_conditions.m_delay = std::chrono::milliseconds(m_forger.Below(1500));
    m_conditions.m_jitter = std::chrono::milliseconds(m_forger.Below(500));
}

void Liar::KeepBack()
{
    m_keptBack = m_forger.Below(20);
}

void Liar::SpareAll()
{
    m_sparesAll = true;
}

// The others wait for who is in the match. Before they are there, nobody would come any more.
void Liar::FallSilent()
{
    const Rollback::RollbackSession& session = *m_game.Simulation().Session();
    m_isSilent |= session.IsSynced() && session.NewestFrame()->m_playerSlots.Count() > (m_leader ? 2 : 1);
}
