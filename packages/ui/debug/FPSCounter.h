#pragma once

#include "engine/objects/Component.h"

namespace UI
{

// Writes into the text on its object how many frames a second there are.
class FPSCounter : public Engine::Component
{
public:
    float m_updateFrequency = 0.5F; // Seconds from one reading to the next.

    bool IsEnabled() const { return GetGameObject().ActiveSelf(); }
    void ToggleDisplay(bool value) { GetGameObject().SetActive(value); }

    void OnEnable() override;
    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<FPSCounter>& type);

private:
    double m_lastTime = 0;
    double m_nextTime = 0;
    int m_frameCount = 0;
};

} // namespace UI
