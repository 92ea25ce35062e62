#pragma once

#include "engine/ui/canvas/RectTransform.h"

namespace Game
{

// Turns a round picture as it rolls along.
class RollingBall : public Engine::Component
{
public:
    Engine::Ref<Engine::RectTransform> m_way; // What moves.

    void OnLateUpdate() override;
    static void Describe(Engine::TypeBuilder<RollingBall>& type);

private:
    float m_lastPlace = 0;
};

} // namespace Game
