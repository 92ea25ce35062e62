/*
 * Listens to the audio system through a loopback device, which hands over its samples when asked,
 * so loudness can be measured without a sound card. WriteBank makes a bank of four events around
 * one generated tone; the fixture loads it, After steps the clock, the application and the device
 * together and returns the peaks of the last frame. Tests compare peaks with one another more
 * often than with fixed numbers. The last two use a device running in real time and none at all.
 */
#include "engine/application/Application.h"
#include "engine/audio/Audio.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/openal/OpenAlDevice.h"
#include "engine/bundles/AssetBundle.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/time/ClockSource.h"

#include <cmath>
#include <cstdlib>
#include <fstream>
#include <thread>

#include <gtest/gtest.h>

using namespace Engine;
using namespace std::chrono_literals;

namespace
{

// Not the machine's card.
const int s_card = setenv("ALSOFT_DRIVERS", "null", 1);

constexpr int SamplesPerSecond = 8000;
// 160 samples on each side, for the 20 ms that After steps at a time.
constexpr std::size_t SamplesInFrame = SamplesPerSecond / 50;

// Writes the bytes as they lie in memory, which fits a WAV file on a little-endian machine. The
// caller's cast decides the width.
template<class T>
void Append(std::string& bytes, T value)
{
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// A WAV file with a second of a tone.
std::string MakeTone()
{
    std::string samples;
    // Half of full scale, at about 382 Hz (0.3 * 8000 / 2π).
    for (int i = 0; i < SamplesPerSecond; ++i)
        Append(samples, std::int16_t(16384 * std::sin(float(i) * 0.3F)));
    std::string file = "RIFF";
    // What follows this field besides the samples: 4 bytes of "WAVE", 24 of the format and 8 to
    // head the data.
    Append(file, std::uint32_t(36 + samples.size()));
    file += "WAVEfmt ";
    Append(file, std::uint32_t(16));
    // The two rates are 32 bits wide, written as a low half and a high half of 0. So 2 *
    // SamplesPerSecond has to stay below 65536.
    for (const int value : {1, 1, SamplesPerSecond, 0, 2 * SamplesPerSecond, 0, 2, 16}) // 16 bits, mono.
        Append(file, std::uint16_t(value));
    file += "data";
    Append(file, std::uint32_t(samples.size()));
    return file + samples;
}

std::filesystem::path WriteBank()
{
    // Made on the first call only; later calls return the same path. It uses an application of its
    // own, which has ended before any test goes on.
    static const std::filesystem::path s_file = []
    {
        Application application;
        const std::string bank = application.Do(
            []
            {
                auto& made = Asset::Create<AudioBank>();
                const AudioEvent tone{
                    .m_path = "event:/SFX/Tone",
                    .m_id = {1, 1},
                    .m_bus = "bus:/SFX",
                    .m_clip = "Tone.wav",
                    .m_seconds = 1};
                AudioEvent placed = tone;
                placed.m_path = "event:/SFX/Placed";
                placed.m_id = {1, 2};
                placed.m_reach = 10;
                AudioEvent loop = tone;
                loop.m_path = "event:/Music/Loop";
                loop.m_id = {1, 3};
                loop.m_bus = "bus:/Music";
                loop.m_isLooping = true;
                loop.m_fadeOut = 0.5F;
                // Has no clip: it is there for what it does to the music bus while it plays.
                AudioEvent snapshot{.m_path = "event:/NoMusic", .m_id = {1, 4}, .m_bus = "bus:/"};
                snapshot.m_isLooping = true;
                snapshot.m_silencedBus = "bus:/Music";
                made.m_events = {tone, placed, loop, snapshot};
                return AssetBundle::Write({{"Bank.json", WriteObjectFile(made)}, {"Tone.wav", MakeTone()}});
            });
        const std::filesystem::path file = testing::TempDir() + "audio_tests.bank";
        std::ofstream(file, std::ios::binary) << bank;
        return file;
    }();
    return s_file;
}

struct Heard
{
    float m_left = 0;
    float m_right = 0;
};

class AudioTest : public testing::Test
{
protected:
    // Loading ends in later steps, which is why the tests begin with After(100ms).
    AudioTest() { m_audio.LoadBank(WriteBank()); }

    // Steps the application for a time, and tells how loud the last frame was.
    Heard After(std::chrono::milliseconds time)
    {
        // Left and right take turns. Each frame overwrites the one before, so only the last is
        // measured.
        std::array<float, 2 * SamplesInFrame> samples{};
        for (; time > 0ms; time -= 20ms)
        {
            // Step comes before Render, so what a test has just changed is heard in the same
            // frame.
            m_clock->Advance(20ms);
            m_application.Step();
            m_device->Render(samples);
        }
        Heard heard;
        for (std::size_t i = 0; i < samples.size(); i += 2)
        {
            heard.m_left = std::max(heard.m_left, std::abs(samples[i]));
            heard.m_right = std::max(heard.m_right, std::abs(samples[i + 1]));
        }
        return heard;
    }

    Sound Start(std::string_view path)
    {
        Sound sound = m_audio.Create(m_audio.IdOf(path));
        sound.Start();
        return sound;
    }

    // The order counts: the application takes clock and device, and Audio::Current needs the scope
    // above it.
    std::shared_ptr<VirtualClockSource> m_clock = std::make_shared<VirtualClockSource>();
    std::shared_ptr<OpenAlDevice> m_device = OpenAlDevice::OpenLoopback(SamplesPerSecond);
    Application m_application{{.m_clock = m_clock, .m_audio = m_device, .m_repeatable = true}};
    Context::Scope m_current{m_application.GetContext()};
    Audio& m_audio = Audio::Current();
};

} // namespace

TEST_F(AudioTest, PlaysASoundToItsEndThoughNobodyKeepsIt)
{
    After(100ms);
    ASSERT_TRUE(m_audio.AreBanksLoaded());
    m_audio.PlayOneShot(m_audio.IdOf("event:/SFX/Tone"));
    // 0.9 s into a tone of 1 s; the next 200 ms go past its end.
    const float loud = After(900ms).m_left;
    EXPECT_GT(loud, 0.2F);
    EXPECT_LT(After(200ms).m_left, 0.001F);
}

TEST_F(AudioTest, ManySoundsAtOnceStayWithinTheLoudest)
{
    After(100ms);
    // Eight equal tones in step, each peaking at half of full scale, would add up to 4; the output
    // has to stay within 1.
    for (int i = 0; i < 8; ++i)
        m_audio.PlayOneShot(m_audio.IdOf("event:/SFX/Tone"));
    const float loud = After(500ms).m_left;
    EXPECT_GT(loud, 0.8F);
    EXPECT_LE(loud, 1.0F);
}

TEST_F(AudioTest, BusesSetTheVolumeOfAllBelowThem)
{
    After(100ms);
    // The returned handle is dropped at once, and the loop plays on.
    Start("event:/Music/Loop");
    const float full = After(100ms).m_left;
    AudioBus& master = m_audio.Bus("bus:/");
    AudioBus& music = m_audio.Bus("bus:/Music");

    master.SetVolume(0.5F);
    music.SetVolume(0.5F);
    m_audio.Bus("bus:/SFX").SetVolume(0);
    // 0.5 of the master times 0.5 of the music is a quarter; the effects bus at 0 has no part in
    // it.
    EXPECT_NEAR(After(100ms).m_left, full / 4, full / 50);
    master.SetMuted(true);
    EXPECT_LT(After(100ms).m_left, 0.001F);
    master.SetMuted(false);
    Sound snapshot = Start("event:/NoMusic");
    EXPECT_LT(After(100ms).m_left, 0.001F);
    snapshot.Stop(Sound::Ending::AtOnce);
    // Neither muting nor the snapshot touched the volumes that were set, so the quarter is back.
    EXPECT_NEAR(After(100ms).m_left, full / 4, full / 50);
}

TEST_F(AudioTest, APlacedSoundFollowsItsObject)
{
    After(100ms);
    GameObject& listener = GameObject::Create("Camera");
    listener.AddComponent<AudioListener>();
    listener.GetTransform().SetRotation(AngleAxis(90, Vector3::Up)); // Looks along x, with -z to the right.
    GameObject& wall = GameObject::Create("Wall");
    wall.GetTransform().SetPosition({0, 0, -5});
    const Sound sound = m_audio.PlayOneShotAttached(m_audio.IdOf("event:/SFX/Placed"), wall);
    const Heard right = After(200ms);
    EXPECT_GT(right.m_right, 5 * right.m_left);

    wall.GetTransform().SetPosition({0, 0, 40});
    const Heard farLeft = After(200ms);
    EXPECT_GT(farLeft.m_left, 5 * farLeft.m_right);
    // At 5 the wall was within the reach of 10 and at full volume; at 40 it is down to 10 / 40.
    EXPECT_NEAR(farLeft.m_left, right.m_right / 4, right.m_right / 20); // Four times its reach away.
    DestroyImmediate(&wall);
    // The sound outlives its object and stays about where that was last. 600 ms of its second have
    // passed.
    EXPECT_GT(After(200ms).m_left, farLeft.m_left / 2);
    EXPECT_TRUE(sound.IsPlaying());
}

TEST_F(AudioTest, StopsWithAFadeAndStartsAgain)
{
    After(100ms);
    Sound music = Start("event:/Music/Loop");
    const float full = After(2000ms).m_left; // It goes round.
    music.Stop();
    // 260 of the 500 ms of fading leave about half. Until the fade is over the sound still counts
    // as playing.
    const float fading = After(260ms).m_left;
    EXPECT_GT(fading, full * 0.3F);
    EXPECT_LT(fading, full * 0.7F);
    EXPECT_TRUE(music.IsPlaying());
    After(300ms);
    EXPECT_FALSE(music.IsPlaying());

    music.Start();
    // Starting again brings back the full volume, not what the fade had left.
    EXPECT_NEAR(After(100ms).m_left, full, full / 50);
    music.Stop(Sound::Ending::AtOnce);
    EXPECT_FALSE(music.IsPlaying());
    EXPECT_LT(After(100ms).m_left, 0.001F);
}

TEST_F(AudioTest, APhonePutAsideHoldsItsSounds)
{
    After(100ms);
    Sound sound = Start("event:/SFX/Tone");
    After(500ms);
    m_application.Pause(true);
    EXPECT_LT(After(1000ms).m_left, 0.001F);
    // Set before the application goes on, so that the sound's own pause alone has to keep it
    // silent.
    sound.SetPaused(true);
    m_application.Pause(false);
    EXPECT_LT(After(1000ms).m_left, 0.001F);
    sound.SetPaused(false);
    // Pauses use up nothing of the tone: 500 + 400 ms are still within its second, and 200 more
    // are not.
    EXPECT_GT(After(400ms).m_left, 0.2F);
    After(200ms);
    EXPECT_FALSE(sound.IsPlaying());
}

TEST_F(AudioTest, MusicGoesOnWithTheNextSoundCard)
{
    After(100ms);
    const Sound music = Start("event:/Music/Loop");
    const Sound tone = Start("event:/SFX/Tone");
    After(100ms);
    m_device->Reconnect();
    After(40ms);
    // A tone cut off by the change is over, while the loop is taken up again.
    EXPECT_FALSE(tone.IsPlaying());
    EXPECT_GT(After(100ms).m_left, 0.1F);
    Start("event:/SFX/Tone");
    After(1200ms);
    EXPECT_TRUE(music.IsPlaying());
}

// A real one, as far as that goes: a loopback device never rests.
TEST(OpenAlDevice, ACardThatHasRestedPlaysOn)
{
    const std::shared_ptr<OpenAlDevice> device = OpenAlDevice::Open();
    ASSERT_TRUE(device);
    // Ten times the pitch makes the tone last 0.1 s, so it would end within the 200 ms below if
    // the pause did not hold it.
    const auto voice = device->Play(device->MakeClip(MakeTone()), {.m_pitch = 10});
    device->SetPaused(true);
    std::this_thread::sleep_for(200ms);
    EXPECT_FALSE(voice->HasEnded());
    device->SetPaused(false);
    // Gives up after about 5 s rather than waiting for ever.
    for (int i = 0; i < 500 && !voice->HasEnded(); ++i)
        std::this_thread::sleep_for(10ms);
    EXPECT_TRUE(voice->HasEnded());
}

TEST(Audio, GoesOnAsUsualWithoutADevice)
{
    const auto clock = std::make_shared<VirtualClockSource>();
    Application application({.m_clock = clock, .m_repeatable = true});
    const Context::Scope current(application.GetContext());
    const ConsoleCapture console;
    Audio& audio = Audio::Current();
    // A missing bank is reported on the console and does not keep the next from loading.
    audio.LoadBank("nowhere.bank");
    audio.LoadBank(WriteBank());
    EXPECT_FALSE(audio.AreBanksLoaded());
    application.Step();
    application.Step();
    EXPECT_TRUE(audio.AreBanksLoaded());
    EXPECT_TRUE(console.Contains("nowhere.bank"));

    const Sound sound = audio.PlayOneShot(audio.IdOf("event:/SFX/Tone"));
    // Without a device the clock alone decides: a tone of 1 s plays at 0.9 s and is over at 1.1 s.
    clock->Advance(900ms);
    application.Step();
    EXPECT_TRUE(sound.IsPlaying());
    clock->Advance(200ms);
    application.Step();
    EXPECT_FALSE(sound.IsPlaying());

    EXPECT_FALSE(audio.IdOf("event:/SFX/Nothing").IsValid());
    // An id that is not valid gives an empty sound.
    EXPECT_FALSE(audio.PlayOneShot({}));
}
