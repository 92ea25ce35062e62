#pragma once

#include "engine/events/Event.h"
#include "engine/objects/Component.h"

namespace Game
{

// On a group of the match's interface: a finger that aims or turns the camera goes through it.
class ToyInputBlockingGroup : public Engine::Component
{
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    void SetBlocksRaycasts(bool blocks);

    Engine::HandlerId m_pressed;
    Engine::HandlerId m_released;
};

} // namespace Game
