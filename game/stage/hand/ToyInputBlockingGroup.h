#pragma once

#include "engine/animation/Tween.h"
#include "engine/events/Event.h"
#include "engine/objects/Component.h"

namespace Game
{

// On a group of the match's interface: a finger that aims or turns the camera goes through it. Where the way of an aim
// would lie below, it can make room for that.
class ToyInputBlockingGroup : public Engine::Component
{
public:
    void OnEnable() override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<ToyInputBlockingGroup>& type);

private:
    void SetInUse(bool isInUse, float alpha);

    float m_alphaWhileAiming = 1;
    Engine::Tween m_fade;
    Engine::Subscription<> m_pressed;
    Engine::Subscription<> m_released;
};

} // namespace Game
