#pragma once

#include "game/match/Match.h"

namespace Game
{

// What happens in one phase of a match. Phases keep nothing themselves: all of it is in the match's state.
class AState
{
public:
    // The shortest that a phase with a waiting time lasts.
    static constexpr SubFrame MIN_NEXT_PHASE_DELAY{3};

    virtual ~AState() = default;
    virtual void EnterState(Match& match, SubFrame subFrame) const = 0;

    // One sub-frame. Answers the next phase, or Undefined to stay.
    virtual GamePhase AdvanceFrame(Match& match, SubFrame subFrame) const = 0;

    virtual void PlayerJoined(Match&, int /*slot*/) const {}
    virtual void PlayerLeft(Match&, int /*slot*/) const {}

protected:
    static void EndAfter(Match& match, SubFrame subFrame, double seconds)
    {
        match.State().m_nextPhaseAtFrame = subFrame + std::max(MIN_NEXT_PHASE_DELAY, match.SecondsToSubFrames(seconds));
    }
};

// Players gather. Bots take free slots one by one.
class LobbyState : public AState
{
public:
    void EnterState(Match& match, SubFrame subFrame) const override;
    GamePhase AdvanceFrame(Match& match, SubFrame subFrame) const override;
    void PlayerLeft(Match& match, int slot) const override;
};

// Each player whose device has loaded the level gets a ball at its start.
class LoadingState : public AState
{
public:
    void EnterState(Match& match, SubFrame subFrame) const override;
    GamePhase AdvanceFrame(Match& match, SubFrame subFrame) const override;
    void PlayerJoined(Match& match, int slot) const override;
};

// Balls are shot, until time is up or everybody has sunk theirs.
class ToyState : public AState
{
public:
    void EnterState(Match& match, SubFrame subFrame) const override;
    GamePhase AdvanceFrame(Match& match, SubFrame subFrame) const override;
};

// The level's results are shown. Then the next one comes, or the match ends.
class ResultsState : public AState
{
public:
    void EnterState(Match& match, SubFrame subFrame) const override;
    GamePhase AdvanceFrame(Match& match, SubFrame subFrame) const override;
};

} // namespace Game
