/*
 * Plays a score into samples for one or two sides. A performance reads the notes of all parts
 * first, mixes each note into the recording, adds the room, sets the peak, trims the end and at
 * last raises the loudness. A note is the sum of its instrument's layers, each an oscillator
 * through a filter and an envelope. One generator of chance serves the whole performance in the
 * order of play, so a changed note may also alter the chance in those after it.
 */
#include "tools/make_sounds/synthesis/Synthesiser.h"

#include "engine/text/Format.h"
#include "tools/make_sounds/synthesis/Oscillator.h"
#include "tools/make_sounds/synthesis/Room.h"
#include "tools/make_sounds/synthesis/StateFilter.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <span>

namespace Tools
{

namespace
{

constexpr float Rate = SamplesPerSecond;
constexpr float MiddleC = 261.626F;
constexpr float Silence = 0.0004F;
constexpr float DecibelsToSilence = 6.9F; // As a power of e: a thousandth.

float FrequencyOf(int pitch)
{
    // Each 12 semitones double it: pitch 69 is 261.626 * 2^(9 / 12), about 440 Hz.
    return MiddleC * std::exp2(float(pitch - 60) / 12);
}

// ---- A note --------------------------------------------------------------------------------------------------------

// How loud a layer is from its start on.
class Envelope
{
public:
    // The decay goes by the root of the pitch: two octaves above middle C it takes half as long,
    // two below twice. An attack lasts at least one sample, which also keeps the division from
    // zero.
    Envelope(const Layer& layer, float frequency, float seconds)
        : m_rise(1 / std::max(layer.m_attack * Rate, 1.0F)),
          m_decay(FactorFor(layer.m_decay * std::clamp(std::sqrt(MiddleC / frequency), 0.4F, 2.0F))),
          m_release(FactorFor(layer.m_release)),
          m_samplesToRelease(std::size_t(seconds * Rate))
    {
    }

    float Next()
    {
        // The decay waits until the attack is over, but the release doesn't: a note may end while
        // it still rises.
        if (m_attack < 1)
            m_attack = std::min(m_attack + m_rise, 1.0F);
        else
            m_level *= m_decay;
        if (m_samplesToRelease > 0)
            --m_samplesToRelease;
        else
            m_level *= m_release;
        // Squared, the attack starts gently.
        return m_attack * m_attack * m_level;
    }

    // Looks at the level without the attack, else a layer would be over before its first sample.
    bool HasEnded() const { return m_level < Silence; }

private:
    // What the level is multiplied by at each sample, so that it falls to a thousandth in the
    // given time. Silence lies lower still, so a decay of 1 second is heard for about 1.13. For 0
    // seconds the factor 1 leaves the level as it is.
    static float FactorFor(float seconds) { return seconds > 0 ? std::exp(-DecibelsToSilence / (seconds * Rate)) : 1; }

    float m_attack = 0;
    float m_level = 1;
    float m_rise;
    float m_decay;
    float m_release;
    std::size_t m_samplesToRelease;
};

// How far off its pitch a layer is.
float BendAt(const Layer& layer, float time)
{
    // The bend slows down as it nears the pitch: from -12 semitones, half the time brings it to
    // -3.
    const float left = std::max(1 - time / layer.m_bendTime, 0.0F);
    const float vibrato = layer.m_vibrato * std::sin(2 * std::numbers::pi_v<float> * layer.m_vibratoRate * time);
    return layer.m_bend * left * left + vibrato;
}

float CutoffAt(const Layer& layer, float time)
{
    if (layer.m_cutoffEnd <= 0)
        return layer.m_cutoff;
    const float way = std::min(time / layer.m_cutoffTime, 1.0F);
    // Moves by equal ratios in equal times, as pitch is heard: from 1000 to 4000 Hz, it is at 2000
    // halfway.
    return layer.m_cutoff * std::pow(layer.m_cutoffEnd / layer.m_cutoff, way);
}

// Without either, the level would stay at 1 and the loop of PlayLayer would go on for ever.
void CheckThatItEnds(const Layer& layer)
{
    if (layer.m_decay <= 0 && layer.m_release <= 0)
        throw std::runtime_error("An instrument needs a decay or a release, to end at all");
}

// Adds one layer of a note to the samples, which grow as needed.
void PlayLayer(
    const Layer& layer, float pitch, float volume, float seconds, Engine::Random& random, std::vector<float>& to)
{
    constexpr std::size_t SamplesBetweenChanges = 32;
    CheckThatItEnds(layer);
    const float frequency = pitch * layer.m_ratio;
    // Takes the note's pitch, not the layer's, so that m_ratio doesn't change how fast a layer
    // dies away.
    Envelope envelope(layer, pitch, seconds);
    Oscillator oscillator(layer.m_wave, frequency, Rate, random);
    StateFilter filter;
    float step = 0;
    // Only moves the layer's place. Its envelope starts with it, so a delayed layer also ends that
    // much later.
    const auto start = std::size_t(layer.m_delay * Rate);
    for (std::size_t i = 0; !envelope.HasEnded(); ++i)
    {
        // Bend and cutoff change slowly, so they are worked out once in 32 samples. The first time
        // is at 0, before the filter is used.
        if (i % SamplesBetweenChanges == 0)
        {
            const float time = float(i) / Rate;
            step = frequency / Rate * std::exp2(BendAt(layer, time) / 12);
            filter.Tune(CutoffAt(layer, time), layer.m_resonance, Rate);
        }
        // Layers share the samples. A shorter one after a longer one is mixed in without growing
        // them.
        if (start + i >= to.size())
            to.resize(start + i + SamplesBetweenChanges);
        to[start + i] += volume * layer.m_level * envelope.Next() * filter.Next(oscillator.Next(step), layer.m_filter);
    }
}

std::vector<float>
PlayNote(const Instrument& instrument, float pitch, float volume, float seconds, Engine::Random& random)
{
    std::vector<float> samples;
    for (const Layer& layer : instrument.m_layers)
        PlayLayer(layer, pitch, volume, seconds, random, samples);
    return samples;
}

// ---- A score -------------------------------------------------------------------------------------------------------

class Performance
{
public:
    // The score is kept by reference and must outlive the performance. All parts are read before
    // one is played, because a loop is as long as its longest part and each part must fit into it.
    explicit Performance(const Score& score) : m_score(score)
    {
        for (const Part& part : score.m_parts)
        {
            m_notes.push_back(NoteList::Read(part.m_notes));
            m_beats = std::max(m_beats, part.m_delay + part.m_step * float(m_notes.back().m_steps));
        }
        if (score.m_isLooping)
            for (auto& side : m_recording)
                side.resize(std::size_t(SecondsOf(m_beats) * Rate));
    }

    // Good for one call, as it gives the recording away. The order matters: the room's tail must
    // be there before the end is trimmed, and trimming measures silence against a peak already
    // set.
    Recording Play()
    {
        for (std::size_t i = 0; i < m_notes.size(); ++i)
            PlayPart(m_score.m_parts[i], m_notes[i]);
        if (!m_score.m_isStereo)
            m_recording[1].clear();
        for (int side = 0; side < 2; ++side)
            AddWalls(m_recording[std::size_t(side)], side);
        Finish();
        MakeLouder();
        return std::move(m_recording);
    }

private:
    float SecondsOf(float beats) const { return beats * 60 / m_score.m_tempo; }

    void PlayPart(const Part& part, const NoteList& notes)
    {
        const float length = part.m_step * float(notes.m_steps);
        // In a loop of 16 beats, a part of 4 plays 4 times, or twice with a delay of 8. In a loop
        // of 6 it would play 1.5 times, which is refused; the tolerance is for rounding.
        const float repeats = m_score.m_isLooping ? (m_beats - part.m_delay) / length : 1;
        const auto times = int(std::lround(repeats));
        if (std::abs(repeats - float(times)) > 0.01F)
            throw std::runtime_error(
                Engine::Format("A part of {0} beats doesn't fit into a loop of {1}", length, m_beats));
        for (int time = 0; time < times; ++time)
            for (const Note& note : notes.m_notes)
                PlayNoteOf(part, note, part.m_delay + float(time) * length);
    }

    void PlayNoteOf(const Part& part, const Note& note, float firstBeat)
    {
        if (!part.m_instrument)
            throw std::runtime_error("A part has no instrument");
        // At 120 beats a minute, a step of half a beat lasts 0.25 seconds; a swing of 0.2 brings
        // steps 1, 3, 5 and so on 0.05 seconds late.
        const float swing = note.m_step % 2 == 1 ? m_score.m_swing : 0;
        const float time =
            SecondsOf(firstBeat + part.m_step * (float(note.m_step) + swing)) + part.m_looseness * m_random.Value();
        const float human = m_random.Range(0.94F, 1.0F);
        const std::vector<float> samples = PlayNote(
            *part.m_instrument, FrequencyOf(note.m_pitch + part.m_transpose), part.m_volume * note.m_volume * human,
            SecondsOf(part.m_step * float(note.m_length)), m_random);

        // Keeps the power the same from left to right: in the middle both sides get 1, and at the
        // far left the left one gets 1.41 and the right one nothing.
        const float angle = (part.m_pan + 1) * std::numbers::pi_v<float> / 4;
        const float centre = std::numbers::sqrt2_v<float>;
        Add(m_recording[0], samples, time, m_score.m_isStereo ? centre * std::cos(angle) : 1);
        if (m_score.m_isStereo)
            Add(m_recording[1], samples, time, centre * std::sin(angle));
    }

    // What is too long for a loop goes on at its beginning.
    void Add(std::vector<float>& side, const std::vector<float>& samples, float time, float volume) const
    {
        auto place = std::size_t(time * Rate);
        if (!m_score.m_isLooping)
            side.resize(std::max(side.size(), place + samples.size()));
        // In a loop of 1000 samples, a note begun at 990 goes on at 0 after ten. Outside loops the
        // side has just been made long enough, and the remainder changes nothing.
        for (const float sample : samples)
            side[place++ % side.size()] += volume * sample;
    }

    void AddWalls(std::vector<float>& side, int index) const
    {
        if (m_score.m_room <= 0 || side.empty())
            return;
        const std::size_t length = side.size();
        if (!m_score.m_isLooping)
        {
            // A second for the echoes to die away in; Finish cuts off what stays silent.
            side.resize(length + SamplesPerSecond);
            AddRoom(side, m_score.m_room, index);
            return;
        }
        // The second time round, the first one still hangs in the room.
        const std::vector<float> once = side;
        side.insert(side.end(), once.begin(), once.end());
        AddRoom(side, m_score.m_room, index);
        side.erase(side.begin(), side.begin() + std::ptrdiff_t(length));
    }

    void Finish()
    {
        constexpr std::size_t FadeOut = SamplesPerSecond / 100;
        float peak = 0;
        for (const auto& side : m_recording)
            for (const float sample : side)
                peak = std::max(peak, std::abs(sample));
        // Also keeps the division below from zero.
        if (peak <= 0)
            throw std::runtime_error("There is nothing to hear");
        Amplify(Loudest / peak);
        // A loop keeps its exact length, and its end must run into its beginning without a fade.
        if (m_score.m_isLooping)
            return;

        std::size_t end = 0;
        // The second side starts looking where the first one ended, so the end is that of the
        // longer one and both sides keep the same length.
        for (const auto& side : m_recording)
            for (std::size_t i = end; i < side.size(); ++i)
                if (std::abs(side[i]) > 2 * Silence)
                    end = i + 1;
        for (auto& side : m_recording)
        {
            side.resize(std::min(side.size(), end));
            // The last sample is multiplied by 0 and those before it by ever more, so the cut
            // doesn't click.
            for (std::size_t i = 0; i < std::min(FadeOut, side.size()); ++i)
                side[side.size() - 1 - i] *= float(i) / float(FadeOut);
        }
    }

    // Short peaks leave no room for the rest. They are held down until the sound can be as loud as its recipe wants.
    void MakeLouder()
    {
        constexpr int MostRounds = 8;
        // Holding the peaks down takes away some of the loudness just gained, so it goes in
        // rounds. If the last one still falls short, the sound stays as it is, and making its
        // event fails.
        for (int round = 0; round < MostRounds; ++round)
        {
            const float missing = m_score.m_loudness - LoudnessOf(m_recording);
            if (missing <= 0)
                return;
            // The extra 0.1 decibels aim past the goal, or the rounds would only creep up to it. 6
            // missing decibels make a factor of about 2.02.
            Amplify(std::pow(10.0F, (missing + 0.1F) / 20));
            HoldPeaksDown();
        }
    }

    void HoldPeaksDown()
    {
        constexpr float Seconds = 0.02F;
        const float keep = std::exp(-1 / (Seconds * Rate));
        // Each moment has one peak for both sides, so they are turned down together and the sound
        // doesn't drift sideways.
        std::vector<float> peaks(m_recording[0].size());
        for (const auto& side : m_recording)
            std::ranges::transform(
                side, peaks, peaks.begin(), [](float sample, float peak) { return std::max(std::abs(sample), peak); });

        // Before and after a peak, all is held down a little as well: nobody hears it begin.
        const auto spread = [keep](float last, float peak) { return std::max(last * keep, peak); };
        // Each value becomes the larger of the peak there and the fading one next to it, first
        // forwards, then backwards. None gets smaller, so the result below stays within Loudest.
        std::partial_sum(peaks.begin(), peaks.end(), peaks.begin(), spread);
        std::partial_sum(peaks.rbegin(), peaks.rend(), peaks.rbegin(), spread);
        for (auto& side : m_recording)
            for (std::size_t i = 0; i < side.size(); ++i)
                side[i] *= std::min(Loudest / peaks[i], 1.0F);
    }

    void Amplify(float factor)
    {
        for (auto& side : m_recording)
            for (float& sample : side)
                sample *= factor;
    }

    static constexpr float Loudest = 0.89F;

    const Score& m_score;
    std::vector<NoteList> m_notes;
    float m_beats = 0;
    Engine::Random m_random{1}; // The same sound at each build.
    Recording m_recording;
};

} // namespace

// Each score starts with fresh chance from the same seed, so other recipes don't change how it
// sounds.
Recording Play(const Score& score)
{
    return Performance(score).Play();
}

// Gives the loudest moment in decibels, not the mean, so silence around a short sound doesn't
// count against it. The filters start afresh in each call.
float LoudnessOf(const Recording& recording)
{
    // Ears are deaf to deep sounds and keen on high ones, and take a moment to judge.
    constexpr float Moment = 0.2F;
    const float keep = std::exp(-1 / (Moment * Rate));
    std::array<StateFilter, 2> low;
    std::array<StateFilter, 2> high;
    for (std::size_t side = 0; side < 2; ++side)
    {
        low[side].Tune(100, 0.6F, Rate);
        high[side].Tune(1700, 0.7F, Rate);
    }
    float power = 0;
    // Above 0 for the logarithm's sake: complete silence comes out as -90 decibels.
    float loudest = 1e-9F;
    for (std::size_t i = 0; i < recording[0].size(); ++i)
    {
        float square = 0;
        for (std::size_t side = 0; side < 2 && i < recording[side].size(); ++side)
        {
            const float heard = low[side].Next(recording[side][i], Filter::HighPass);
            // Adds the high part once more at 0.58, so high sounds count about 4 decibels more.
            const float keen = heard + 0.58F * high[side].Next(heard, Filter::HighPass);
            // The sides add up, so the same sound on both counts 3 decibels more than on one.
            square += keen * keen;
        }
        // Mostly the old power with a little of the new, so a click much shorter than the moment
        // hardly raises it.
        power = std::lerp(square, power, keep);
        loudest = std::max(loudest, power);
    }
    return 10 * std::log10(loudest);
}

} // namespace Tools
