#pragma once

#include "engine/events/Event.h"
#include "engine/ui/canvas/CanvasScaler.h"

namespace UI
{

// Keeps the interface at its size in the hand, but shrinks it where the screen is too small for it.
class DPICanvasScaler : public Engine::CanvasScaler
{
public:
    static void Describe(Engine::TypeBuilder<DPICanvasScaler>& type);

protected:
    void HandleConstantPhysicalSize() override;

private:
    float m_minPhysicalLength = 60; // Of the screen's shorter side that the interface needs.
};

// Stands beside the event system: how far a finger has to move before it drags, in the hand.
class DPIDragThreshold : public Engine::Component
{
public:
    void UpdateDragThreshold();

    void OnWake() override;
    static void Describe(Engine::TypeBuilder<DPIDragThreshold>& type);

private:
    float m_dragThresholdInInches = 0.125F;
};

} // namespace UI
