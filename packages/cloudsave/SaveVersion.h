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

// A version vector: how often something has happened on each of the player's phones, by the phones' names.
class VersionVector
{
public:
    // Once more than is known of that phone.
    void Increment(const std::string& phone, const VersionVector& known = {});
    void Merge(const VersionVector& other);
    // Whether all that has happened there has happened here, too.
    bool Includes(const VersionVector& other) const;
    std::int64_t Of(const std::string& phone) const;

    void ReadFrom(Core::KeyValueSave& save, std::string_view key);
    void WriteTo(Core::KeyValueSave& save, std::string_view key) const;
    bool operator==(const VersionVector&) const = default;

private:
    std::map<std::string, std::int64_t> m_counts;
};

// After a full disk, or from a backup, a phone goes on with an older state, and counts the same once more for something
// else. So each run of the application has a number, and says where it began.
struct Incarnation
{
    std::int64_t m_number = 0; // Of the run that has counted the phone's progress last.
    std::int64_t m_former = 0; // The run whose progress it has gone on with,
    std::int64_t m_start = 0;  // and how much that was.
    bool operator==(const Incarnation&) const = default;
};

// Which version of the player's progress a save has. Each save carries its own along, so two of them tell which has
// grown out of the other: the one that includes all of it. No clock has a say in it.
struct SaveVersion
{
    VersionVector m_progress;                          // The player has won or spent something.
    VersionVector m_givenUp;                           // The same, but the player goes on without it.
    VersionVector m_changes;                           // Anything else that is worth saving.
    std::map<std::string, Incarnation> m_incarnations; // By the phones' names.
    bool m_isWritten = false;                          // Older versions of the application have written none.

    static SaveVersion Read(Core::KeyValueSave& save);
    void Write(Core::KeyValueSave& save) const;

    // Before that run counts progress.
    void BeginIncarnation(const std::string& phone, std::int64_t run);
    Incarnation IncarnationOf(const std::string& phone) const;
    // Up to which count the phone's progress is the same in both, where one's last run has gone on with the other's.
    std::int64_t SharedCount(const SaveVersion& other, const std::string& phone) const;
    // The player goes on with this one, and without what the other one has beside it.
    void GiveUp(const SaveVersion& other);
    // All that is known there is known here.
    bool Includes(const SaveVersion& other) const;

    enum class Order
    {
        Follows,   // Nothing is lost when this save goes on, and the other one doesn't.
        Precedes,  // The other way round.
        Concurrent // The player has won or spent something in each that the other one doesn't have.
    };
    Order OrderTo(const SaveVersion& other) const;

    // With what was given up.
    VersionVector KnownProgress() const;
    bool operator==(const SaveVersion& other) const;
};

} // namespace CloudSave
