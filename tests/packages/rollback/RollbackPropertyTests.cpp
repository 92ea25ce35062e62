/*
 * Plays random matches between several peers in a simulated room and compares what each of them
 * settled on with a plain simulation. A Scenario owns the room and the peers and steps them
 * through delays, disconnections, expulsions and changes of host. Messages in the room also go to
 * the Reference of their session, which collects inputs and decisions and runs the game once at
 * the end. Peers keep states and effects for each stay in a session, and Check holds them against
 * the reference's. One seed drives it all, so a run can be repeated.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "packages/rollback/IFrameRecorder.h"
#include "packages/rollback/RollbackFramePacer.h"
#include "packages/rollback/RollbackSession.h"
#include "tests/packages/rollback/support/SyncTest.h"
#include "tests/packages/rollback/support/TestRoom.h"
#include "tests/packages/rollback/support/ToySimulation.h"

#include <cstdlib>

#include <gtest/gtest.h>

// Whatever the network, the players and the host do, all peers have to end with the same game: the one that a machine
// would have simulated that knew every input and decision beforehand, frame by frame.

using namespace Rollback;

namespace
{

struct Effect
{
    std::uint64_t m_value;
    bool operator==(const Effect&) const = default;
};
using EffectAt = std::pair<SubFrame, std::uint64_t>;

// The plain game. It collects what was said in the room, and afterwards simulates each frame once.
class Reference
{
public:
    // Starts from the newest frame of the host that opened the session: the first frame to
    // simulate is the one after it, with the same players in the slots.
    Reference(const RollbackConfig& config, const RollbackFrame& lastFrame)
        : m_config(config),
          m_firstFrame(lastFrame.m_frameNumber + Frame(1)),
          m_slots(lastFrame.m_playerSlots)
    {
    }

    // Uses the room's knowledge of who sent a message: nothing counts from somebody outside, and
    // decisions count only from the host.
    void Receive(const TestRoom::Message& message)
    {
        Rollback::ByteReader reader(message.m_bytes);
        const auto type = reader.Read<MessageType>();
        if (!message.m_fromMember)
            return;
        if (type == MessageType::InputUpdate)
            ReceiveInput(message.m_from, reader);
        else if (type == MessageType::PlayerEvent && message.m_fromHost)
            ReceivePlayerEvents(reader);
        else if (type == MessageType::HostEvent && message.m_fromHost)
        {
            const auto frame = reader.Read<Frame>();
            m_frames[frame].m_hostEvent.assign(reader.Remaining().begin() + 2, reader.Remaining().end());
        }
    }

    Frame FirstFrame() const { return m_firstFrame; }

    // What the game looked like when its first frame began is taken from a peer.
    void Run(const std::vector<std::uint8_t>& firstState, Frame lastFrame)
    {
        ToySimulation game(m_config);
        // The callback below reads it at each call, so an effect is stamped with the sub-step that
        // is being simulated.
        SubFrame substep;
        game.m_onEffect = [&](std::uint64_t value) { m_effects.emplace_back(substep, value); };

        RollbackHistory history(m_config);
        RollbackFrame frame(m_config);
        RollbackFrame previous(m_config);
        frame.m_playerSlots = m_slots;
        frame.m_gameStateData.Assign(firstState);
        game.LoadGameState(frame.m_gameStateData);
        for (Frame number = m_firstFrame; number <= lastFrame; ++number)
        {
            // Saved before the frame's events and inputs apply, because peers record the state at
            // the start of a frame as well.
            game.SaveGameState(frame.m_gameStateData);
            m_states[number].assign(frame.m_gameStateData.Bytes().begin(), frame.m_gameStateData.Bytes().end());

            const Said& said = m_frames[number];
            // Last frame's inputs move to previous, where predictions start from. What comes back
            // in exchange is older and is overwritten slot by slot.
            std::swap(frame.m_playerInputData, previous.m_playerInputData);
            frame.m_frameNumber = number;
            frame.m_playerEvents = said.m_playerEvents;
            frame.m_hostEvent.Assign(said.m_hostEvent);
            // Slots change before inputs are looked up, so a player who joins in this frame
            // already plays in it, and one who leaves no longer does.
            for (const PlayerChange& change : said.m_playerEvents)
                if (change.m_event == PlayerEvent::Add)
                    frame.m_playerSlots.AddPlayer(change.m_player.m_playerId);
                else
                    frame.m_playerSlots.RemovePlayer(change.m_player.m_playerId, number);
            for (int slot = 0; slot < m_config.m_maxPlayerSlots; ++slot)
            {
                RollbackInput& input = frame.m_playerInputData[std::size_t(slot)];
                // Clears what the swap brought in. An input that was sent wins; without one, an
                // occupied slot gets the game's own prediction from the frame before, and an empty
                // slot keeps no input.
                input.SetNoInput();
                const auto sent = said.m_inputs.find(frame.m_playerSlots[slot]);
                if (sent != said.m_inputs.end())
                    input.m_data.Assign(sent->second);
                else if (!frame.m_playerSlots[slot].empty())
                    game.PredictInputState(previous.m_playerInputData[std::size_t(slot)], input);
            }

            game.LoadInputStates(frame.m_playerInputData);
            game.LoadHostEvent(frame.m_hostEvent);
            game.ApplyHostEvent(history, frame);
            // With 2 sub-steps a frame, frame 5 runs sub-steps 10 and 11.
            substep = m_config.m_substeps.ToSubFrames(number);
            for (; m_config.m_substeps.ToFrames(substep) == number; ++substep)
                game.AdvanceFrame(frame, substep);
        }
    }

    const std::map<Frame, std::vector<std::uint8_t>>& States() const { return m_states; }
    const std::vector<EffectAt>& Effects() const { return m_effects; }

private:
    // What was decided and sent for one frame. Inputs go by player and not by slot, as the slot is
    // known only once the changes up to that frame have been applied.
    struct Said
    {
        std::vector<PlayerChange> m_playerEvents;
        std::vector<std::uint8_t> m_hostEvent;
        std::map<std::string, std::vector<std::uint8_t>> m_inputs;
    };

    // Takes an input only from a player who is in the game, and only for a frame after their last
    // one. Repeats and late copies therefore change nothing, and frames passed over are left to
    // prediction.
    void ReceiveInput(const std::string& player, Rollback::ByteReader& reader)
    {
        const auto frame = reader.Read<Frame>();
        const auto last = m_lastInputs.find(player);
        if (last == m_lastInputs.end() || frame <= last->second)
            return;
        last->second = frame;
        m_frames[frame].m_inputs[player].assign(reader.Remaining().begin(), reader.Remaining().end());
    }

    void ReceivePlayerEvents(Rollback::ByteReader& reader)
    {
        for (int count = reader.Read<std::uint8_t>(); count > 0; --count)
        {
            const auto frame = reader.Read<Frame>();
            PlayerChange change;
            change.Deserialise(reader);
            const std::string& player = change.m_player.m_playerId;
            // Joining or leaving voids what the player had sent for this frame and later ones.
            for (auto later = m_frames.lower_bound(frame); later != m_frames.end(); ++later)
                later->second.m_inputs.erase(player);
            m_lastInputs.erase(player);
            // An input for the very frame of joining has to pass: joining at 20 sets 19, and 20 is
            // greater.
            if (change.m_event == PlayerEvent::Add)
                m_lastInputs[player] = frame - Frame(1);
            m_frames[frame].m_playerEvents.push_back(change);
        }
    }

    RollbackConfig m_config;
    Frame m_firstFrame;
    RollbackPlayerSlots m_slots;
    std::map<Frame, Said> m_frames;
    std::map<std::string, Frame> m_lastInputs; // Of those who play.
    std::map<Frame, std::vector<std::uint8_t>> m_states;
    std::vector<EffectAt> m_effects;
};

using References = std::vector<std::unique_ptr<Reference>>;

// One phone: a game, its session and its connection, and what it saw for certain.
class Peer : public IFrameRecorder
{
public:
    // From one start of a session on this phone to the next.
    struct Stay
    {
        int m_reference;
        SubFrame m_firstSubstep;
        // Lowered by NoteVoidMessage when this peer acted on something that did not count. Without
        // that, no recorded frame is too late to compare.
        Frame m_lastFrame{std::numeric_limits<int>::max()}; // That it can be sure of.
        std::map<Frame, std::vector<std::uint8_t>> m_states = {};
        std::vector<EffectAt> m_effects = {};
    };

    // A frame is 48 ms whatever the number of sub-steps: 1, 2 or 3 of them last 48, 24 or 16 ms.
    // The callbacks hold this, so a peer must stay where it was built.
    Peer(TestRoom& room, References& references, const RollbackConfig& config, std::string playerId, unsigned seed)
        : m_random(seed),
          m_room(room),
          m_references(references),
          m_game(config),
          m_network(room, std::move(playerId)),
          m_session(m_game, m_network, config),
          m_pacer(m_session, 48 / config.m_substeps.Count())
    {
        m_network.SetHandshakeHandler(m_game);
        m_session.StartRecordingSession(*this);
        m_game.m_onSynchronised = [this] { OnSynchronised(); };
        m_game.m_localInput = [this](Rollback::ByteWriter& writer)
        {
            // Three times in four the last input is kept, which prediction can get right. The
            // second byte picks the length, 0 to 2 bytes; at 5 a fresh number follows on each
            // call, which repetition does not predict.
            if (m_random() % 4 == 0)
                m_input = {std::uint8_t(m_random()), std::uint8_t(m_random() % 6)};
            writer.WriteBytes(std::span(m_input).first(m_input[1] < 3 ? m_input[1] : 2));
            if (m_input[1] == 5)
                writer.Write(m_random());
        };
        m_game.m_hostEvent = [this](Rollback::ByteWriter& writer)
        {
            if (m_random() % 16 == 0)
                writer.Write(m_random());
        };
        m_game.m_getReady = [this]
        {
            const Engine::Completion<> ready;
            // Update completes it after up to 799 ms, or, one time in three, the next time it
            // runs.
            m_ready.emplace(m_room.Now() + (m_random() % 3 == 0 ? 0 : m_random() % 800), ready);
            return ready.GetTask();
        };
        m_game.m_onEffect = [this](std::uint64_t value) { m_session.EventHandler().QueueEvent(Effect{value}); };
        m_session.EventHandler().EventTriggered<Effect>().Add(
            [this](int id, SubFrame substep, const Effect& effect) {
                EXPECT_TRUE(m_effects.emplace(id, EffectAt{substep, effect.m_value}).second);
            });
        m_session.EventHandler().EventCancelled().Add([this](int id) { EXPECT_EQ(m_effects.erase(id), 1U); });
        m_session.EventHandler().EventConfirmed().Add(
            [this, config](int id)
            {
                const auto effect = m_effects.extract(id);
                ASSERT_TRUE(effect);
                const SubFrame substep = effect.mapped().first;
                // Kept only if it belongs to the present stay and its frame has already left the
                // history, where it could still have been simulated again.
                if (!m_stays.empty() && substep >= m_stays.back().m_firstSubstep && m_session.OldestFrame() &&
                    substep < config.m_substeps.ToSubFrames(m_session.OldestFrame()->m_frameNumber))
                    m_stays.back().m_effects.push_back(effect.mapped());
            });
    }

    void Update()
    {
        // Messages come first, then readiness that has fallen due, then the frames, so that a new
        // frame sees all that has arrived.
        m_network.Service();
        while (!m_ready.empty() && m_ready.begin()->first <= m_room.Now())
            m_ready.extract(m_ready.begin()).mapped().SetResult();
        m_pacer.Update();
        EXPECT_FALSE(m_session.DiffersFromMost());
        // FindDivergence runs on about one update in 256, and not while the history still holds
        // frames from before this stay.
        if (m_session.IsSynced() && m_random() % 256 == 0 &&
            m_pacer.ToSubFrames(m_session.OldestFrame()->m_frameNumber) >= m_stays.back().m_firstSubstep)
        {
            EXPECT_EQ(FindDivergence(m_session, m_game), "");
        }
    }

    void OnSessionStarted(Frame) override {}
    void OnSessionEnded() override {}
    void RecordFrames(const RollbackHistory& history, int start, int end) override
    {
        if (end == history.End()) // The end of the session; the last frames may still have changed.
            return;
        for (int i = start; i < end; ++i)
        {
            const auto state = history[i].m_gameStateData.Bytes();
            m_stays.back().m_states[history[i].m_frameNumber].assign(state.begin(), state.end());
        }
    }

    std::mt19937 m_random;
    TestRoom& m_room;
    References& m_references;
    ToySimulation m_game;
    TestNetwork m_network;
    RollbackSession m_session;
    RollbackFramePacer m_pacer;
    std::vector<Stay> m_stays;
    std::int64_t m_nextUpdate = 0;

private:
    // Opens a new stay. The host that started the session also makes its reference, whose index
    // becomes the tag of its messages; the others take over the tag they received.
    void OnSynchronised()
    {
        Frame oldest = m_session.OldestFrame()->m_frameNumber;
        if (m_network.IsMasterClient()) // It started the session.
        {
            m_network.m_tag = int(m_references.size());
            m_references.push_back(std::make_unique<Reference>(m_session.Config(), *m_session.NewestFrame()));
            oldest = m_references.back()->FirstFrame();
        }
        else
            m_network.m_tag = m_network.m_receivedTag;
        m_stays.push_back({m_network.m_tag, m_pacer.ToSubFrames(oldest)});
    }

    std::array<std::uint8_t, 2> m_input{};
    std::multimap<std::int64_t, Engine::Completion<>> m_ready;
    std::map<int, EffectAt> m_effects; // Triggered, and neither cancelled nor confirmed yet.
};

class Scenario
{
public:
    // Draws 1 to 3 sub-steps, 2 to 9 frames of prediction and 2 to 5 slots. There are as many
    // peers as slots, so in the end there is room for all of them.
    explicit Scenario(unsigned seed) : m_random(seed), m_room(seed)
    {
        m_config.m_substeps = 1 + Below(3);
        m_config.m_maxPredictionFrames = 2 + Below(8);
        m_config.m_maxPlayerSlots = std::uint8_t(2 + Below(4));
        m_room.m_onMessage = [this](const TestRoom::Message& message)
        {
            // The tag leads to the session in which the message was sent, even when newer ones
            // have begun since. Before the first session there is nothing to collect for.
            if (!m_references.empty())
                m_references[std::size_t(message.m_tag)]->Receive(message);
            NoteVoidMessage(message);
        };
        for (int i = 0; i < m_config.m_maxPlayerSlots; ++i)
        {
            m_peers.push_back(
                std::make_unique<Peer>(m_room, m_references, m_config, "player " + std::to_string(i), m_random()));
            m_peers.back()->m_network.m_delay = Below(4) == 0 ? Below(300) : Below(40);
            m_peers.back()->m_network.m_jitter = Below(3) == 0 ? Below(300) : Below(20);
        }
    }

    void Run()
    {
        // Trouble strikes with a chance of 10 in chaos per step: one in five at 50, about one in
        // 25 at 249.
        const int chaos = 50 + Below(200);
        for (int i = 0; i < 400; ++i)
        {
            Step();
            if (Below(chaos) < 10)
                Disturb();
        }
        Settle();
        m_room.Advance(1000); // What is on its way counts too.
        Check();
    }

private:
    int Below(int n) { return int(m_random() % unsigned(n)); }

    void Step()
    {
        m_room.Advance(1 + Below(30));
        for (const auto& peer : m_peers)
            if (peer->m_nextUpdate <= m_room.Now())
            {
                peer->m_nextUpdate = m_room.Now() + Below(40);
                peer->Update();
            }
    }

    // Picks two peers, possibly the same one, and one of eight cases. Half of the cases bring the
    // first peer back into the room if it is out.
    void Disturb()
    {
        Peer& peer = *m_peers[std::size_t(Below(int(m_peers.size())))];
        Peer& other = *m_peers[std::size_t(Below(int(m_peers.size())))];
        const std::string& id = peer.m_network.LocalPlayer();
        switch (Below(8))
        {
        case 0:
            peer.m_nextUpdate = m_room.Now() + Below(3000);
            break;
        case 1:
            peer.m_network.Disconnect();
            break;
        case 2:
            if (other.m_network.IsMasterClient() && &peer != &other)
                m_room.ThrowOut(other.m_network.LocalPlayer(), id);
            break;
        case 3:
            // Both have to be in sync, and the new host has to own a slot in the old one's newest
            // frame.
            if (other.m_session.IsSynced() && peer.m_session.IsSynced() &&
                other.m_session.NewestFrame()->m_playerSlots.IndexOf(id) >= 0)
                m_room.MakeHost(other.m_network.LocalPlayer(), id);
            break;
        default:
            if (!peer.m_network.IsConnected())
                m_room.Join(peer.m_network);
        }
    }

    // A host decides things when the room has another already, or a player plays on when they were thrown out, until
    // they hear of it.
    void NoteVoidMessage(const TestRoom::Message& message)
    {
        Rollback::ByteReader reader(message.m_bytes);
        const auto type = reader.Read<MessageType>();
        const bool isDecision = type == MessageType::PlayerEvent || type == MessageType::HostEvent;
        // Goes on only with decisions of a sender who was not the host and inputs of a sender who
        // was not a member.
        if (isDecision ? message.m_fromHost : message.m_fromMember || type != MessageType::InputUpdate)
            return;
        if (type == MessageType::PlayerEvent)
            reader.Read<std::uint8_t>();
        const auto sender =
            std::ranges::find(m_peers, message.m_from, [](const auto& peer) { return peer->m_network.LocalPlayer(); });
        const auto frame = reader.Read<Frame>();
        const auto isOfMessage = [&](const Peer::Stay& stay) { return stay.m_reference == message.m_tag; };
        // Searched from the newest, as a player may have stayed in one session more than once.
        const auto stay = std::find_if((*sender)->m_stays.rbegin(), (*sender)->m_stays.rend(), isOfMessage);
        // The state at the start of this frame still holds, but the frame's own effects no longer
        // do.
        stay->m_lastFrame = std::min(stay->m_lastFrame, frame);
    }

    // In the end everybody has to be playing, and abreast.
    void Settle()
    {
        // 600 steps of 15.5 ms on average are about 9 s. Freezes are cut to 50 ms, and whoever is
        // out joins again.
        for (int i = 0; i < 600; ++i)
        {
            for (const auto& peer : m_peers)
            {
                peer->m_nextUpdate = std::min(peer->m_nextUpdate, m_room.Now() + 50);
                if (!peer->m_network.IsConnected())
                    m_room.Join(peer->m_network);
            }
            Step();
        }
        const RollbackSession& first = m_peers.front()->m_session;
        for (const auto& peer : m_peers)
        {
            EXPECT_TRUE(peer->m_network.m_cheats.empty());
            ASSERT_TRUE(peer->m_session.IsSynced()) << peer->m_network.LocalPlayer();
            EXPECT_EQ(peer->m_network.m_tag, m_peers.front()->m_network.m_tag);
            EXPECT_GE(first.NewestFrame()->m_playerSlots.IndexOf(peer->m_network.LocalPlayer()), 0);
            EXPECT_NEAR(
                int(peer->m_session.CurrentFrameNumber()), int(first.CurrentFrameNumber()),
                2 * first.History().Capacity());
        }
    }

    void Check()
    {
        // Whichever peer recorded a session's first frame can supply the starting state. If none
        // did, that session is skipped.
        for (std::size_t i = 0; i < m_references.size(); ++i)
        {
            Reference& reference = *m_references[i];
            Frame last;
            const std::vector<std::uint8_t>* firstState = nullptr;
            ForEachStay(
                int(i),
                [&](const Peer::Stay& stay)
                {
                    if (stay.m_states.empty())
                        return;
                    // The reference has to reach the furthest frame that a peer recorded, or
                    // looking it up later would throw.
                    last = std::max(last, stay.m_states.rbegin()->first);
                    if (const auto state = stay.m_states.find(reference.FirstFrame()); state != stay.m_states.end())
                        firstState = &state->second;
                });
            if (!firstState)
                continue;
            reference.Run(*firstState, last);
            ForEachStay(int(i), [&](const Peer::Stay& stay) { CheckStay(stay, reference); });
        }
    }

    template<class Function>
    void ForEachStay(int reference, const Function& function)
    {
        for (const auto& peer : m_peers)
            for (const Peer::Stay& stay : peer->m_stays)
                if (stay.m_reference == reference)
                {
                    SCOPED_TRACE(
                        peer->m_network.LocalPlayer() + " in session " + std::to_string(reference) + " from sub-step " +
                        ToText(stay.m_firstSubstep));
                    function(stay);
                }
    }

    void CheckStay(const Peer::Stay& stay, const Reference& reference) const
    {
        for (const auto& [frame, state] : stay.m_states)
            if (frame >= reference.FirstFrame() && frame <= stay.m_lastFrame)
            {
                ASSERT_EQ(state, reference.States().at(frame)) << "frame " << int(frame);
            }

        // Sorted, so that the first effect past the sure frames can end the loop, and the two
        // lists can be walked side by side.
        std::vector<EffectAt> effects = stay.m_effects;
        std::ranges::sort(effects);
        // The least pair of that sub-step, so the search finds its first effect. It needs the
        // reference's effects in order of sub-step, as Run adds them.
        auto expected = std::ranges::lower_bound(reference.Effects(), EffectAt{stay.m_firstSubstep, 0});
        for (const EffectAt& effect : effects)
        {
            if (m_config.m_substeps.ToFrames(effect.first) >= stay.m_lastFrame)
                break;
            ASSERT_NE(expected, reference.Effects().end());
            // Moves on with each match, so an effect that was lost or came twice puts the lists
            // out of step.
            ASSERT_EQ(effect, *expected++);
        }
    }

    std::mt19937 m_random;
    RollbackConfig m_config;
    TestRoom m_room;
    References m_references;
    std::vector<std::unique_ptr<Peer>> m_peers;
};

} // namespace

// Runs each seed as a scenario of its own, in a fresh application, and stops at the first that
// fails.
TEST(RollbackProperty, EveryPeerEndsWithTheSameGame)
{
    // A failure names its seed. Run that one alone, or more scenarios than here, by these variables.
    const char* seedText = std::getenv("ROLLBACK_SEED");
    const char* countText = std::getenv("ROLLBACK_SCENARIOS");
    const unsigned first = seedText ? unsigned(std::atoi(seedText)) : std::random_device()();
    // A given count wins; otherwise a given seed means one scenario, and neither means 300.
    const unsigned count = countText ? unsigned(std::atoi(countText)) : seedText ? 1 : 300;
    // Compared with != so that the range may wrap past the largest unsigned number back to 0.
    for (unsigned seed = first; seed != first + count; ++seed)
    {
        SCOPED_TRACE("ROLLBACK_SEED=" + std::to_string(seed));
        Engine::Application application;
        const Engine::Context::Scope current(application.GetContext());
        Engine::ConsoleCapture console;
        Scenario(seed).Run();
        if (HasFailure())
            return;
    }
}
