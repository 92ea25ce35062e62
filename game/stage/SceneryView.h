#pragma once

#include "game/stage/EnvironmentLook.h"
#include "game/stage/StageView.h"
#include "game/world/Level.h"

namespace Game
{

// The land around a course, what stands there, the sea and the sky.
class SceneryView : public StageView
{
public:
    // Once. The same level always gets the same. It comes up within a few frames, made by a worker.
    void Build(const Level& level, const EnvironmentLook& look, const Engine::Colour& haze);

private:
    void AddSky(const EnvironmentLook::Land& land, const Engine::Colour& haze);
};

} // namespace Game
