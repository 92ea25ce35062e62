#include "game/match/BotIdentityManager.h"

#include "game/match/CourseOrder.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::BOTS;

bool BotIdentityManager::TryAddBot(int slot, bool lobby)
{
    const PlayerState& bot = m_match.State().m_players.Bots()[std::size_t(slot)];
    if (!bot.IsActive() && ShouldAddBot(lobby))
    {
        Log::Info(BOTS, "Adding new bot at PlayerIndex {0}.", slot);
        Add(slot, PlayerId(slot), GetRandomBotName(m_match.State(), m_match.Content()), bot.m_playerLevel,
            bot.m_playerXp, bot.m_playerScore);
        Log::Info(LogID::SIMULATION, "Added bot {0}", bot.m_orvaneId);
    }
    return bot.IsActive();
}

bool BotIdentityManager::ShouldAddBot(bool lobby) const
{
    const GameState& state = m_match.State();
    const GameModeBotSettings& settings = m_match.Rules().GetBotSettings(state);
    const int count = state.m_players.ActivePlayerCount();
    if (lobby)
        return count < settings.m_initialBotCount;
    if (count >= settings.m_maxRealPlayerThreshold || state.m_currentBotMode == BotMode::NoBots)
        return false;
    return count < settings.m_minRealPlayerThreshold || state.m_botsAddedThisRound < settings.m_maxBotsAddedPerRound;
}

void BotIdentityManager::AddBotClone(const PlayerState& leaver)
{
    const int slot = leaver.m_slotIndex;
    Log::Info(BOTS, "Adding clone bot at PlayerIndex {0}.", slot);
    Add(slot, leaver.m_orvaneId, leaver.m_botPersonae.m_name, leaver.m_playerLevel, leaver.m_playerXp,
        leaver.m_playerScore);
    m_match.State().m_players.Bots()[std::size_t(slot)].m_isReady = true;
}

void BotIdentityManager::ReplaceStandIn(PlayerState& human)
{
    const std::span<PlayerState> bots = m_match.State().m_players.Bots();
    const auto standIn = std::ranges::find(bots, human.m_orvaneId, &PlayerState::m_orvaneId);
    if (standIn == bots.end() || standIn->m_orvaneId == PlayerId(standIn->m_slotIndex))
        return;
    human.m_playerScore = standIn->m_playerScore;
    RemoveBotPlayer(standIn->m_slotIndex);
}

void BotIdentityManager::Add(int slot, PlayerId id, std::string name, int level, int xp, int score)
{
    ++m_match.State().m_botsAddedThisRound;
    m_match.State().m_players.Bots()[std::size_t(slot)].SetBotPlayer(id, std::move(name), level, xp, score);
    m_match.Balls()[std::size_t(slot)].InitializeBot(id);
}

void BotIdentityManager::RemoveBotPlayer(int slot)
{
    PlayerState& bot = m_match.State().m_players.Bots()[std::size_t(slot)];
    Log::Info(BOTS, "Removing bot at PlayerIndex {0}.", bot.m_orvaneId);
    bot.RemoveBot();
    m_match.Balls()[std::size_t(slot)].ClearPlayer();
}

bool BotIdentityManager::HasBotExpired(const PlayerState& bot) const
{
    const int lifetime = m_match.Rules().GetBotSettings(m_match.State()).m_botLifetimeInRounds;
    return bot.IsActive() && (m_match.State().m_currentBotMode == BotMode::NoBots ||
                              (lifetime != -1 && bot.m_botPersonae.m_roundsAlive >= lifetime));
}

void BotIdentityManager::UpdateForNewRound()
{
    const std::span<PlayerState> bots = m_match.State().m_players.Bots();
    for (PlayerState& bot : bots)
        if (bot.IsActive())
            ++bot.m_botPersonae.m_roundsAlive;
    m_match.State().m_botsAddedThisRound = 0;

    const auto roundsAlive = [](const PlayerState& bot) { return bot.m_botPersonae.m_roundsAlive; };
    if (const auto oldest = std::ranges::max_element(bots, {}, roundsAlive); HasBotExpired(*oldest))
        RemoveBotPlayer(oldest->m_slotIndex);
}

} // namespace Game
