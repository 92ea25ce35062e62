#pragma once

#include "engine/ui/canvas/UIBehaviour.h"
#include "engine/ui/layout/ILayoutElement.h"
#include "engine/ui/layout/TextAnchor.h"

#include <vector>

namespace Engine
{

struct RectOffset
{
    int m_left = 0;
    int m_right = 0;
    int m_top = 0;
    int m_bottom = 0;

    // The side where an axis of a layout begins, left or above, and both together.
    float Start(int axis) const { return float(axis == 0 ? m_left : m_top); }
    float Sum(int axis) const { return float(axis == 0 ? m_left + m_right : m_top + m_bottom); }
    void Visit(Archive& archive);
};

// Puts the children beside each other and makes itself as large as they ask for. Each gets at least its smallest size,
// then up to the preferred one, then shares what is left by its flexible size.
class HorizontalOrVerticalLayoutGroup : public UIBehaviour, public ILayoutElement, public ILayoutGroup
{
public:
    // After a change by code, call SetDirty.
    RectOffset m_padding;
    TextAnchor m_childAlignment = TextAnchor::UpperLeft;
    float m_spacing = 0;
    // Whether children get their size from here; otherwise they keep theirs and only find their place.
    bool m_childControlWidth = true;
    bool m_childControlHeight = true;
    // Whether all children share the room that is left.
    bool m_childForceExpandWidth = false;
    bool m_childForceExpandHeight = false;

    void SetDirty();

    void CalculateLayoutInputHorizontal() override { Calculate(0); }
    void CalculateLayoutInputVertical() override { Calculate(1); }
    float MinWidth() override { return m_total[0].m_min; }
    float PreferredWidth() override { return m_total[0].m_preferred; }
    float FlexibleWidth() override { return m_total[0].m_flexible; }
    float MinHeight() override { return m_total[1].m_min; }
    float PreferredHeight() override { return m_total[1].m_preferred; }
    float FlexibleHeight() override { return m_total[1].m_flexible; }
    void SetLayoutHorizontal() override { Arrange(0); }
    void SetLayoutVertical() override { Arrange(1); }

    void OnEnable() override { SetDirty(); }
    void OnDisable() override { SetDirty(); }
    void OnChildrenChanged() override { SetDirty(); }
    void OnRectTransformDimensionsChange() override { SetDirty(); }
    void OnAnimationApplied() override { SetDirty(); }
    static void Describe(TypeBuilder<HorizontalOrVerticalLayoutGroup>& type);

protected:
    explicit HorizontalOrVerticalLayoutGroup(int axis) : m_axis(axis) {}

private:
    struct Sizes
    {
        float m_min = 0;
        float m_preferred = 0;
        float m_flexible = 0;
    };

    void FindChildren();
    Sizes SizesOf(const RectTransform& child, int axis) const;
    void Calculate(int axis);
    void Arrange(int axis);
    void ArrangeAlong(float size);
    void ArrangeAcross(int axis, float size);
    void Place(RectTransform& child, int axis, float start, float room, float size) const;

    int m_axis;
    Sizes m_total[2];
    std::vector<RectTransform*> m_children; // Of one layout pass.
};

class HorizontalLayoutGroup : public HorizontalOrVerticalLayoutGroup
{
public:
    HorizontalLayoutGroup() : HorizontalOrVerticalLayoutGroup(0) {}
};

class VerticalLayoutGroup : public HorizontalOrVerticalLayoutGroup
{
public:
    VerticalLayoutGroup() : HorizontalOrVerticalLayoutGroup(1) {}
};

} // namespace Engine
