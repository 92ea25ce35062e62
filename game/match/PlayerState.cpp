#include "game/match/PlayerState.h"

#include "game/utils/LogID.h"
#include "game/utils/MatchRandom.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::SIMULATION;

namespace
{

bool IsThere(const PlayerState& player)
{
    return player.IsActive() && !player.IsAway();
}

} // namespace

void PlayerState::ResetSimulation()
{
    if (HasLeft())
        return Reset();
    ForgetLevel();
}

void PlayerState::SetHumanPlayer(const Rollback::PlayerData& player)
{
    Log::Info(SIMULATION, "{0} is now a human", player.m_playerId);
    const std::optional<PlayerId> known = PlayerId::Parse(player.m_playerId);
    if (!known)
        Log::Error(SIMULATION, "Could not parse player id to long {0}", player.m_playerId);
    const PlayerId id = known.value_or(PlayerId(0));
    if (m_orvaneId != id)
        Reset(); // Nothing of whoever had the place before.
    m_orvaneId = id;
    m_hasLeftTheGame = false;
    m_playerBoosts = {};
    for (std::size_t i = 0; i < std::min(player.m_boosts.size(), AllBoosts.size()); ++i)
        m_playerBoosts[AllBoosts[i]] = std::clamp(player.m_boosts[i], 0, PlayerInput::MaxBoosts);
    m_playerLevel = player.m_level;
    m_playerXp = player.m_xp;
    m_botPersonae.m_name = player.m_name;
}

void PlayerState::SetBotPlayer(PlayerId id, std::string name, int level, int xp, int score)
{
    Log::Info(SIMULATION, "{0} is now a bot", id);
    Seat(
        {.m_orvaneId = id,
         .m_hasLeftTheGame = false,
         .m_playerLevel = level,
         .m_playerXp = xp,
         .m_playerScore = score,
         .m_botPersonae = {std::move(name), 0}});
}

void PlayerState::RemoveBot()
{
    Seat({.m_playerLevel = m_playerLevel, .m_playerXp = m_playerXp, .m_botPersonae = {"", 0}}); // For the next bot.
}

void PlayerState::ConsumeBoost(BoostType type)
{
    if (type == BoostType::None)
        return;
    std::int32_t& held = m_playerBoosts[type];
    held = std::max(held - 1, 0);
}

void PlayerState::GiveBoosts(const BoostCounts& counts)
{
    for (const BoostType type : AllBoosts)
        m_playerBoosts[type] = std::min(m_playerBoosts[type] + counts[type], PlayerInput::MaxBoosts);
}

void PlayerState::IncrementPlayerSeed()
{
    m_playerRandomSeed = MatchRandom(m_playerRandomSeed).Below(0xFFFF'FFFE) + 1;
}

PlayerCollection::PlayerCollection(int maxPlayerSlots) : m_states(std::size_t(2 * maxPlayerSlots))
{
    for (int i = 0; i < 2 * maxPlayerSlots; ++i)
    {
        m_states[std::size_t(i)].m_isBot = i >= maxPlayerSlots;
        m_states[std::size_t(i)].m_slotIndex = i % maxPlayerSlots;
    }
}

PlayerState* PlayerCollection::TryGetPlayerState(PlayerId id)
{
    return const_cast<PlayerState*>(std::as_const(*this).TryGetPlayerState(id));
}

const PlayerState* PlayerCollection::TryGetPlayerState(PlayerId id) const
{
    if (id.IsNone())
        return nullptr;
    const auto found = std::ranges::find(m_states, id, &PlayerState::m_orvaneId);
    return found == m_states.end() ? nullptr : &*found;
}

bool PlayerCollection::IsPlayerCurrentlyPlaying(PlayerId id) const
{
    const PlayerState* player = TryGetPlayerState(id);
    return player && player->m_currentState == PlayState::Playing;
}

bool PlayerCollection::IsAnyHumansActive() const
{
    return std::ranges::any_of(Humans(), IsThere);
}

int PlayerCollection::ActivePlayerCount() const
{
    int count = 0;
    for (std::size_t slot = 0; slot < m_states.size() / 2; ++slot)
        count += IsThere(Humans()[slot]) || Bots()[slot].IsActive();
    return count;
}

} // namespace Game
