#include "game/followers/LeaderboardManager.h"

namespace Game
{

namespace
{

// Who didn't finish comes last. Goals of the same moment count by slot, as in the match.
std::pair<SubFrame, int> Finish(const LeaderboardEntry& entry)
{
    return {entry.DidFinish() ? entry.m_frameSunk : SubFrame::Never, entry.m_playerIndex};
}

} // namespace

const LeaderboardEntry* LeaderboardManager::GetUserLeaderboardEntry(PlayerId orvaneId) const
{
    const auto found = std::ranges::find(m_entries, orvaneId, &LeaderboardEntry::m_orvaneId);
    return found == m_entries.end() ? nullptr : &*found;
}

void LeaderboardManager::PlayerSunkBall(
    const IGameModeRules& rules, const GameState& state, const PlayerState& player, bool isLocal, SubFrame frameSunk)
{
    auto entry = std::ranges::find(m_entries, player.m_orvaneId, &LeaderboardEntry::m_orvaneId);
    if (entry == m_entries.end())
    {
        const int place = int(m_entries.size()) + 1;
        entry = m_entries.emplace(entry);
        entry->m_orvaneId = player.m_orvaneId;
        entry->m_isLocal = isLocal;
        entry->m_playerIndex = player.m_slotIndex;
        entry->m_pointsEarned = frameSunk.IsNone() ? 0 : rules.GetPointsEarned(state, place);
    }
    entry->m_alias = player.m_botPersonae.m_name;
    entry->m_frameSunk = frameSunk;
    entry->m_level = player.m_playerLevel;
    entry->m_currentPoints = player.m_playerScore;
}

void LeaderboardManager::ClearHistory()
{
    ClearLeaderboardEntries();
    m_previous = {};
    SetCurrent({});
}

// ---- Orders -------------------------------------------------------------------------------------------------------

bool LeaderboardManager::BySinkOrder(const LeaderboardEntry& a, const LeaderboardEntry& b)
{
    return Finish(a) < Finish(b);
}

bool LeaderboardManager::ByTotalPoints(const LeaderboardEntry& a, const LeaderboardEntry& b)
{
    return std::pair(a.m_currentPoints, a.m_isLocal) > std::pair(b.m_currentPoints, b.m_isLocal);
}

bool LeaderboardManager::ByPreviousPoints(const LeaderboardEntry& a, const LeaderboardEntry& b)
{
    const int before = a.m_currentPoints - a.m_pointsEarned;
    const int otherBefore = b.m_currentPoints - b.m_pointsEarned;
    return before == otherBefore ? ByTotalPoints(a, b) : before > otherBefore;
}

void LeaderboardManager::AdjustPoints(const IGameModeRules& rules, const GameState& state)
{
    std::vector<LeaderboardEntry*> finish;
    for (LeaderboardEntry& entry : m_entries)
        finish.push_back(&entry);
    std::ranges::stable_sort(finish, [](const auto* a, const auto* b) { return BySinkOrder(*a, *b); });
    int place = 0;
    for (LeaderboardEntry* entry : finish)
        entry->m_pointsEarned = entry->DidFinish() ? rules.GetPointsEarned(state, ++place) : 0;
}

std::string LeaderboardManager::DebugOutputEntries() const
{
    std::string text = "===Leaderboard===\n";
    for (std::size_t i = 0; i < m_entries.size(); ++i)
        text += Engine::Format("Position {0}: {1}\n", i, m_entries[i].m_alias);
    return text;
}

int LeaderboardManager::GetUserPlacing(PlayerId orvaneId, Order order) const
{
    std::vector<LeaderboardEntry> sorted = m_entries;
    std::ranges::stable_sort(sorted, order);
    const auto found = std::ranges::find(sorted, orvaneId, &LeaderboardEntry::m_orvaneId);
    return found == sorted.end() ? -1 : int(found - sorted.begin()) + 1;
}

// ---- Winners ------------------------------------------------------------------------------------------------------

void LeaderboardManager::SetWinningPlayer(const GameState& state)
{
    Winners winners;
    const auto first = std::ranges::min_element(m_entries, BySinkOrder);
    if (first != m_entries.end() && first->DidFinish())
        winners.m_level = first->m_orvaneId;

    const auto leader = std::ranges::min_element(m_entries, ByTotalPoints);
    if (GameModeManager::IsInfinite(state))
        winners.m_overall = winners.m_level;
    else if (leader != m_entries.end())
        winners.m_overall = leader->m_orvaneId;
    SetCurrent(winners);
}

void LeaderboardManager::SetCurrent(const Winners& winners)
{
    if (std::exchange(m_current, winners) != winners)
        m_onWinnersChanged.Raise();
}

} // namespace Game
