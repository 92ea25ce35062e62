#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

namespace Core
{
class KeyValueSave;
} // namespace Core

namespace CloudSave
{

// How often something has happened on each of the player's phones, by the phones' names.
class PhoneCounts
{
public:
    // Once more than is known of it.
    void Add(const std::string& phone, const PhoneCounts& known = {});
    void Unite(const PhoneCounts& other);
    // Whether all that has happened there has happened here, too.
    bool Includes(const PhoneCounts& other) const;
    std::int64_t Of(const std::string& phone) const;
    void Set(const std::string& phone, std::int64_t count) { m_counts[phone] = count; }

    void ReadFrom(Core::KeyValueSave& save, std::string_view key);
    void WriteTo(Core::KeyValueSave& save, std::string_view key) const;

private:
    std::map<std::string, std::int64_t> m_counts;
};

// What has become of a save on the player's phones. Each save carries its own along, so two of them tell which has
// grown out of the other: the one that includes all of it. No clock has a say in it.
struct SaveHistory
{
    PhoneCounts m_progress;   // The player has won or spent something.
    PhoneCounts m_givenUp;    // The same, but the player goes on without it.
    PhoneCounts m_changes;    // Anything else that is worth saving.
    PhoneCounts m_runs;       // No counts: a number for the application's run that has counted progress last.
    PhoneCounts m_formerRuns; // The one whose progress that run has gone on with,
    PhoneCounts m_runStarts;  // and how much that was.
    bool m_isWritten = false; // Older versions have written none.

    static SaveHistory Read(Core::KeyValueSave& save);
    void Write(Core::KeyValueSave& save) const;

    // Before that run counts progress.
    void NoteRun(const std::string& phone, std::int64_t run);
    // Up to which count the phone's progress is the same in both, where one's last run has gone on with the other's.
    std::int64_t SharedCount(const SaveHistory& other, const std::string& phone) const;
    // The player goes on with this one, and without what the other one has beside it.
    void GiveUp(const SaveHistory& other);
    // All that is known there is known here.
    bool Includes(const SaveHistory& other) const;

    enum class Order
    {
        Follows,  // Nothing is lost when this save goes on, and the other one doesn't.
        Precedes, // The other way round.
        Parted    // The player has won or spent something in each that the other one doesn't have.
    };
    Order OrderTo(const SaveHistory& other) const;

    // With what was given up.
    PhoneCounts KnownProgress() const;
};

} // namespace CloudSave
