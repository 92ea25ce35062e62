#include "game/match/GameModeManager.h"

#include "game/data/BalancingManager.h"

namespace Game
{

namespace
{

template<class Category>
const Category& Settings()
{
    return BalancingManager::Instance()->GetSettings<Category>();
}

} // namespace

const NUFGameModeSettings& GameModeManager::GetNUFSettings(const GameState& state) const
{
    if (!m_nufSettings)
        m_nufSettings.emplace(Settings<BestOfGameModeSettings>());
    m_nufSettings->SetState(state.m_nufPart, state.m_totalCompletedLevels);
    return *m_nufSettings;
}

template<class Rules, class OfEndless>
const Rules& GameModeManager::GetModeSettings(const GameState& state) const
{
    switch (state.m_mode)
    {
    case GameMode::BestOf:
        return Settings<BestOfGameModeSettings>();
    case GameMode::NUF:
        return GetNUFSettings(state);
    case GameMode::FriendsBestOf:
        return Settings<FriendsBestOfGameModeSettings>();
    default:
        return Settings<OfEndless>();
    }
}

const GameModeTimingsSettings& GameModeManager::GetTimingSettings(const GameState& state) const
{
    return GetModeSettings<GameModeTimingsSettings, CourseSettings>(state);
}

const GameModeBotSettings& GameModeManager::GetBotSettings(const GameState& state) const
{
    return GetModeSettings<GameModeBotSettings, BotBalancingSettings>(state);
}

int GameModeManager::LevelsToPlay(const GameState& state) const
{
    constexpr int InFirstMatch = 3;
    if (IsInfinite(state))
        return -1;
    return IsFirstMatch(state) ? InFirstMatch : Settings<BestOfGameModeSettings>().m_levelsToPlay;
}

bool GameModeManager::IsFinalLevel(const GameState& state) const
{
    return !IsInfinite(state) && state.m_totalCompletedLevels + 1 == LevelsToPlay(state);
}

bool GameModeManager::RoomCodeVisible(const GameState& state, bool inLobby)
{
    return IsInfinite(state) || (state.m_mode == GameMode::FriendsBestOf && inLobby);
}

int GameModeManager::GetPointsEarned(const GameState& state, int placement) const
{
    if (IsInfinite(state))
        return 0;
    return Settings<BestOfGameModeSettings>().GetPointsEarned(state.m_totalCompletedLevels, placement);
}

int GameModeManager::GetXPEarnedForLevel(const GameState& state, int placement) const
{
    return IsInfinite(state) ? BalancingManager::Instance()->Get<XPBalancingData>().GetXPFromPlacement(placement) : 0;
}

int GameModeManager::GetXPEarnedForGame(const GameState& state, int placement) const
{
    const bool isBestOf = state.m_mode == GameMode::BestOf || state.m_mode == GameMode::FriendsBestOf;
    return isBestOf && CanEarnRewards(state) ? Settings<BestOfGameModeSettings>().GetXPEarned(placement) : 0;
}

bool GameModeManager::CanEarnRewards(const GameState& state) const
{
    return state.m_mode != GameMode::FriendsBestOf ||
           state.m_players.ActivePlayerCount() >= Settings<FriendsBestOfGameModeSettings>().m_minPlayersToEarnRewards;
}

} // namespace Game
