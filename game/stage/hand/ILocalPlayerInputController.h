#pragma once

#include "engine/maths/Vector.h"

namespace Game
{

// What a finger on the course does, from its press to its release. Positions are pixels.
class ILocalPlayerInputController
{
public:
    virtual ~ILocalPlayerInputController() = default;
    virtual void Tick() = 0; // Once a frame in between.
    virtual void InputScreenPress(Engine::Vector2 screenPosition) = 0;
    virtual void InputScreenMove(Engine::Vector2 screenPosition) = 0;
    virtual void InputScreenRelease(Engine::Vector2 screenPosition) = 0;
    virtual void InputScreenCancel() {} // In place of a release, when the device took the finger away.
};

} // namespace Game
