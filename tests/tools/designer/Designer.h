#pragma once

#include "engine/random/Random.h"

#include <filesystem>
#include <string>
#include <vector>

namespace Tools
{

// Works on a copy of the game's content as people do who see it in a spreadsheet: one change at a time, and often a
// slip of the hand.
class Designer
{
public:
    // The copy goes with its designer.
    Designer(std::filesystem::path folder, std::uint64_t seed);
    ~Designer() { std::filesystem::remove_all(m_folder); }
    Designer(const Designer&) = delete;
    Designer& operator=(const Designer&) = delete;

    struct Change
    {
        std::string m_file;
        std::string m_text;               // The whole file, with the change.
        std::string m_story;              // What has been done, for people.
        std::vector<std::string> m_clues; // A fault that the change brings has to name one of them.
        std::string m_version = "1.0.0";  // Of the application that it is for.
        bool m_isOther = false;           // Than what was there before.
        bool m_isSorted = false;          // And nothing else.
    };
    Change Draw();
    // Gives what the tools have against it, and changes nothing then.
    std::vector<std::string> Publish(const Change& change);
    // Whether a table still says the same as the game's own, in any order.
    bool HasSameRows(const std::string& file) const;

    // Their versions: the one that is out, the one that the change is for, and the next.
    static std::vector<std::string> PhonesFor(const std::string& version);

    const std::filesystem::path& Content() const { return m_folder; }

private:
    Change DrawAny();
    Change ChangeTable(std::string_view table);
    Change AddLevel();
    Change ChangeFile(const std::string& file);
    std::string Slip(const std::string& cell, const std::string& other);

    const std::filesystem::path m_folder;
    Engine::Random m_chance;
};

} // namespace Tools
