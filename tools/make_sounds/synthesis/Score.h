#pragma once

#include "tools/make_sounds/synthesis/Instrument.h"

#include <string>
#include <vector>

namespace Tools
{

// What one instrument plays. Notes are words in the order of play, each of one step:
//
//     "C4 E4 G4+C5 _ . | 4x A3! . A3? ."
//
// "_" holds the last note on, "." is a rest and "|" only helps to read. '+' joins notes that sound at once, '!' makes a
// note louder and '?' softer. "4x" plays the rest of its line four times. In a loop, a part that is over before the
// longest one begins anew.
struct Part
{
    Engine::Ref<Instrument> m_instrument;
    float m_volume = 1;
    float m_pan = 0;       // From left, -1, to right, 1.
    float m_step = 0.5F;   // In beats.
    float m_delay = 0;     // In beats.
    float m_looseness = 0; // How many seconds a note may come too late.
    int m_transpose = 0;   // Semitones.
    std::vector<std::string> m_notes = {"C4"};

    void Visit(Engine::Archive& archive);
};

// The recipe of a sound or piece of music, and how the game plays it.
class Score : public Engine::Asset
{
public:
    float m_tempo = 120; // Beats in a minute.
    float m_swing = 0;   // How much later every other step comes, in steps.
    float m_room = 0;    // How much of the sound comes back from the walls.
    bool m_isStereo = false;
    bool m_isLooping = false;
    std::vector<Part> m_parts;

    float m_loudness = -20; // In decibels below the loudest possible.
    float m_pitchVariation = 0;
    float m_fadeOut = 0.1F;
    float m_reach = 0;

    static void Describe(Engine::TypeBuilder<Score>& type);
};

// Silences a bus while it plays.
class Snapshot : public Engine::Asset
{
public:
    std::string m_silencedBus;

    static void Describe(Engine::TypeBuilder<Snapshot>& type);
};

struct Note
{
    int m_pitch; // In semitones; 60 is middle C, "C4".
    int m_step;
    int m_length; // In steps.
    float m_volume;
};

struct NoteList
{
    std::vector<Note> m_notes;
    int m_steps = 0;

    // An error names the word that makes no sense.
    static NoteList Read(const std::vector<std::string>& lines);
};

} // namespace Tools
