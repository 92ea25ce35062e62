#pragma once

#include "game/match/PlayerInput.h"
#include "game/utils/PlayerId.h"
#include "packages/rollback/PlayerData.h"

#include <string>

namespace Game
{

struct BotPersona
{
    static constexpr std::string_view DefaultName = "Name";

    std::string m_name{DefaultName}; // People have one too: it is what they are called when a bot takes over.
    std::uint16_t m_roundsAlive = 0;
};

enum class PlayState : std::uint8_t
{
    Unknown = 0,
    Spectating = 1,
    Playing = 2
};
constexpr auto EnumNames(PlayState)
{
    return Engine::NamesBetween<PlayState::Unknown, PlayState::Playing>();
}

// What a player does in one level.
struct LevelPart
{
    PlayerInput m_playerInput; // Of the frame being simulated, and not saved.
    PlayState m_currentState = PlayState::Unknown;
    bool m_isReady = false;
};

// Who sits in a place.
struct Occupant : LevelPart
{
    PlayerId m_orvaneId = NoPlayer;
    bool m_hasLeftTheGame = true; // Their id stays until the next level.
    int m_playerLevel = 0;
    int m_playerXp = 0;
    int m_playerScore = 0;
    BotPersona m_botPersonae;
};

// A place for a player, and whoever has it. Each slot has one for people and one for bots.
struct PlayerState : Occupant
{
    bool IsActive() const { return !m_orvaneId.IsNone(); }
    bool HasLeft() const { return IsActive() && m_hasLeftTheGame; }
    // A friend who left during an earlier level: only their place and their points are still there.
    bool IsAway() const { return HasLeft() && m_currentState == PlayState::Unknown; }

    void Seat(Occupant player) { static_cast<Occupant&>(*this) = std::move(player); }
    void Reset() { Seat({}); } // Boosts and seed stay.
    void ForgetLevel() { static_cast<LevelPart&>(*this) = {}; }
    void ResetSimulation(); // For the next level. Whoever has left frees their place.

    void SetHumanPlayer(const Rollback::PlayerData& player);
    void SetBotPlayer(PlayerId id, std::string name, int level, int xp, int score);
    void RemoveBot();

    void ConsumeBoost(BoostType type);
    void GiveBoosts(const BoostCounts& counts);

    void InitializePlayerSeed(std::uint32_t seed) { m_playerRandomSeed = std::max(seed, 1U); }
    void IncrementPlayerSeed();

    // Fixed.
    bool m_isBot = false;
    int m_slotIndex = 0;

    BoostCounts m_playerBoosts;
    std::uint32_t m_playerRandomSeed = 1; // Never 0.
};

// All players: first the states for people, by slot, then those for bots.
class PlayerCollection
{
public:
    explicit PlayerCollection(int maxPlayerSlots);

    std::span<PlayerState> PlayerStates() { return m_states; }
    std::span<const PlayerState> PlayerStates() const { return m_states; }
    std::span<PlayerState> Humans() { return PlayerStates().first(m_states.size() / 2); }
    std::span<const PlayerState> Humans() const { return PlayerStates().first(m_states.size() / 2); }
    std::span<PlayerState> Bots() { return PlayerStates().last(m_states.size() / 2); }
    std::span<const PlayerState> Bots() const { return PlayerStates().last(m_states.size() / 2); }

    // The first of that id, or null.
    PlayerState* TryGetPlayerState(PlayerId id);
    const PlayerState* TryGetPlayerState(PlayerId id) const;

    bool IsPlayerCurrentlyPlaying(PlayerId id) const;
    // Not counting who is away.
    bool IsAnyHumansActive() const;
    int ActivePlayerCount() const; // Slots with a player of either kind.

private:
    std::vector<PlayerState> m_states;
};

} // namespace Game
