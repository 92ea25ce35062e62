#include "packages/cloudsave/SaveHistory.h"

#include "packages/core/keyvaluesave/KeyValueSave.h"

#include <algorithm>

namespace CloudSave
{

namespace
{
constexpr std::string_view PROGRESS_KEY = "CloudSave.Progress";
constexpr std::string_view GIVEN_UP_KEY = "CloudSave.GivenUp";
constexpr std::string_view CHANGES_KEY = "CloudSave.Changes";
constexpr std::string_view RUNS_KEY = "CloudSave.Runs";
constexpr std::string_view FORMER_RUNS_KEY = "CloudSave.FormerRuns";
constexpr std::string_view RUN_STARTS_KEY = "CloudSave.RunStarts";
constexpr std::string_view OLD_KEY = "CloudSave.History"; // Of older versions: long, and of no use.
} // namespace

void PhoneCounts::Add(const std::string& phone, const PhoneCounts& known)
{
    m_counts[phone] = std::max(Of(phone), known.Of(phone)) + 1;
}

void PhoneCounts::Unite(const PhoneCounts& other)
{
    for (const auto& [phone, count] : other.m_counts)
        m_counts[phone] = std::max(m_counts[phone], count);
}

bool PhoneCounts::Includes(const PhoneCounts& other) const
{
    return std::ranges::all_of(other.m_counts, [this](const auto& entry) { return Of(entry.first) >= entry.second; });
}

std::int64_t PhoneCounts::Of(const std::string& phone) const
{
    const auto found = m_counts.find(phone);
    return found == m_counts.end() ? 0 : found->second;
}

void PhoneCounts::ReadFrom(Core::KeyValueSave& save, std::string_view key)
{
    if (const auto counts = save.GetDictionary(key, false))
        for (const std::string& phone : counts->Keys())
            m_counts[phone] = counts->GetLong(phone, 0);
}

void PhoneCounts::WriteTo(Core::KeyValueSave& save, std::string_view key) const
{
    const auto counts = save.GetDictionary(key, true);
    for (const auto& [phone, count] : m_counts)
        counts->SetLong(phone, count);
}

SaveHistory SaveHistory::Read(Core::KeyValueSave& save)
{
    SaveHistory history;
    history.m_progress.ReadFrom(save, PROGRESS_KEY);
    history.m_givenUp.ReadFrom(save, GIVEN_UP_KEY);
    history.m_changes.ReadFrom(save, CHANGES_KEY);
    history.m_runs.ReadFrom(save, RUNS_KEY);
    history.m_formerRuns.ReadFrom(save, FORMER_RUNS_KEY);
    history.m_runStarts.ReadFrom(save, RUN_STARTS_KEY);
    history.m_isWritten = save.ContainsKey(PROGRESS_KEY);
    return history;
}

void SaveHistory::Write(Core::KeyValueSave& save) const
{
    m_progress.WriteTo(save, PROGRESS_KEY);
    m_givenUp.WriteTo(save, GIVEN_UP_KEY);
    m_changes.WriteTo(save, CHANGES_KEY);
    m_runs.WriteTo(save, RUNS_KEY);
    m_formerRuns.WriteTo(save, FORMER_RUNS_KEY);
    m_runStarts.WriteTo(save, RUN_STARTS_KEY);
    save.RemoveKey(OLD_KEY);
}

void SaveHistory::NoteRun(const std::string& phone, std::int64_t run)
{
    if (m_runs.Of(phone) == run)
        return;
    m_formerRuns.Set(phone, m_runs.Of(phone));
    m_runStarts.Set(phone, KnownProgress().Of(phone));
    m_runs.Set(phone, run);
}

std::int64_t SaveHistory::SharedCount(const SaveHistory& other, const std::string& phone) const
{
    if (m_formerRuns.Of(phone) == other.m_runs.Of(phone))
        return m_runStarts.Of(phone);
    return other.m_formerRuns.Of(phone) == m_runs.Of(phone) ? other.m_runStarts.Of(phone) : 0;
}

void SaveHistory::GiveUp(const SaveHistory& other)
{
    m_givenUp.Unite(other.KnownProgress());
    m_changes.Unite(other.m_changes);
}

PhoneCounts SaveHistory::KnownProgress() const
{
    PhoneCounts known = m_progress;
    known.Unite(m_givenUp);
    return known;
}

bool SaveHistory::Includes(const SaveHistory& other) const
{
    return KnownProgress().Includes(other.KnownProgress()) && m_changes.Includes(other.m_changes);
}

SaveHistory::Order SaveHistory::OrderTo(const SaveHistory& other) const
{
    const bool hasTheirs = KnownProgress().Includes(other.m_progress);
    const bool isIncluded = other.KnownProgress().Includes(m_progress);
    if (hasTheirs && isIncluded)
        return other.m_changes.Includes(m_changes) && !m_changes.Includes(other.m_changes) ? Order::Precedes
                                                                                           : Order::Follows;
    if (hasTheirs)
        return Order::Follows;
    return isIncluded ? Order::Precedes : Order::Parted;
}

} // namespace CloudSave
