#pragma once

#include "game/match/Match.h"

namespace Game
{

// Takes a match from phase to phase. The phase itself is in the match's state.
class GameController
{
public:
    explicit GameController(Match& match) : m_match(match) {}

    void AdvanceFrame(SubFrame subFrame);
    void EnterPhase(GamePhase phase, SubFrame subFrame);

    void PlayerJoined(int slot);
    void PlayerLeft(int slot);

private:
    Match& m_match;
};

} // namespace Game
