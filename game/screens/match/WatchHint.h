#pragma once

#include "game/screens/match/ToyUIPart.h"

namespace Game
{

// Tells players in the hole that a tap shows the others, until they have tried it once.
class WatchHint : public ToyUIPart
{
public:
    void SimulationUpdated() override;
    static void Describe(Engine::TypeBuilder<WatchHint>& type) { type.Base<Engine::Component>(); }
};

} // namespace Game
