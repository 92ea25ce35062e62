#pragma once

#include "engine/objects/Component.h"

namespace Game
{

// The scenery for one shape of level, which is its name.
class EnvironmentShape : public Engine::Component
{
};

// The root of an environment's scene, with a shape below it for each kind of level.
class Environment : public Engine::Component
{
public:
    // Shows that shape alone.
    void ToggleLevel(std::string_view shapeType);
};

} // namespace Game
