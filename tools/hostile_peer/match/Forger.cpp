/*
 * Makes messages and states for a rollback match that are mostly right in form but wrong in their
 * values. Message builds one of a given type around the session's present numbers, with extreme
 * numbers, texts and sizes from the small helpers. State starts from the true sync data and either
 * damages its bytes or changes the parsed timeline and writes it again. ForgeMatch tries its
 * changes out in the simulation itself, so it has to put the present state back at the end.
 */
#include "tools/hostile_peer/match/Forger.h"

#include "game/match/StateArchive.h"
#include "game/match/StateCheck.h"

using namespace Game;
using Rollback::MessageType;
using Rollback::RollbackDataBuffer;
using Rollback::RollbackSession;
using Rollback::RollbackTimeline;

namespace
{

constexpr std::size_t MaxMessage = 65'000;
constexpr std::size_t MaxRecord = 1 << 26; // Before it is cut.
constexpr std::size_t Sizes[] = {0, 1, 15, 16, 40, 41, 255, 256, 512, 900, 4096, 60'000};

std::vector<std::uint8_t> CopyOf(const ByteWriter& writer)
{
    // The copy stays valid when the writer is cleared or goes, which State needs as it uses its
    // writer twice.
    return {writer.Written().begin(), writer.Written().end()};
}

} // namespace

float Forger::Fraction()
{
    constexpr float Edges[] = {
        0,
        -0.0F,
        1,
        1e6F,
        -1e6F,
        1e30F,
        std::numeric_limits<float>::max(),
        std::numeric_limits<float>::min(),
        std::numeric_limits<float>::infinity(),
        std::numeric_limits<float>::quiet_NaN()};
    // Either an edge or a whole number from -100 to 99. The edges matter for range checks: each
    // comparison of order with NaN is false, so a check that asks only whether a value is too
    // large lets it through.
    return Chance(2) ? Pick(Edges) : float(Below(200) - 100);
}

std::string Forger::Text()
{
    constexpr std::string_view Parts[] = {"a", "<size=9999>", "\xF0\x9F\x98\x80", "\xFF", "\n", "{0}", "مرحبا"};
    const std::string_view part = Pick(Parts);
    const std::size_t size = Pick(Sizes);
    std::string text;
    // Whole parts are added, so the text can pass the size by a few bytes: the four-byte emoji
    // makes 16 of 15. A size of 0 gives an empty text.
    while (text.size() < size)
        text += part;
    return text;
}

std::vector<std::uint8_t> Forger::Bytes(std::size_t size)
{
    std::vector<std::uint8_t> bytes(size);
    std::ranges::generate(bytes, [this] { return std::uint8_t(m_random()); });
    return bytes;
}

void Forger::WriteNumberLike(std::span<std::uint8_t> field)
{
    // Copies bytes, as a field may start at an address that doesn't suit the number's type. Each
    // branch below makes sure first that the field has room for its type; in a field of three
    // bytes only the first two change.
    const auto write = [&](auto value) { std::memcpy(field.data(), &value, sizeof(value)); };
    if (field.size() >= 8 && Chance(4))
        write(Number<std::int64_t>());
    else if (field.size() >= 4 && Chance(3))
        write(Fraction());
    else if (field.size() >= 4)
        write(Number<std::int32_t>());
    else if (field.size() >= 2)
        write(Number<std::int16_t>());
    else if (!field.empty())
        write(Number<std::int8_t>());
}

void Forger::Damage(std::vector<std::uint8_t>& bytes)
{
    // An empty message has no position to draw, so it takes the beginning. Each case below copes
    // with that: nothing is erased, bytes are inserted, or the field is empty and stays so.
    const auto at = bytes.begin() + (bytes.empty() ? 0 : Below(int(bytes.size())));
    switch (Below(4))
    {
    case 0:
        bytes.erase(at, bytes.end());
        break;
    case 1:
    {
        const std::vector<std::uint8_t> more = Bytes(Pick(Sizes));
        bytes.insert(at, more.begin(), more.end());
        // 60,000 bytes put into a message of 10,000 are cut to 65,000 in all.
        bytes.resize(std::min(bytes.size(), MaxMessage));
        break;
    }
    default:
        // The field is 1, 2, 4 or 8 bytes wide, but ends with the message at the latest.
        WriteNumberLike(std::span(at, bytes.end()).first(std::min<std::size_t>(bytes.end() - at, 1U << Below(4))));
    }
}

std::string Forger::PlayerOf(RIROSimulation& simulation)
{
    const auto players = simulation.Session()->Network().GetAllPlayers();
    // The check for an empty list comes first, as there would be nothing to pick from.
    return players.empty() || Chance(8) ? Text() : Pick(players);
}

Rollback::PlayerData Forger::Player(RIROSimulation& simulation)
{
    Rollback::PlayerData player{
        .m_playerId = PlayerOf(simulation),
        .m_boosts = {3, 3, 3},
        .m_level = Number<std::int32_t>(5),
        .m_xp = Number<std::int32_t>(5),
        .m_name = Text()};
    if (Chance(4))
        player.m_boosts.resize(std::size_t(Below(1000)));
    // Runs after the resizing, so that the added counts get numbers too.
    for (std::int32_t& count : player.m_boosts)
        count = Number<std::int32_t>(3);
    return player;
}

LevelOverrideData Forger::Level(RIROSimulation& simulation)
{
    LevelOverrideData level = simulation.Handshake().CurrentLevel();
    switch (Below(8))
    {
    case 0:
        level.m_environment = Text();
        break;
    case 1:
        level.m_level = Text();
        break;
    case 2:
        level.m_node = Number<std::int32_t>(level.m_node);
        break;
    // Five of the eight cases keep the level that the handshake has now, so what else a message
    // holds is also tried with a true level.
    default:
        break;
    }
    return level;
}

PlayerInput Forger::Input(RIROSimulation& simulation)
{
    PlayerInput input;
    input.m_type = PlayerInput::InputType(Chance(16) ? m_random() : unsigned(Below(8)));
    input.m_subFrame = SubFrame(Number<std::int32_t>(int(simulation.Session()->CurrentSubstepFrameNumber())));
    input.m_drag = Fraction();
    input.m_position = {Fraction(), Fraction(), Fraction()};
    input.m_rotation = {Fraction(), Fraction(), Fraction(), Fraction()};
    input.m_velocity = {Fraction(), Fraction(), Fraction()};
    input.m_angularVelocity = {Fraction(), Fraction(), Fraction()};
    input.m_boostType = BoostType(Number<std::int32_t>());
    for (std::int32_t& count : input.m_boosts.m_values)
        count = Number<std::int32_t>(1);
    return input;
}

HostEventInput Forger::HostEvent(RIROSimulation& simulation)
{
    HostEventInput event;
    event.m_type = HostEventInput::EventType(Chance(16) ? m_random() : unsigned(Below(8)));
    event.m_clearOverrideOnCompletion = Chance(2);
    // The number is drawn once, at the start: up to 1999 levels or up to 2, and none at all is
    // possible.
    for (int i = Chance(4) ? Below(2000) : Below(3); i > 0; --i)
        event.m_levelOverrideDatas.push_back(Level(simulation));
    // A made-up text that can't be parsed as an id gives way to a number, so the event has some
    // player in any case.
    event.m_playerId = PlayerId::Parse(PlayerOf(simulation)).value_or(PlayerId(Number<std::int64_t>()));
    event.m_slotIndex = Number<std::uint16_t>(1);
    event.m_playerLevel = Number<std::int32_t>();
    event.m_playerXp = Number<std::int32_t>();
    event.m_currentBotMode = BotMode(Chance(4) ? Number<std::int32_t>() : Below(3));
    return event;
}

std::vector<std::uint8_t> Forger::Message(MessageType type, RIROSimulation& simulation)
{
    RollbackSession& session = *simulation.Session();
    const int frame = int(session.CurrentFrameNumber());
    ByteWriter writer(256, MaxRecord);
    // A record's length stands before it, so the record is written to a buffer of its own first.
    // The length has 16 bits: a record of 70,000 bytes is announced as 4,464. At times the length
    // is made up, so that it disagrees with what follows.
    const auto writeSized = [&](const auto& record)
    {
        ByteWriter content(256, MaxRecord);
        record(content);
        writer.Write(Chance(16) ? Number<std::uint16_t>() : std::uint16_t(content.Written().size()));
        writer.WriteBytes(content.Written());
    };
    switch (type)
    {
    case MessageType::Handshake:
    case MessageType::HandshakeRespond:
    {
        const LevelOverrideData level = Level(simulation);
        LevelOverrideData::ForEachField(level, StateWriter(writer, Rollback::TextForm::OneByte));
        // The answer to a handshake has the same level fields, with a player after them.
        if (type == MessageType::HandshakeRespond)
            Player(simulation).Serialise(writer);
        break;
    }
    case MessageType::SyncFullGameState:
        return State(simulation);
    case MessageType::PlayerEvent:
        // While i runs down, count keeps the first value, so the number of events is written once,
        // before the first of them. 255 is the most that its single byte can hold.
        for (int i = Chance(8) ? 255 : 1 + Below(2), count = i; i > 0; --i)
        {
            if (i == count)
                writer.Write(std::uint8_t(count));
            writer.Write(Number<std::int32_t>(frame));
            Rollback::PlayerChange{Rollback::PlayerEvent(Below(2)), Player(simulation)}.Serialise(writer);
        }
        break;
    case MessageType::InputUpdate:
        writer.Write(Number<std::int32_t>(frame));
        // Without the input the message ends right after its frame number.
        if (!Chance(4))
            Input(simulation).SaveInputState(writer);
        break;
    case MessageType::FramePacingSync:
        writer.Write(Number<std::int64_t>(int(session.CurrentSubstepFrameNumber())));
        writer.Write(Number<std::int64_t>(session.Network().ServerTime()));
        break;
    case MessageType::HostEvent:
        writer.Write(Number<std::int32_t>(frame));
        writeSized([&](ByteWriter& content) { HostEvent(simulation).Save(content); });
        break;
    case MessageType::StateHash:
        // The frame is rounded down to a multiple of 32 before it is varied: 100 gives 96.
        writer.Write(Number<std::int32_t>(frame / 32 * 32));
        writer.Write(Number<std::uint64_t>());
        break;
    case MessageType::LastFrame:
        writer.Write(Number<std::int32_t>(frame));
        break;
    case MessageType::Packet:
        writer.WriteBytes(Bytes(Pick(Sizes)));
        break;
    }
    std::vector<std::uint8_t> message = CopyOf(writer);
    // Many events with long names can go far beyond the limit, so the end is cut off, wherever
    // that falls in a record.
    message.resize(std::min(message.size(), MaxMessage));
    return message;
}

std::vector<std::uint8_t> Forger::State(RIROSimulation& simulation)
{
    RollbackSession& session = *simulation.Session();
    // Before the session is synced there is no true state to start from, so the bytes are random.
    if (!session.IsSynced())
        return Bytes(Pick(Sizes));
    ByteWriter writer(MaxMessage, 4 * MaxMessage);
    session.WriteSessionSyncData(writer);
    std::vector<std::uint8_t> bytes = CopyOf(writer);
    if (Chance(4))
    {
        Damage(bytes);
        return bytes;
    }

    // From here on the true bytes are parsed, changed as a timeline and written again. Lengths and
    // order stay right that way, and the reader gets as far as the wrong value.
    Rollback::ByteReader reader(bytes);
    RollbackTimeline timeline = RollbackTimeline::Deserialise(reader, session.Config());
    Rollback::RollbackFrame& oldest = *timeline.m_frameHistory.GetFirstFrame();
    auto& slots = oldest.m_playerSlots.Slots();
    const int change = Below(8);
    switch (change)
    {
    case 0:
    case 1:
        // These two change nothing in the timeline; their number is overwritten in the finished
        // bytes below.
        break;
    case 2:
        slots[std::size_t(Below(int(slots.size())))] = {
            PlayerOf(simulation), PlayerOf(simulation), Rollback::Frame(Number<std::int32_t>())};
        break;
    case 3:
        timeline.m_playerEventQueue.Push(
            Rollback::Frame(Number<std::int32_t>(int(session.CurrentFrameNumber()))),
            {Rollback::PlayerEvent(Below(2)), Player(simulation)});
        break;
    default:
        // Half of the eight cases come here, as the match's own state has the most to forge.
        ForgeMatch(oldest.m_gameStateData, oldest.m_frameNumber, simulation);
    }
    writer.Clear();
    timeline.Serialise(writer);
    bytes = CopyOf(writer);
    // Change 0 takes bytes 0 to 3 and change 1 bytes 4 to 7. The span of four keeps
    // WriteNumberLike from writing a longer number into what follows.
    if (change < 2) // The present sub-step, or the first frame's number.
        WriteNumberLike(std::span(bytes).subspan(4 * std::size_t(change), 4));
    bytes.resize(std::min(bytes.size(), MaxMessage));
    return bytes;
}

// Changes a match in place instead of making bytes. The values are of moderate size, so the match
// can go on from them.
void Forger::SpoilMatch(Match& match)
{
    GameState& state = match.State();
    const SubFrame now = match.CurrentSubFrame();
    switch (Below(8))
    {
    case 0:
        state.m_nextPhaseAtFrame = now + match.SecondsToSubFrames(Chance(2) ? Below(100) : 1e5);
        break;
    case 1:
        state.m_phase = GamePhase(1 + Below(4));
        break;
    case 2:
        state.m_totalCompletedLevels = Below(6);
        break;
    case 3:
        state.m_toyStartSubFrame = Chance(2) ? SubFrame::None : now;
        break;
    case 4:
        // Only the BallState part changes places; what else a Ball holds stays with it. The second
        // ball may be the first again, and then nothing changes.
        std::swap(
            static_cast<BallState&>(match.Balls()[0]),
            static_cast<BallState&>(match.Balls()[std::size_t(Below(match.MaxPlayerSlots()))]));
        break;
    default:
        for (PlayerState& player : state.m_players.PlayerStates())
        {
            player.m_playerScore = Below(50);
            player.m_playerBoosts = {};
            player.m_currentState = PlayState(Below(3));
            player.m_isReady = Chance(2);
        }
        for (Ball& ball : match.Balls())
            (Chance(2) ? ball.m_frameBallSink : ball.m_frameBallDrown) = now;
    }
}

void Forger::ForgeMatch(RollbackDataBuffer& state, Rollback::Frame frame, RIROSimulation& simulation)
{
    const Match& match = simulation.GetMatch();
    // Kept before the first load, because each try below overwrites the simulation.
    RollbackDataBuffer now(MaxMessage);
    simulation.SaveGameState(now);
    std::vector<Rollback::ByteField> fields;
    RollbackDataBuffer truth(MaxMessage);
    // Has to come before the saving, so that the buffer notes each field's offset while it is
    // written. The given state is loaded and saved again just for these offsets.
    truth.NameFields(fields);
    simulation.LoadGameState(state);
    simulation.SaveGameState(truth);
    const GameMode mode = match.State().m_mode; // The room has it, too.
    // Loading is part of the test: a state that throws, changes the mode or is impossible at its
    // frame is turned down. Whatever the answer, the simulation is left with the forged state or a
    // part of it.
    const auto isTaken = [&](const RollbackDataBuffer& forged)
    {
        try
        {
            simulation.LoadGameState(forged);
            return match.State().m_mode == mode && IsPossible(match, match.Time().ToSubFrames(frame));
        }
        catch (const std::exception&)
        {
            return false;
        }
    };
    // Each try starts from the true bytes again, so refused changes don't pile up. If all 50 are
    // refused, the state stays as it was given.
    for (int attempts = 50; attempts > 0; --attempts)
    {
        RollbackDataBuffer forged(MaxMessage);
        forged.Assign(ChangeFields(truth.Bytes(), fields));
        if (!isTaken(forged))
            continue;
        state = std::move(forged);
        break;
    }
    simulation.LoadGameState(now);
}

// The fields follow each other in the bytes, so each ends where the next begins.
std::vector<std::uint8_t>
Forger::ChangeFields(std::span<const std::uint8_t> state, std::span<const Rollback::ByteField> fields)
{
    std::vector<std::uint8_t> bytes(state.begin(), state.end());
    for (int changes = 1 + Below(2); changes > 0; --changes)
    {
        const bool isOfPlayers = Chance(2); // They and their balls have far more fields than the match itself.
        std::size_t field = 0;
        // The last field is never drawn, as its end would need a field after it: of ten fields, 0
        // to 8 can come. A field with an index is drawn again unless players are allowed, so there
        // must be one without an index, or the loop wouldn't end.
        do
            field = std::size_t(Below(int(fields.size()) - 1));
        while (fields[field].m_index >= 0 && !isOfPlayers);
        const auto begin = bytes.begin() + std::ptrdiff_t(fields[field].m_offset);
        const auto end = bytes.begin() + std::ptrdiff_t(fields[field + 1].m_offset);
        if (!std::string_view(fields[field].m_name).ends_with("name"))
        {
            // The field keeps its length here, so all offsets still hold and a second change may
            // follow.
            WriteFieldLike(std::span(begin, end), state, fields);
            continue;
        }
        ByteWriter text(16, 2 * MaxMessage);
        text.WriteText(Text(), Rollback::TextForm::TwoBytes);
        const auto written = text.Written();
        // A name may become longer or shorter, so it is replaced as a whole, with the length that
        // WriteText puts before it. The new text goes where erase says the old one began.
        bytes.insert(bytes.erase(begin, end), written.begin(), written.end());
        break; // All that follows has moved.
    }
    bytes.resize(std::min(bytes.size(), MaxMessage));
    return bytes;
}

// A number as enumerations have, and one past them; what another field holds; or anything.
void Forger::WriteFieldLike(
    std::span<std::uint8_t> field, std::span<const std::uint8_t> state, std::span<const Rollback::ByteField> fields)
{
    switch (Below(4))
    {
    case 0:
        std::ranges::fill(field, std::uint8_t(0));
        // With the other bytes zero and the lowest first, this is a number from 0 to 8 in a field
        // of any width: 5 in four bytes is 5, 0, 0, 0. The field must have at least one byte.
        field.front() = std::uint8_t(Below(9));
        break;
    case 1:
    {
        const std::size_t other = fields[std::size_t(Below(int(fields.size())))].m_offset;
        // Copies from the state before any change, where the offsets are right. The last field can
        // serve here too, as the length is cut at the end of the state; a shorter source field
        // runs on into the next.
        std::ranges::copy(state.subspan(other).first(std::min(field.size(), state.size() - other)), field.begin());
        break;
    }
    default:
        WriteNumberLike(field);
    }
}
