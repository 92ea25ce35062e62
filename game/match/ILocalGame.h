#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "game/match/GameState.h"
#include "game/utils/LocalPlayer.h"

namespace Game
{

// The rest of the game on this device, as far as a match needs it. Nothing of it may decide what a peer simulates,
// unless all peers learn it.
class ILocalGame
{
public:
    virtual ~ILocalGame() = default;

    virtual const LocalPlayer& GetLocalPlayer() const = 0;

    // What the others learn when the local player joins. The id is the room's matter.
    virtual Rollback::PlayerData GetPlayerData() const = 0;

    // The match is over, and has yet to pay the player.
    virtual bool IsOwedFor(const GameState& match) const = 0;

    struct MatchOptions
    {
        std::vector<LevelOverrideData> m_courseOverrides;
        bool m_clearOverridesOnComplete = true;
        int m_nufPart = 0;
    };
    // For a match that this device starts.
    virtual MatchOptions GetMatchOptions() const = 0;

    // Shows a level unless it is there already. Answers which one is there in the end.
    virtual Engine::Task<LevelOverrideData>
    LoadLevel(const LevelOverrideData& level, Engine::CancellationToken token) = 0;
};

} // namespace Game
