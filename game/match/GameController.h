#pragma once

#include "game/match/ILocalGame.h"
#include "game/match/Match.h"

namespace Game
{

// Plays a match by its rules: who takes part, what they do, and how one phase follows another. All that it knows is in
// the match's state.
class GameController
{
public:
    explicit GameController(Match& match) : m_match(match) {}

    // A new one in its lobby. Bots are about as good as the player who starts it.
    void StartMatch(GameMode mode, const ILocalGame::MatchOptions& options, int playerLevel);

    // Where a frame begins: first who comes and goes, with what a newcomer has told, if anything, then what everybody
    // does.
    void PlayerJoined(int slot, const Rollback::PlayerData* player, bool isNew);
    void PlayerLeft(int slot);
    void ApplyInputs(Frame frame, IBotInputs& bots);

    // In each sub-frame, before the balls move.
    void AdvanceFrame(SubFrame subFrame);
    void EnterPhase(GamePhase phase, SubFrame subFrame);

private:
    void ApplyInput(PlayerState& player, Ball& ball);
    bool IsBelievable(const PlayerInput& input, const Ball& ball) const;

    Match& m_match;
};

} // namespace Game
