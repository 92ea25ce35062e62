#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/scenes/AssetSource.h"
#include "game/bots/BotReplay.h"
#include "game/bots/RIROBotRecorder.h"

#include <filesystem>

#include <gtest/gtest.h>

using namespace Game;
using InputType = PlayerInput::InputType;

namespace
{

BotKeyFrame KeyFrame(int frame, InputType type, int subFrame)
{
    BotKeyFrame keyFrame{Frame(frame), {}};
    keyFrame.m_input.m_type = type;
    keyFrame.m_input.m_subFrame = SubFrame(subFrame);
    return keyFrame;
}

BotRecording Record(std::initializer_list<BotKeyFrame> keyFrames)
{
    BotRecording recording;
    recording.SetKeyFrames({keyFrames.begin(), keyFrames.size()});
    return recording;
}

TEST(BotReplay, PausesBeforeShots)
{
    struct Expected
    {
        int m_frame;
        InputType m_type;
        int m_subFrame;

        bool operator==(const Expected&) const = default;
    };
    const auto play = [](const BotReplay& bot, float timeMultiplier, std::uint32_t seed)
    {
        std::vector<Expected> played;
        for (int frame = -5; frame < 100; ++frame)
            if (const PlayerInput input = bot.GetInputAtFrame(Frame(frame), timeMultiplier, seed);
                input.m_type != InputType::Idle)
                played.push_back(
                    {frame, input.m_type, input.m_type == InputType::Correction ? 0 : int(input.m_subFrame)});
        return played;
    };
    const BotReplay bot(Record(
        {KeyFrame(100, InputType::Hit, 603), KeyFrame(104, InputType::Correction, 627),
         KeyFrame(120, InputType::Hit, 722), KeyFrame(130, InputType::Goal, 781)}));
    using enum InputType;
    const std::vector<Expected> asRecorded = {{3, Hit, 15}, {6, Correction, 0}, {23, Hit, 134}, {33, Goal, 193}};

    EXPECT_EQ(play(bot, 0.5F, 123456789), asRecorded);
    EXPECT_EQ(
        play(bot, 1.5F, 123456789),
        (std::vector<Expected>{{13, Hit, 75}, {16, Correction, 0}, {41, Hit, 242}, {51, Goal, 301}}));
    // This bot is the first to begin.
    EXPECT_EQ(
        play(bot, 1.5F, 1), (std::vector<Expected>{{3, Hit, 15}, {6, Correction, 0}, {31, Hit, 182}, {41, Goal, 241}}));

    const BotReplay swimmer(Record({KeyFrame(7, Drowned, 42), KeyFrame(9, Drowned, 54)}));
    EXPECT_EQ(play(swimmer, 2, 5), (std::vector<Expected>{{3, Drowned, 12}, {5, Drowned, 24}}));
    EXPECT_TRUE(play(BotReplay(BotRecording()), 2, 5).empty());
}

TEST(BotRecording, KeepsItsFileFormat)
{
    BotRecording recording = Record({KeyFrame(258, InputType::Ready, 0)});
    recording.m_header = {"1.0", "L", 2, 1, 300};
    const std::string file("\x03\x31\x2E\x30\x01\x4C\x02\x00\x01\x00\x2C\x01\x02\x01\x03", 15);
    EXPECT_EQ(recording.Write(), file);
    EXPECT_EQ(BotRecording::Read(file).Write(), file);

    recording.m_header.m_levelId = std::string(300, 'x');
    EXPECT_EQ(BotRecording::Read(recording.Write()).m_header.m_levelId, recording.m_header.m_levelId);

    for (std::size_t size = 0; size < 12; ++size)
        EXPECT_THROW(BotRecording::Read(file.substr(0, size)), std::overflow_error);
    EXPECT_THROW(BotRecording::Read(std::string(20, '\xFF')), std::overflow_error);
}

TEST(BotRecorder, WritesWhatLedToTheGoal)
{
    const std::filesystem::path folder =
        std::filesystem::path(testing::TempDir()) / ("bots" + std::to_string(getpid()));
    Engine::Application application({.m_persistentFolder = folder});
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;

    RIROBotRecorder recorder;
    recorder.AddInput(Frame(1), KeyFrame(0, InputType::Hit, 1).m_input);
    recorder.StartRecording({"1.0", "LEVEL", 4, 7});
    EXPECT_EQ(recorder.RecordingIndex(), 7);
    recorder.AddInput(Frame(2), KeyFrame(0, InputType::Ready, 0).m_input);
    recorder.AddInput(Frame(9), KeyFrame(0, InputType::Drowned, 50).m_input);
    recorder.AddInput(Frame(9), KeyFrame(0, InputType::Hit, 51).m_input);
    recorder.AddInput(Frame(10), PlayerInput());
    recorder.AddInput(Frame(30), KeyFrame(0, InputType::Goal, 180).m_input);
    EXPECT_EQ(recorder.RecordingIndex(), -1);

    const std::optional<std::string> file = Engine::FolderSource(folder).Read("LEVEL+4+7.bot");
    std::filesystem::remove_all(folder);
    ASSERT_TRUE(file);
    const BotRecording recording = BotRecording::Read(*file);
    EXPECT_EQ(recording.m_header.m_frameFinished, 30);
    const std::vector<BotKeyFrame> keyFrames = recording.GetKeyFrames();
    ASSERT_EQ(keyFrames.size(), 2);
    EXPECT_EQ(keyFrames[0].m_frame, Frame(9));
    EXPECT_EQ(keyFrames[0].m_input.m_type, InputType::Hit);
    EXPECT_EQ(keyFrames[1].m_input.m_subFrame, SubFrame(180));
}

} // namespace
