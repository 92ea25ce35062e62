#pragma once

#include "engine/ui/canvas/UIBehaviour.h"

namespace Engine
{

// Makes everything on its object and below clearer, and decides whether it can be used.
class CanvasGroup : public UIBehaviour
{
public:
    float Alpha() const { return m_alpha; }
    void SetAlpha(float alpha);

    // Controls below a group that is not interactable are disabled.
    void SetInteractable(bool interactable);

    // When false, pointers reach what lies behind.
    bool m_blocksRaycasts = true;
    // Groups above count for nothing here.
    bool m_ignoreParentGroups = false;

    // What the groups on an object and above it allow together.
    static bool AllowInteraction(const RectTransform& rect) { return Allow(rect, &CanvasGroup::m_interactable); }
    static bool AllowRaycasts(const RectTransform& rect) { return Allow(rect, &CanvasGroup::m_blocksRaycasts); }

    void OnEnable() override;
    void OnDisable() override;
    void OnAnimationApplied() override;
    static void Describe(TypeBuilder<CanvasGroup>& type);

private:
    static bool Allow(const RectTransform& rect, bool CanvasGroup::*what);

    float m_alpha = 1;
    bool m_interactable = true;
};

} // namespace Engine
