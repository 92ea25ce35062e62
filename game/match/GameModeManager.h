#pragma once

#include "game/data/GameModeSettings.h"
#include "game/match/MatchContent.h"
#include "packages/core/singletons/Singleton.h"

namespace Game
{

// Answers whatever depends on a match's mode, from its state alone. The settings behind the answers are those of the
// balancing data.
class GameModeManager : public Core::Singleton<GameModeManager>, public IGameModeRules
{
public:
    const GameModeTimingsSettings& GetTimingSettings(const GameState& state) const override;
    const GameModeBotSettings& GetBotSettings(const GameState& state) const override;

    // A new player learns to play in it, without competition.
    static bool IsFirstMatch(const GameState& state) { return state.m_mode == GameMode::NUF && state.m_nufPart == 0; }

    // How long it goes on.
    static bool IsInfinite(const GameState& state) { return state.m_mode == GameMode::Endless; }
    int LevelsToPlay(const GameState& state) const override;
    bool IsFinalLevel(const GameState& state) const;

    // Who may come, and when.
    static bool HostCanSkipLobby(const GameState& state) { return state.m_mode == GameMode::FriendsBestOf; }
    static bool RoomOpenDuringPlay(const GameState& state) { return IsInfinite(state); }

    // What the screens show.
    static bool RoomCodeVisible(const GameState& state, bool inLobby);
    static bool RoundNumberVisible(const GameState& state) { return !IsInfinite(state) && !IsFirstMatch(state); }
    static bool ScoreIsVisible(const GameState& state) { return RoundNumberVisible(state); }
    static bool TimerVisible(const GameState& state) { return !IsFirstMatch(state); }
    static bool SkipResults(const GameState& state) { return IsFirstMatch(state); }

    // What a place, from 1, is worth: points in the current level, and experience for it and for the whole match.
    int GetPointsEarned(const GameState& state, int placement) const override;
    int GetXPEarnedForLevel(const GameState& state, int placement) const;
    int GetXPEarnedForGame(const GameState& state, int placement) const;
    bool CanEarnRewards(const GameState& state) const;

private:
    template<class Rules, class OfEndless>
    const Rules& GetModeSettings(const GameState& state) const;
    const NUFGameModeSettings& GetNUFSettings(const GameState& state) const;
    mutable std::optional<NUFGameModeSettings> m_nufSettings; // For the state that was asked about last.
};

} // namespace Game
