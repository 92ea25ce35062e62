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
    using Props = std::span<const EnvironmentLook::Prop>;
    // Once. The same level always gets the same. It comes up within a few frames, made by a worker. A decoration
    // takes the places of some of the environment's own things.
    void Build(const Level& level, const EnvironmentLook& look, const Engine::Colour& haze, Props decoration = {});

private:
    void AddSky(const EnvironmentLook::Land& land, const Engine::Colour& haze);
};

} // namespace Game
