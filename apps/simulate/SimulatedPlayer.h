#pragma once

#include "apps/simulate/RecordedPlayer.h"
#include "apps/simulate/StateHashes.h"
#include "apps/simulate/World.h"
#include "apps/simulate/aiming/AimingPlayer.h"
#include "game/start/RiroGame.h"

// A device with a player, who plays from recordings unless a skill is given.
class SimulatedPlayer
{
public:
    SimulatedPlayer(
        World& world, std::int64_t userId, std::string alias, int index, std::uint64_t seed, const Skill* skill,
        std::span<const TriedSetting> settings, std::filesystem::path dataFolder, StateHashes::Listener hashes);

    Game::RiroGame& Game() { return m_game; }
    bool IsOut() const { return m_isOut; } // Of the match, for good.
    void Leave();

    void NextFrame();

private:
    Engine::Task<> PlayElsewhere(Game::GameMode mode);

    Game::RiroGame m_game;
    RecordedPlayer m_player;
    std::optional<AimingPlayer> m_aimingPlayer;
    StateHashes m_hashes;
    bool m_isOut = false;
};
