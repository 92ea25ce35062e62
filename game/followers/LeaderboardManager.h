#pragma once

#include "engine/events/Event.h"
#include "game/match/GameModeManager.h"

namespace Game
{

// How somebody does in the level that is being played, and in the match so far.
struct LeaderboardEntry
{
    bool DidFinish() const { return !m_frameSunk.IsNone(); }

    std::string m_alias;
    PlayerId m_orvaneId = NoPlayer;
    bool m_isLocal = false;
    int m_playerIndex = -1;
    SubFrame m_frameSunk;
    int m_level = 1; // The player's own.
    int m_pointsEarned = 0;
    int m_currentPoints = 0; // With those of this level.
};

// The standings of a match, as far as they are final. Whoever follows the match enters them here, for the screens to
// read.
class LeaderboardManager : public Core::Singleton<LeaderboardManager>
{
public:
    // In the order of the last sort.
    std::span<const LeaderboardEntry> Entries() const { return m_entries; }
    // Null without one.
    const LeaderboardEntry* GetUserLeaderboardEntry(PlayerId orvaneId) const;

    // Adds a player or brings their entry up to date; None for who didn't get into the goal. New entries earn the
    // points of the next free place.
    void PlayerSunkBall(
        const IGameModeRules& rules, const GameState& state, const PlayerState& player, bool isLocal,
        SubFrame frameSunk);
    void ClearLeaderboardEntries() { m_entries.clear(); }
    void ClearHistory(); // The winners too.

    // Whether the first comes before the second.
    using Order = bool (*)(const LeaderboardEntry&, const LeaderboardEntry&);
    static bool BySinkOrder(const LeaderboardEntry& a, const LeaderboardEntry& b);
    static bool ByTotalPoints(const LeaderboardEntry& a, const LeaderboardEntry& b); // The local player first.
    static bool ByPreviousPoints(const LeaderboardEntry& a, const LeaderboardEntry& b);

    void Sort(Order order) { std::ranges::stable_sort(m_entries, order); }
    // Gives everybody the points of the place in which they finished.
    void AdjustPoints(const IGameModeRules& rules, const GameState& state);
    // The entries as text, for the log.
    std::string DebugOutputEntries() const;
    // The place, from 1; -1 for who has no entry.
    int GetUserPlacing(PlayerId orvaneId, Order order) const;

    // Of the last goals, and of the level before.
    struct Winners
    {
        PlayerId m_level = NoPlayer;
        PlayerId m_overall = NoPlayer; // Who leads the match.

        bool operator==(const Winners&) const = default;
    };
    const Winners& Current() const { return m_current; }
    const Winners& Previous() const { return m_previous; }
    void SetWinningPlayer(const GameState& state);
    void SetPrevWinningPlayer() { m_previous = m_current; }

    // The current winners have changed. The goal shows the flag of the level's winner.
    Engine::Event<>& OnWinnersChanged() { return m_onWinnersChanged; }

private:
    void SetCurrent(const Winners& winners);

    std::vector<LeaderboardEntry> m_entries;
    Winners m_current;
    Winners m_previous;
    Engine::Event<> m_onWinnersChanged;
};

} // namespace Game
