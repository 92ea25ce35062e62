#pragma once

#include "engine/ui/canvas/IRaycastFilter.h"
#include "engine/ui/canvas/UIBehaviour.h"

namespace Engine
{

// Cuts off maskable graphics below it where they leave its rectangle. Cheaper than a Mask, and as straight as the
// canvas: a turned rectangle cuts at the upright one around it.
class RectMask2D : public UIBehaviour, public IRaycastFilter
{
public:
    bool IsRaycastLocationValid(Vector2 screenPoint, const Camera* camera) override;

    void OnEnable() override;
    void OnDisable() override;
    static void Describe(TypeBuilder<RectMask2D>& type);
};

} // namespace Engine
