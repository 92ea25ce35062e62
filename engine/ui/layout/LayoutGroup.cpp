#include "engine/ui/layout/LayoutGroup.h"

#include "engine/objects/Cast.h"
#include "engine/objects/Values.h"
#include "engine/ui/layout/LayoutRebuilder.h"

#include <algorithm>

namespace Engine
{

namespace
{

const RegisteredType<HorizontalLayoutGroup> s_horizontal;
const RegisteredType<VerticalLayoutGroup> s_vertical;

bool IgnoresLayout(const RectTransform& rect)
{
    return std::ranges::any_of(
        rect.GetGameObject().Components(),
        [](Component* component)
        {
            auto* ignorer = QuickCast<ILayoutIgnorer>(*component);
            return ignorer && component->IsActiveAndEnabled() && ignorer->IgnoreLayout();
        });
}

} // namespace

void RectOffset::Visit(Archive& archive)
{
    archive.Field("left", m_left);
    archive.Field("right", m_right);
    archive.Field("top", m_top);
    archive.Field("bottom", m_bottom);
}

void HorizontalOrVerticalLayoutGroup::Describe(TypeBuilder<HorizontalOrVerticalLayoutGroup>& type)
{
    using Group = HorizontalOrVerticalLayoutGroup;
    type.Base<UIBehaviour>();
    type.Fields<
        &Group::m_padding, &Group::m_childAlignment, &Group::m_spacing, &Group::m_childControlWidth,
        &Group::m_childControlHeight, &Group::m_childForceExpandWidth, &Group::m_childForceExpandHeight>();
}

void HorizontalOrVerticalLayoutGroup::SetDirty()
{
    LayoutRebuilder::MarkLayoutForRebuild(GetRectTransform());
}

void HorizontalOrVerticalLayoutGroup::FindChildren()
{
    m_children.clear();
    for (Transform* child : GetTransform().Children())
        if (RectTransform* rect = RectTransform::Of(child))
            if (child->GetGameObject().ActiveSelf() && !IgnoresLayout(*rect))
                m_children.push_back(rect);
}

HorizontalOrVerticalLayoutGroup::Sizes
HorizontalOrVerticalLayoutGroup::SizesOf(const RectTransform& child, int axis) const
{
    const bool controls = axis == 0 ? m_childControlWidth : m_childControlHeight;
    const bool expands = axis == 0 ? m_childForceExpandWidth : m_childForceExpandHeight;
    Sizes sizes;
    if (controls)
        sizes = {
            LayoutUtility::GetMinSize(child, axis), LayoutUtility::GetPreferredSize(child, axis),
            LayoutUtility::GetFlexibleSize(child, axis)};
    else
        sizes.m_min = sizes.m_preferred = child.Size()[axis];
    if (expands)
        sizes.m_flexible = std::max(sizes.m_flexible, 1.0F);
    return sizes;
}

void HorizontalOrVerticalLayoutGroup::Calculate(int axis)
{
    FindChildren();
    Sizes total;
    for (const RectTransform* child : m_children)
    {
        const Sizes sizes = SizesOf(*child, axis);
        if (axis == m_axis)
            total = {
                total.m_min + sizes.m_min, total.m_preferred + sizes.m_preferred, total.m_flexible + sizes.m_flexible};
        else
            total = {
                std::max(total.m_min, sizes.m_min), std::max(total.m_preferred, sizes.m_preferred),
                std::max(total.m_flexible, sizes.m_flexible)};
    }
    float around = m_padding.Sum(axis);
    if (axis == m_axis && !m_children.empty())
        around += m_spacing * float(m_children.size() - 1);
    m_total[axis] = {total.m_min + around, total.m_preferred + around, total.m_flexible};
}

void HorizontalOrVerticalLayoutGroup::Arrange(int axis)
{
    const float size = GetRectTransform().Size()[axis];
    if (axis == m_axis)
        ArrangeAlong(size);
    else
        ArrangeAcross(axis, size);
}

void HorizontalOrVerticalLayoutGroup::ArrangeAlong(float size)
{
    const Sizes& total = m_total[m_axis];
    const float spare = std::max(0.0F, size - total.m_preferred);
    const float wish = total.m_preferred - total.m_min;
    const float granted = wish > 0 ? std::clamp((size - total.m_min) / wish, 0.0F, 1.0F) : 0;
    float start = m_padding.Start(m_axis);
    if (total.m_flexible <= 0)
        start += spare * FractionOf(m_childAlignment, m_axis);
    for (RectTransform* child : m_children)
    {
        const Sizes sizes = SizesOf(*child, m_axis);
        float room = Lerp(sizes.m_min, sizes.m_preferred, granted);
        if (total.m_flexible > 0)
            room += spare * sizes.m_flexible / total.m_flexible;
        Place(*child, m_axis, start, room, room);
        start += room + m_spacing;
    }
}

void HorizontalOrVerticalLayoutGroup::ArrangeAcross(int axis, float size)
{
    const float room = size - m_padding.Sum(axis);
    for (RectTransform* child : m_children)
    {
        const Sizes sizes = SizesOf(*child, axis);
        const float largest = sizes.m_flexible > 0 ? room : sizes.m_preferred;
        Place(*child, axis, m_padding.Start(axis), room, std::max(sizes.m_min, std::min(room, largest)));
    }
}

void HorizontalOrVerticalLayoutGroup::Place(RectTransform& child, int axis, float start, float room, float size) const
{
    if (!(axis == 0 ? m_childControlWidth : m_childControlHeight))
        size = child.Size()[axis];
    const float inset = start + (room - size) * FractionOf(m_childAlignment, axis);
    child.SetInsetAndSizeFromParentEdge(axis == 0 ? RectTransform::Edge::Left : RectTransform::Edge::Top, inset, size);
}

} // namespace Engine
