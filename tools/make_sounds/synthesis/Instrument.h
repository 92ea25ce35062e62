#pragma once

#include "engine/objects/Asset.h"
#include "engine/text/EnumNames.h"

#include <vector>

namespace Tools
{

enum class Wave
{
    Sine,
    Triangle,
    Square,
    Saw,
    String, // Plucked.
    Noise
};
constexpr auto EnumNames(Wave)
{
    return Engine::NamesBetween<Wave::Sine, Wave::Noise>();
}

enum class Filter
{
    None,
    LowPass,
    BandPass,
    HighPass
};
constexpr auto EnumNames(Filter)
{
    return Engine::NamesBetween<Filter::None, Filter::HighPass>();
}

// One of the things that sound together in a note.
struct Layer
{
    Wave m_wave = Wave::Sine;
    float m_level = 1;
    float m_ratio = 1; // Of its pitch to the note's.
    float m_delay = 0; // Here and below, times are in seconds.

    float m_attack = 0.002F;
    float m_decay = 0;   // Until it can't be heard any more, for middle C; higher notes die away sooner. 0: it holds.
    float m_release = 0; // How long it goes on after the note's end; 0 lets it ring out.

    float m_bend = 0; // Begins so many semitones off its pitch, and comes to it in the time below.
    float m_bendTime = 0.1F;
    float m_vibrato = 0; // Semitones.
    float m_vibratoRate = 6;

    Filter m_filter = Filter::None;
    float m_cutoff = 1000; // In Hertz. It moves to the other one in the time below.
    float m_cutoffEnd = 0; // 0: it stays.
    float m_cutoffTime = 0.1F;
    float m_resonance = 0.7F;

    void Visit(Engine::Archive& archive);
};

class Instrument : public Engine::Asset
{
public:
    std::vector<Layer> m_layers;

    static void Describe(Engine::TypeBuilder<Instrument>& type);
};

} // namespace Tools
