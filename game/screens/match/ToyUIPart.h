#pragma once

#include "game/interface/RIROFlowManager.h"

namespace Game
{

// A part of the match's display that looks after itself. The display finds those below its object, seen or not.
class ToyUIPart : public Engine::Component
{
public:
    // When the display comes up.
    virtual void Initialise(const ScreenServices& game) { m_game = &game; }
    // After each step of the match. It changes only what has become different.
    virtual void SimulationUpdated() {}

protected:
    const ScreenServices& Game() const { return *m_game; }

private:
    const ScreenServices* m_game = nullptr;
};

} // namespace Game
