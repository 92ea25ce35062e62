/*
 * Records hosted matches with random inputs and checks that playing a recording back rebuilds the
 * same game states. Record runs one session with two recorders: one fills the stream under test,
 * the other keeps the state at the start of each frame as the answer to compare with.
 * ExpectSamePlayback drives a ReplaySession over the stream, straight through and then by random
 * seeks, and looks the states up in those answers. Further tests pin down the bytes of a file,
 * damage files, let writing fail and play on a virtual clock.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/Clock.h"
#include "packages/rollback/replay/FileReplayStreamWriter.h"
#include "packages/rollback/replay/InstantReplayStream.h"
#include "packages/rollback/replay/ReplayRecorder.h"
#include "packages/rollback/replay/ReplayRunner.h"
#include "tests/packages/rollback/support/HostedSession.h"

#include <fstream>
#include <random>

#include <gtest/gtest.h>

using namespace Rollback;

namespace
{

using Bytes = std::vector<std::uint8_t>;

constexpr RollbackConfig Config{.m_maxPlayerSlots = 4, .m_maxGameStateBufferCapacity = 64, .m_substeps = 3};

// With three sub-steps a frame, sub-step 5 is the last of frame 1, because 6 begins frame 2.
bool IsLastOfFrame(SubFrame subFrame)
{
    return Config.m_substeps.BeginsFrame(subFrame + SubFrame(1));
}

Bytes ReadFile(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The state at the start of each frame.
struct StateRecorder : IFrameRecorder
{
    void OnSessionStarted(Frame) override {}
    void OnSessionEnded() override {}
    // Takes the frames from start up to but not including end. A frame number that comes twice
    // replaces its earlier state.
    void RecordFrames(const RollbackHistory& history, int start, int end) override
    {
        for (int i = start; i < end; ++i)
        {
            const auto state = history[i].m_gameStateData.Bytes();
            m_states[history[i].m_frameNumber].assign(state.begin(), state.end());
        }
    }

    std::map<Frame, Bytes> m_states;
};

// Members are built in the order they are declared, so the seed has to stand before the generator
// and the path made from it, and the application before the scope that makes its context current.
class ReplayTest : public testing::Test
{
protected:
    ReplayTest()
    {
        SCOPED_TRACE(m_seed);
        Engine::Clock::Current().SetSource(m_time);
        std::filesystem::create_directories(m_path.parent_path());
    }
    ~ReplayTest() override { std::filesystem::remove_all(m_path.parent_path()); }

    // Players come, act late, and go.
    void Record(IReplayStreamWriter& stream, int ticks)
    {
        HostedSession hosted(Config);
        ReplayRecorder recorder(Config, stream);
        hosted.m_session.StartRecordingSession(recorder);
        hosted.m_session.StartRecordingSession(m_recorded);
        hosted.m_game.m_localInput = [this](Rollback::ByteWriter& writer)
        {
            if (m_random() % 4 == 0)
                writer.Write(m_random());
        };
        hosted.m_network.RoomJoinCompleted();
        for (int i = 0; i < ticks; ++i)
        {
            // In every 90 ticks the guest is present from tick 30 until tick 80, so 900 ticks hold
            // ten visits. Inputs are sent in their name outside of these visits too.
            if (i % 90 == 30)
                hosted.Admit("guest");
            if (i % 90 == 80)
                hosted.m_network.RemovePlayer("guest");
            const std::size_t size = m_random() % 3;
            const Bytes input(size, std::uint8_t(m_random()));
            // Two frames behind the present, which makes the session go back over frames it had
            // simulated without this input.
            hosted.m_network.ReceiveInput("guest", hosted.m_session.CurrentFrameNumber() - Frame(2), input);
            hosted.m_session.Tick(true);
        }
        hosted.m_session.EndSession();
    }

    void Write(const Bytes& file) const
    {
        std::ofstream(m_path, std::ios::binary)
            .write(reinterpret_cast<const char*>(file.data()), std::streamsize(file.size()));
    }

    // Recorded states belong to the start of a frame, so what holds after frame 7 is found under
    // frame 8. Looking up a frame that was not recorded throws.
    void ExpectStateAfter(Frame frame, ToySimulation& game)
    {
        RollbackDataBuffer state(Config.m_maxGameStateBufferCapacity);
        game.SaveGameState(state);
        EXPECT_EQ(Bytes(state.Bytes().begin(), state.Bytes().end()), m_recorded.m_states.at(frame + Frame(1)))
            << int(frame);
    }

    void ExpectSamePlayback(IReplayStreamReader& stream)
    {
        ToySimulation game(Config);
        ReplaySession replay(game, m_events, stream, Config.m_substeps);
        EXPECT_FALSE(replay.SeekToFrame(stream.FirstFrameNumber() - Frame(1)));
        ASSERT_TRUE(replay.SeekToFrame(stream.FirstFrameNumber()));
        while (replay.ReplayState() == ReplaySession::State::HasMoreFrames)
        {
            ASSERT_TRUE(replay.AdvanceFrame());
            if (IsLastOfFrame(replay.CurrentSubstepFrameNumber()))
                ExpectStateAfter(replay.CurrentFrameNumber(), game);
        }
        EXPECT_EQ(replay.CurrentFrameNumber(), stream.LastFrameNumber());

        for (int i = 0; i < 50; ++i)
        {
            const int frames = int(stream.LastFrameNumber() - stream.FirstFrameNumber());
            // The remainder stays below frames, so the last frame is never drawn. The stream has
            // to span at least two frames, or this divides by zero.
            const Frame frame = stream.FirstFrameNumber() + Frame(int(m_random() % unsigned(frames)));
            // Goes to the last sub-step of the frame: for frame 7 that is (7 + 1) * 3 - 1 = 23.
            ASSERT_TRUE(replay.SeekToSubstepFrame(Config.m_substeps.ToSubFrames(frame + Frame(1)) - SubFrame(1)));
            ExpectStateAfter(frame, game);
        }
        EXPECT_TRUE(replay.SeekToFrame(stream.LastFrameNumber()));
        EXPECT_EQ(replay.ReplayState(), ReplaySession::State::Finished);
        EXPECT_FALSE(replay.AdvanceFrame());
    }

    std::shared_ptr<Engine::VirtualClockSource> m_time = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
    unsigned m_seed = std::random_device()();
    std::mt19937 m_random{m_seed};
    std::filesystem::path m_path =
        std::filesystem::temp_directory_path() / ("replay-" + std::to_string(m_seed)) / "match.replay";
    SimulationEventHandler m_events;
    StateRecorder m_recorded;
};

} // namespace

TEST_F(ReplayTest, AFilePlaysTheSameGameFromWhereverItStarts)
{
    SCOPED_TRACE(m_seed);
    FileReplayStreamWriter writer(Frame(20));
    writer.m_filePath = m_path;
    writer.MetaData().SetString("level", "harbour");
    Record(writer, 900);
    FileReplayStreamReader reader(m_path);
    EXPECT_EQ(reader.Metadata()->GetString("level", ""), "harbour");
    ExpectSamePlayback(reader);
}

TEST_F(ReplayTest, AnInstantReplayHasTheLatestPart)
{
    SCOPED_TRACE(m_seed);
    InstantReplayStream stream(2000, Frame(20));
    Record(stream, 900);
    // About 900 / 3 = 300 frames were recorded, so a first frame past 100 shows that the early
    // ones were dropped.
    EXPECT_GT(stream.FirstFrameNumber(), Frame(100));
    ExpectSamePlayback(stream);

    ToySimulation game(Config);
    ReplaySession replay(game, m_events, stream, Config.m_substeps);
    replay.SeekToFrame(stream.FirstFrameNumber());
    // The replay still stands at the oldest frame while 40 * 200 = 8000 bytes are appended, which
    // push out the frames it needs next. It has to stop and say so.
    for (int i = 0; i < 40; ++i)
        stream.WriteFrame(stream.LastFrameNumber() + Frame(1), false, Bytes(200));
    while (replay.AdvanceFrame())
        continue;
    EXPECT_EQ(replay.ReplayState(), ReplaySession::State::Invalid);
    EXPECT_TRUE(m_console.Contains("Replay stream has lost the frame data to advance to!"));
}

TEST_F(ReplayTest, AFileHasTheseBytes)
{
    const RollbackConfig config{
        .m_maxPlayerSlots = 2, .m_maxGameStateBufferCapacity = 4, .m_maxInputStateBufferCapacity = 3};
    RollbackHistory history(config);
    // Frames 12 and 13 carry the same input, and only 12 has it in the file, as 13 repeats
    // nothing. Frame 11 is absent from the file altogether, because nothing changes in it.
    for (int i = 0; i < 4; ++i)
    {
        RollbackFrame& frame = *history.TryAddNewFrame();
        frame.m_frameNumber = Frame(10 + i);
        frame.m_gameStateData.Assign(Bytes{0xA0});
        if (i >= 2)
            frame.m_playerInputData[1].m_data.Assign(Bytes{0xB0, 0xB1});
    }
    history[0].m_playerSlots.AddPlayer("p");
    history[3].m_playerEvents.push_back({PlayerEvent::Remove, {"p", {}, 2, 3}});
    FileReplayStreamWriter writer(Frame(100));
    writer.m_filePath = m_path;
    ReplayRecorder recorder(config, writer);
    recorder.OnSessionStarted(Frame(10));
    recorder.RecordFrames(history, 0, 4);
    recorder.OnSessionEnded();

    Bytes bytes = ReadFile(m_path);
    // The header is 9 bytes: one for the slots, two each for the state and input capacities (4 and
    // 3 here) and four for the length of the metadata. Its lowest byte is enough as long as the
    // sum with 9 stays below 256.
    const std::uint8_t metadata = bytes.at(5);
    const std::uint8_t offset = std::uint8_t(9 + metadata);
    EXPECT_EQ(Bytes(bytes.begin(), bytes.begin() + 9), (Bytes{2, 4, 0, 3, 0, metadata, 0, 0, 0}));
    bytes.erase(bytes.begin(), bytes.begin() + offset);
    // The offset in the trailer counts from the start of the file, although the header is cut off
    // here. The closing 16 is the length of the trailer before it: last frame 13, one whole frame,
    // its number 10 and its offset, four bytes each.
    const Bytes expected = {
        10, 0, 0,    0, 0,                                                                     // frame 10, whole
        1,  0, 0xA0, 0, 1, 'p', 0xFF, 0xFF, 0xFF, 0x7F, 0, 0, 0,      0, 0, 0, 0,  0, 0, 0, 0, //
        12, 0, 0,    0, 2, 2,   2,    0,    0xB0, 0xB1, 3,                                     // the input of slot 1
        13, 0, 0,    0, 1, 1,   1,    1,    'p',  2,    0, 0, 0,      3, 0, 0, 0,  3,          // p leaves
        13, 0, 0,    0, 1, 0,   0,    0,    10,   0,    0, 0, offset, 0, 0, 0, 16, 0, 0, 0};   // trailer
    EXPECT_EQ(bytes, expected);
}

TEST_F(ReplayTest, DamagedFilesAreRefusedOrPlayedWithoutHarm)
{
    SCOPED_TRACE(m_seed);
    FileReplayStreamWriter writer(Frame(10));
    writer.m_filePath = m_path;
    Record(writer, 100);
    const Bytes sound = ReadFile(m_path);
    Bytes slotless = sound;
    slotless[0] = 0;
    Write(slotless);
    EXPECT_THROW(FileReplayStreamReader{m_path}, std::runtime_error);
    Bytes endless = sound; // It says that the match went on for nine days.
    // The last four bytes give the trailer's length, so with a length of 16 it begins 20 bytes
    // before the end.
    const std::size_t trailer = endless.size() - 4 - ByteReader(std::span(sound).last(4)).Read<std::uint32_t>();
    endless[trailer + 2] = 0x7A;
    Write(endless);
    EXPECT_THROW(FileReplayStreamReader{m_path}, std::runtime_error);
    Bytes unmarked = sound;
    constexpr std::string_view Interval = ReplayConfig::FullStateIntervalKey;
    *std::ranges::search(unmarked, Interval).begin() = 'F';
    Write(unmarked);
    EXPECT_THROW(FileReplayStreamReader{m_path}, std::runtime_error);
    for (int i = 0; i < 200; ++i)
    {
        Bytes damaged = sound;
        // Even rounds cut the file short, possibly to nothing, and i % 4 bytes are overwritten
        // besides: round 4 only cuts, round 5 only overwrites one, round 6 does both.
        if (i % 2 == 0)
            damaged.resize(m_random() % sound.size());
        for (int j = 0; j < i % 4 && !damaged.empty(); ++j)
            damaged[m_random() % damaged.size()] = std::uint8_t(m_random());
        Write(damaged);
        try
        {
            FileReplayStreamReader reader(m_path);
            // The game below is built for Config and its number of slots.
            if (reader.Config().m_maxPlayerSlots != Config.m_maxPlayerSlots)
                continue;
            ToySimulation game(Config);
            ReplaySession replay(game, m_events, reader, Config.m_substeps);
            replay.SeekToFrame(Frame(int(m_random() % 40)));
            while (replay.ReplayState() == ReplaySession::State::HasMoreFrames && replay.AdvanceFrame())
                continue;
        }
        catch (const std::runtime_error& error)
        {
            // Other exceptions, such as std::out_of_range, are not caught here and fail the test.
            EXPECT_STREQ(error.what(), "Unable to load replay file! File is corrupted!");
        }
    }
}

TEST_F(ReplayTest, AMatchGoesOnWhenItsRecordingCannotBeWritten)
{
    FileReplayStreamWriter writer(Frame(10));
    writer.m_filePath = "/dev/full";
    Record(writer, 2000);
    // A tick is one sub-step, so 2000 ticks give at least 2000 / 3 = 666 frames.
    EXPECT_GE(m_recorded.m_states.size(), 2000U / unsigned(Config.m_substeps.Count()));
    // One message for the whole match, not one for each write that fails.
    EXPECT_EQ(
        std::ranges::count(m_console.Lines(), Engine::MessageType::Exception, &Engine::ConsoleCapture::Line::m_type),
        1);
}

TEST_F(ReplayTest, TheRunnerPlaysInRealTimeUntilTheEnd)
{
    using namespace std::chrono_literals;
    FileReplayStreamWriter writer(Frame(20));
    writer.m_filePath = m_path;
    Record(writer, 90);
    ToySimulation game(Config);
    ReplayRunner runner(game, m_events, 100, Config.m_substeps);
    std::string modes;
    runner.OnPlayModeChanged().Add([&](bool plays) { modes += plays ? "play " : "pause "; });
    runner.Play();
    EXPECT_FALSE(runner.IsPlaying());

    runner.LoadReplay(std::make_unique<FileReplayStreamReader>(m_path));
    ASSERT_TRUE(runner.Seek(Frame(3)));
    runner.Play();
    for (int i = 0; i < 10; ++i)
    {
        m_time->Advance(100ms);
        m_application.Step();
    }
    // A sub-step lasts 100 / 3 = 33 ms. Frame 3 begins at sub-step 9, and the 1000 ms that went by
    // hold 30 more with 10 ms left over, which makes 39 * 33 + 10 = 1297.
    EXPECT_EQ(runner.CurrentSubstepFrameNumber(), SubFrame(9 + 30));
    EXPECT_EQ(runner.SimTime(), 39 * 33 + 10);
    runner.Pause();
    m_time->Advance(1s);
    m_application.Step();
    EXPECT_EQ(runner.CurrentSubstepFrameNumber(), SubFrame(39));

    runner.Play();
    // Three seconds are 90 sub-steps, enough to run from sub-step 39 past the end of a recording
    // of 90 ticks.
    for (int i = 0; i < 30; ++i)
    {
        m_time->Advance(100ms);
        m_application.Step();
    }
    EXPECT_EQ(runner.CurrentFrameNumber(), runner.LastFrameNumber());
    // The Play without a replay leaves no entry, and the last pause is the runner's own, on
    // reaching the end.
    EXPECT_EQ(modes, "play pause play pause ");
}
