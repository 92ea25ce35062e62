/*
 * Makes the raw waves that the layers of a note are built from. The constructor picks one of three
 * ways, and Next tells them apart by what was filled: a string has its own samples, a smooth wave
 * looks at a shared table, and noise has neither. The tables are made once, one for each wave and
 * octave, and stay until the program ends, so oscillators may point into them. Strings change
 * their samples while they sound, so each has a copy of its own.
 */
#include "tools/make_sounds/synthesis/Oscillator.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace Tools
{

namespace
{

constexpr std::size_t TableSize = 2048;
constexpr std::size_t Octaves = 10;
constexpr float LowestFrequency = 27.5F;
constexpr float HighestHarmonic = 16000;
constexpr int MostHarmonics = 64;

using Table = std::array<float, TableSize + 1>; // The first value stands at the end again.

float LevelOf(Wave wave, int harmonic)
{
    const bool isOdd = harmonic % 2 == 1;
    const auto n = float(harmonic);
    switch (wave)
    {
    case Wave::Triangle:
        return isOdd ? (harmonic % 4 == 1 ? 0.81F : -0.81F) / (n * n) : 0;
    case Wave::Square:
        return isOdd ? 0.9F / n : 0;
    case Wave::Saw:
        return 0.55F / n;
    default:
        return harmonic == 1 ? 1 : 0;
    }
}

// Without harmonics too high to be told from others.
Table MakeTable(Wave wave, std::size_t octave)
{
    // The count goes by the top of the octave, so that it holds for all pitches in it. Octave 4
    // ends at 880 Hz and gets 16000 / 880, so 18 harmonics; octave 0 would get 290 and is held to
    // 64, and octave 9 would get none and is given 1.
    const float highest = LowestFrequency * std::exp2(float(octave + 1));
    const int harmonics = std::clamp(int(HighestHarmonic / highest), 1, MostHarmonics);
    Table table{};
    for (int harmonic = 1; harmonic <= harmonics; ++harmonic)
    {
        const float level = LevelOf(wave, harmonic);
        // The remainder is taken in whole numbers, before rounding can creep in. It also makes the
        // value at TableSize the same as the one at 0, as the table's end requires.
        for (std::size_t i = 0; level != 0 && i <= TableSize; ++i)
            table[i] +=
                level *
                std::sin(2 * std::numbers::pi_v<float> * float(i * std::size_t(harmonic) % TableSize) / TableSize);
    }
    return table;
}

// Only for the first four waves, whose numbers are the indices here; strings and noise have no
// table.
const Table& TableFor(Wave wave, float frequency)
{
    static const auto s_tables = []
    {
        std::array<std::array<Table, Octaves>, 4> tables;
        for (const Wave kind : {Wave::Sine, Wave::Triangle, Wave::Square, Wave::Saw})
            for (std::size_t octave = 0; octave < Octaves; ++octave)
                tables[std::size_t(kind)][octave] = MakeTable(kind, octave);
        return tables;
    }();
    // 440 Hz is 16 times the lowest frequency, so it gets octave 4. Lower pitches than the lowest
    // share octave 0, and those above the last octave share that one.
    const float octave = std::log2(std::max(frequency / LowestFrequency, 1.0F));
    return s_tables[std::size_t(wave)][std::min(std::size_t(octave), Octaves - 1)];
}

} // namespace

Oscillator::Oscillator(Wave wave, float frequency, float samplesPerSecond, Engine::Random& random) : m_random(random)
{
    if (wave == Wave::String)
    {
        // A round pluck: noise, smoothed with its neighbours.
        m_string.resize(std::max(std::size_t(samplesPerSecond / frequency) + 1, 2UL));
        std::ranges::generate(m_string, [&] { return random.Range(-1.0F, 1.0F); });
        for (int round = 0; round < 3; ++round)
            for (std::size_t i = 0; i < m_string.size(); ++i)
                m_string[i] = (m_string[i] + m_string[(i + 1) % m_string.size()]) / 2;
        // Smoothing made the noise weaker; this brings its largest value back to 1 or -1.
        const float largest = std::abs(*std::ranges::max_element(m_string, {}, [](float v) { return std::abs(v); }));
        for (float& value : m_string)
            value /= largest;
    }
    else if (wave != Wave::Noise)
        m_table = TableFor(wave, frequency);
}

float Oscillator::Next(float step)
{
    if (!m_string.empty())
        return NextOfString(step);
    if (m_table.empty())
        return m_random.Range(-1.0F, 1.0F);

    // The phase is below 1, so the index is at most 2047 and the value after it exists too.
    const float place = m_phase * TableSize;
    const auto index = std::size_t(place);
    const float value = std::lerp(m_table[index], m_table[index + 1], place - float(index));
    m_phase += step;
    m_phase -= std::floor(m_phase);
    return value;
}

// The pluck runs round the string and gets duller each time. The mean with the neighbour comes half a sample early, so
// a wave is that much shorter than the string; what lies between two samples makes up for the rest of its pitch.
float Oscillator::NextOfString(float step)
{
    // At 44100 samples a second, 441 Hz gives a string of 101 places. The step is 0.01, so the
    // pluck moves 1.005 places a sample and is round after 100.5 of them.
    m_phase += step * (float(m_string.size()) - 0.5F);
    while (m_phase >= 1)
    {
        m_phase -= 1;
        const std::size_t next = m_place + 1 == m_string.size() ? 0 : m_place + 1;
        // Kept before the mean replaces it, since the result lies between this value and the one
        // at the next place.
        m_lastOfString = m_string[m_place];
        m_string[m_place] = (m_lastOfString + m_string[next]) / 2;
        m_place = next;
    }
    return std::lerp(m_lastOfString, m_string[m_place], m_phase);
}

} // namespace Tools
