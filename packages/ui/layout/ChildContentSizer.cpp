#include "packages/ui/layout/ChildContentSizer.h"

#include "engine/objects/Values.h"
#include "engine/ui/layout/LayoutRebuilder.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<ChildContentSizeFitter> s_fitter;
const Engine::RegisteredType<ChildContentSizeLayoutElement> s_element;
} // namespace

void ChildContentSizer::Describe(Engine::TypeBuilder<ChildContentSizer>& type)
{
    type.Base<Engine::UIBehaviour>();
    type.Fields<
        &ChildContentSizer::m_padding, &ChildContentSizer::m_horizontalFit, &ChildContentSizer::m_verticalFit>();
}

void ChildContentSizer::SetFit(FitMode& field, FitMode fit)
{
    if (std::exchange(field, fit) != fit && IsActiveAndEnabled())
        SetDirty();
}

void ChildContentSizer::SetDirty()
{
    Engine::LayoutRebuilder::MarkLayoutForRebuild(GetRectTransform());
}

std::optional<float> ChildContentSizer::PlaceChild(int axis) const
{
    const FitMode fit = axis == 0 ? m_horizontalFit : m_verticalFit;
    const auto children = GetTransform().Children();
    Engine::RectTransform* child = children.empty() ? nullptr : Engine::RectTransform::Of(children.front());
    if (fit == FitMode::Unconstrained || !child)
        return std::nullopt;
    const float size = fit == FitMode::MinSize ? Engine::LayoutUtility::GetMinSize(*child, axis)
                                               : Engine::LayoutUtility::GetPreferredSize(*child, axis);
    using Edge = Engine::RectTransform::Edge;
    child->SetInsetAndSizeFromParentEdge(axis == 0 ? Edge::Left : Edge::Top, m_padding.Start(axis), size);
    return size + m_padding.Sum(axis);
}

void ChildContentSizeFitter::Fit(int axis)
{
    if (const auto size = PlaceChild(axis))
        GetRectTransform().SetSizeWithCurrentAnchors(axis, *size);
}

void ChildContentSizeLayoutElement::Calculate(int axis)
{
    if (const auto size = PlaceChild(axis))
        m_preferredSize[axis] = *size;
}

} // namespace UI
