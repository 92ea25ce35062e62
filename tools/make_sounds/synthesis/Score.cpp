/*
 * Reads the notes of a part from their words and tells the engine the fields of scores, parts and
 * snapshots. All lines of a part go into one list, whose count of steps serves as the clock: each
 * word is placed at the current count and moves it on. So the words must be read in order, and a
 * line goes on where the one before it stopped.
 */
#include "tools/make_sounds/synthesis/Score.h"

#include "engine/objects/Values.h"
#include "engine/text/ParseInteger.h"

#include <ranges>
#include <sstream>
#include <stdexcept>

namespace Tools
{

namespace
{

const Engine::RegisteredType<Score> s_score;
const Engine::RegisteredType<Snapshot> s_snapshot;

// "F#3" is 54.
int ReadPitch(std::string_view text)
{
    // A letter's place is its distance from C in semitones, with dots for the black keys. A dot
    // would be found as well, so it is ruled out below.
    constexpr std::string_view Steps = "C.D.EF.G.A.B";
    const std::size_t step = text.empty() || text[0] == '.' ? Steps.npos : Steps.find(text[0]);
    const bool isSharp = text.size() > 1 && text[1] == '#';
    const auto octave = Engine::ParseInteger<int>(text.substr(std::min(text.size(), isSharp ? 2UL : 1UL)));
    if (step == Steps.npos || !octave)
        throw std::runtime_error("there is no note '" + std::string(text) + "'");
    // For "F#3" that is 12 * 4 + 5 + 1.
    return 12 * (*octave + 1) + int(step) + isSharp;
}

void ReadWord(std::string_view word, NoteList& list)
{
    constexpr float Loud = 1.4F;
    constexpr float Soft = 0.6F;
    if (word == "|")
        return;
    // Rests and holds take a step as well; only "|" takes none.
    const int step = list.m_steps++;
    if (word == ".")
        return;
    if (word == "_")
    {
        // Notes of a chord stand together at the end of the list and end at the same step, so all
        // of them are lengthened: "C4+E4 _ _" gives two notes of length 3. After a rest the last
        // note ended earlier, and "_" is one more rest.
        for (Note& note : list.m_notes | std::views::reverse)
        {
            if (note.m_step + note.m_length != step)
                break;
            ++note.m_length;
        }
        return;
    }
    // The mark stands at the end of the word and counts for the whole chord: "C4+E4!" makes both
    // notes loud.
    const float volume = word.ends_with('!') ? Loud : word.ends_with('?') ? Soft : 1;
    if (volume != 1)
        word.remove_suffix(1);
    if (word.empty())
        throw std::runtime_error("there is a mark without a note");
    for (const auto pitch : std::views::split(word, '+'))
        list.m_notes.push_back({ReadPitch(std::string_view(pitch.begin(), pitch.end())), step, 1, volume});
}

void ReadLine(std::string_view line, NoteList& list)
{
    int times = 1;
    if (const std::size_t end = line.find("x "); end != line.npos)
    {
        const auto number = Engine::ParseInteger<int>(line.substr(0, end));
        if (!number)
            throw std::runtime_error("'x' needs a number before it");
        times = *number;
        line.remove_prefix(end + 2);
    }
    // The words are read anew each time while the steps run on, as if the line were written out so
    // often. A "_" at its start thus holds the last note of the round before. With 0 the line
    // gives nothing.
    for (; times > 0; --times)
    {
        std::istringstream words{std::string(line)};
        for (std::string word; words >> word;)
            ReadWord(word, list);
    }
}

} // namespace

NoteList NoteList::Read(const std::vector<std::string>& lines)
{
    NoteList list;
    for (const std::string& line : lines)
        ReadLine(line, list);
    return list;
}

void Part::Visit(Engine::Archive& archive)
{
    archive.Field("m_instrument", m_instrument);
    archive.Field("m_volume", m_volume);
    archive.Field("m_pan", m_pan);
    archive.Field("m_step", m_step);
    archive.Field("m_delay", m_delay);
    archive.Field("m_looseness", m_looseness);
    archive.Field("m_transpose", m_transpose);
    archive.Field("m_notes", m_notes);
}

void Score::Describe(Engine::TypeBuilder<Score>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<
        &Score::m_tempo, &Score::m_swing, &Score::m_room, &Score::m_isStereo, &Score::m_isLooping, &Score::m_parts,
        &Score::m_loudness, &Score::m_pitchVariation, &Score::m_fadeOut, &Score::m_reach>();
}

void Snapshot::Describe(Engine::TypeBuilder<Snapshot>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&Snapshot::m_silencedBus>();
}

} // namespace Tools
