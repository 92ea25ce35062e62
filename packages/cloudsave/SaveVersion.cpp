#include "packages/cloudsave/SaveVersion.h"

#include "packages/core/keyvaluesave/KeyValueSave.h"

#include <algorithm>
#include <tuple>

namespace CloudSave
{

namespace
{
constexpr std::string_view PROGRESS_KEY = "CloudSave.Progress";
constexpr std::string_view GIVEN_UP_KEY = "CloudSave.GivenUp";
constexpr std::string_view CHANGES_KEY = "CloudSave.Changes";
constexpr std::string_view INCARNATIONS_KEY = "CloudSave.Runs";
constexpr std::string_view FORMER_INCARNATIONS_KEY = "CloudSave.FormerRuns";
constexpr std::string_view STARTS_KEY = "CloudSave.RunStarts";
constexpr std::string_view OLD_KEY = "CloudSave.History"; // Of older versions: long, and of no use.
} // namespace

// ---- Version vectors ------------------------------------------------------------------------------------------------

void VersionVector::Increment(const std::string& phone, const VersionVector& known)
{
    m_counts[phone] = std::max(Of(phone), known.Of(phone)) + 1;
}

void VersionVector::Merge(const VersionVector& other)
{
    for (const auto& [phone, count] : other.m_counts)
        m_counts[phone] = std::max(m_counts[phone], count);
}

bool VersionVector::Includes(const VersionVector& other) const
{
    return std::ranges::all_of(other.m_counts, [this](const auto& entry) { return Of(entry.first) >= entry.second; });
}

std::int64_t VersionVector::Of(const std::string& phone) const
{
    const auto found = m_counts.find(phone);
    return found == m_counts.end() ? 0 : found->second;
}

void VersionVector::ReadFrom(Core::KeyValueSave& save, std::string_view key)
{
    if (const auto counts = save.GetDictionary(key, false))
        for (const std::string& phone : counts->Keys())
            m_counts[phone] = counts->GetLong(phone, 0);
}

void VersionVector::WriteTo(Core::KeyValueSave& save, std::string_view key) const
{
    const auto counts = save.GetDictionary(key, true);
    for (const std::string& phone : counts->Keys()) // Another person's may lie there.
        if (!m_counts.contains(phone))
            counts->RemoveKey(phone);
    for (const auto& [phone, count] : m_counts)
        counts->SetLong(phone, count);
}

// ---- Versions -------------------------------------------------------------------------------------------------------

SaveVersion SaveVersion::Read(Core::KeyValueSave& save)
{
    SaveVersion version;
    version.m_progress.ReadFrom(save, PROGRESS_KEY);
    version.m_givenUp.ReadFrom(save, GIVEN_UP_KEY);
    version.m_changes.ReadFrom(save, CHANGES_KEY);
    for (const auto& [key, field] :
         {std::pair(INCARNATIONS_KEY, &Incarnation::m_number),
          std::pair(FORMER_INCARNATIONS_KEY, &Incarnation::m_former), std::pair(STARTS_KEY, &Incarnation::m_start)})
        if (const auto numbers = save.GetDictionary(key, false))
            for (const std::string& phone : numbers->Keys())
                version.m_incarnations[phone].*field = numbers->GetLong(phone, 0);
    version.m_isWritten = save.ContainsKey(PROGRESS_KEY);
    return version;
}

void SaveVersion::Write(Core::KeyValueSave& save) const
{
    m_progress.WriteTo(save, PROGRESS_KEY);
    m_givenUp.WriteTo(save, GIVEN_UP_KEY);
    m_changes.WriteTo(save, CHANGES_KEY);
    for (const auto& [phone, incarnation] : m_incarnations)
    {
        save.GetDictionary(INCARNATIONS_KEY, true)->SetLong(phone, incarnation.m_number);
        save.GetDictionary(FORMER_INCARNATIONS_KEY, true)->SetLong(phone, incarnation.m_former);
        save.GetDictionary(STARTS_KEY, true)->SetLong(phone, incarnation.m_start);
    }
    save.RemoveKey(OLD_KEY);
}

void SaveVersion::BeginIncarnation(const std::string& phone, std::int64_t run)
{
    Incarnation& last = m_incarnations[phone];
    if (last.m_number != run)
        last = {run, last.m_number, KnownProgress().Of(phone)};
}

Incarnation SaveVersion::IncarnationOf(const std::string& phone) const
{
    const auto found = m_incarnations.find(phone);
    return found == m_incarnations.end() ? Incarnation() : found->second;
}

std::int64_t SaveVersion::SharedCount(const SaveVersion& other, const std::string& phone) const
{
    const Incarnation own = IncarnationOf(phone);
    const Incarnation theirs = other.IncarnationOf(phone);
    if (own.m_former == theirs.m_number)
        return own.m_start;
    return theirs.m_former == own.m_number ? theirs.m_start : 0;
}

void SaveVersion::GiveUp(const SaveVersion& other)
{
    const VersionVector known = KnownProgress();
    const VersionVector theirs = other.KnownProgress();
    for (const auto& [phone, incarnation] : other.m_incarnations)
        if (theirs.Of(phone) > known.Of(phone))
            m_incarnations[phone] = incarnation;
    m_givenUp.Merge(theirs);
    m_changes.Merge(other.m_changes);
}

VersionVector SaveVersion::KnownProgress() const
{
    VersionVector known = m_progress;
    known.Merge(m_givenUp);
    return known;
}

bool SaveVersion::operator==(const SaveVersion& other) const
{
    return std::tie(m_progress, m_givenUp, m_changes, m_incarnations) ==
           std::tie(other.m_progress, other.m_givenUp, other.m_changes, other.m_incarnations);
}

bool SaveVersion::Includes(const SaveVersion& other) const
{
    return KnownProgress().Includes(other.KnownProgress()) && m_changes.Includes(other.m_changes);
}

SaveVersion::Order SaveVersion::OrderTo(const SaveVersion& other) const
{
    const bool hasTheirs = KnownProgress().Includes(other.m_progress);
    const bool isIncluded = other.KnownProgress().Includes(m_progress);
    if (hasTheirs && isIncluded)
        return other.m_changes.Includes(m_changes) && !m_changes.Includes(other.m_changes) ? Order::Precedes
                                                                                           : Order::Follows;
    if (hasTheirs)
        return Order::Follows;
    return isIncluded ? Order::Precedes : Order::Concurrent;
}

} // namespace CloudSave
