/*
 * Checks how notes are read and how scores sound, by measuring the samples that Play gives.
 * ScoreOf makes a score with one part and one layer, and LevelAt measures a frequency in its
 * samples. The last test needs no synthesis: it opens the built sound bank and looks for an event
 * for each sound of a match.
 */
#include "engine/application/Application.h"
#include "engine/audio/AudioBank.h"
#include "engine/bundles/AssetBundle.h"
#include "engine/text/Format.h"
#include "game/match/EffectEvents.h"
#include "tools/make_sounds/synthesis/Synthesiser.h"

#include <cmath>
#include <complex>
#include <filesystem>
#include <numbers>

#include <gtest/gtest.h>

using namespace Tools;

namespace
{

constexpr float MiddleA = 440;

class SynthesisTest : public testing::Test
{
protected:
    static Score& ScoreOf(Layer layer, std::vector<std::string> notes)
    {
        auto& instrument = Engine::Asset::Create<Instrument>();
        instrument.m_layers = {layer};
        auto& score = Engine::Asset::Create<Score>();
        score.m_parts = {{.m_instrument = &instrument, .m_notes = std::move(notes)}};
        return score;
    }

    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
};

// How much of a frequency there is, within a few Hertz.
float LevelAt(float frequency, const std::vector<float>& samples)
{
    // One term of a discrete Fourier transform. It is not divided by the number of samples, so
    // only recordings of the same length compare.
    std::complex<float> sum;
    for (std::size_t i = 0; i < samples.size(); ++i)
        sum += samples[i] * std::polar(1.0F, -2 * std::numbers::pi_v<float> * frequency * float(i) / SamplesPerSecond);
    return std::abs(sum);
}

} // namespace

TEST_F(SynthesisTest, ReadsNotes)
{
    const auto read = [](std::vector<std::string> lines)
    {
        std::string text;
        const NoteList list = NoteList::Read(lines);
        for (const Note& note : list.m_notes)
            text += Engine::Format("{0}@{1}x{2} ", note.m_pitch, note.m_step, note.m_length);
        return text + Engine::Format("of {0}", list.m_steps);
    };
    // A dot is a silent step and the bar takes none, so the notes start at steps 0, 2 and 3 of 4.
    EXPECT_EQ(read({"C4 . F#3 | A5"}), "60@0x1 54@2x1 81@3x1 of 4");
    // The first '_' holds both notes for a second step; the one after the dot adds only silence.
    // The next line goes on at step 4, where '2x' plays G4 twice.
    EXPECT_EQ(read({"C4+E4! _ . _", "2x G4?"}), "60@0x2 64@0x2 67@4x1 67@5x1 of 6");
    for (const char* fault : {"H4", "C", "E#x", "ax C4", "C4++E4", "!"})
        EXPECT_THROW(read({fault}), std::runtime_error) << fault;
}

TEST_F(SynthesisTest, PlaysInTune)
{
    for (const Wave wave : {Wave::Sine, Wave::Triangle, Wave::Square, Wave::Saw, Wave::String})
    {
        const Recording played = Play(ScoreOf({.m_wave = wave, .m_decay = 2}, {"A4"}));
        const float inTune = LevelAt(MiddleA, played[0]);
        for (const float off : {0.99F, 1.01F})
            EXPECT_GT(inTune, 2 * LevelAt(MiddleA * off, played[0])) << Engine::EnumToText(wave);
    }
}

TEST_F(SynthesisTest, ALoopEndsInItsBeginning)
{
    Score& score = ScoreOf({.m_decay = 2}, {". . . A4"});
    score.m_isLooping = true;
    const Recording loop = Play(score);
    ASSERT_EQ(loop[0].size(), SamplesPerSecond); // Four steps of half a beat, at 120 beats a minute.
    // The note starts at 0.75 seconds and rings past the end, so its rest has to be heard in the
    // first tenth of a second.
    EXPECT_GT(LevelAt(MiddleA, {loop[0].begin(), loop[0].begin() + SamplesPerSecond / 10}), 100);
    EXPECT_NEAR(loop[0].front(), loop[0].back(), 0.05F);

    score.m_parts.push_back(score.m_parts[0]);
    score.m_parts.back().m_notes = {"3x A4"};
    // The new part has 3 steps and the other 4, so they cannot loop together.
    EXPECT_THROW(Play(score), std::runtime_error);
}

TEST_F(SynthesisTest, HoldsPeaksDownWhereARecipeWantsMoreThanTheyAllow)
{
    Score& score = ScoreOf({.m_decay = 0.1F}, {"A4"});
    score.m_loudness = LoudnessOf(Play(score)) + 5;
    const Recording louder = Play(score);
    EXPECT_GE(LoudnessOf(louder), score.m_loudness);
    EXPECT_LT(*std::ranges::max_element(louder[0]), 0.9F);
}

TEST(Sounds, ThereIsOneForEachThatAMatchAsksFor)
{
    // The bank is looked for beside the folder that holds the running test program, not inside it.
    const std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    const auto* bank = Engine::AssetBundle::Open(folder / "streaming_assets/Sounds.bank")
                           ->LoadAsset<Engine::AudioBank>(Engine::AudioBank::AssetName);
    // The slash before the name keeps a longer name with the same ending from matching.
    for (const auto& [name, type] : Engine::NamesBetween<Game::AudioType::HitWall, Game::AudioType::DirtSurface>())
        EXPECT_TRUE(std::ranges::any_of(
            bank->m_events, [name](const Engine::AudioEvent& event)
            { return event.m_path.starts_with("event:/SFX/") && event.m_path.ends_with("/" + std::string(name)); }))
            << name;
}
