#include "engine/ui/layout/LayoutRebuilder.h"

#include "engine/objects/Cast.h"
#include "engine/ui/canvas/CanvasUpdateRegistry.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/layout/ILayoutElement.h"

#include <algorithm>

namespace Engine
{

namespace
{

// Calls for each running component of a kind on the rectangle's object; answers whether there is one.
template<class T, class F>
bool ForEach(const RectTransform& rect, F&& call)
{
    bool found = false;
    const GameObject& object = rect.GetGameObject();
    for (std::size_t i = 1; i < object.Components().size(); ++i) // Behind the transform.
        if (Component* component = object.Components()[i]; component->IsActiveAndEnabled())
            if (T* match = QuickCast<T>(*component))
            {
                found = true;
                call(*match);
            }
    return found;
}

template<class T>
bool Has(const RectTransform& rect)
{
    return ForEach<T>(rect, [](T&) {});
}

template<class F>
void ForEachChild(const RectTransform& rect, F&& call)
{
    for (std::size_t i = 0; i < rect.Children().size(); ++i)
        if (RectTransform* child = RectTransform::Of(rect.Children()[i]))
            if (child->GetGameObject().ActiveSelf())
                call(*child);
}

void Calculate(RectTransform& rect, void (ILayoutElement::*input)())
{
    // Below an object without a say nothing depends on its children.
    if (!Has<ILayoutElement>(rect) && !Has<ILayoutGroup>(rect))
        return;
    ForEachChild(rect, [=](RectTransform& child) { Calculate(child, input); });
    ForEach<ILayoutElement>(rect, [=](ILayoutElement& element) { (element.*input)(); });
}

void Control(RectTransform& rect, void (ILayoutController::*set)())
{
    const bool controlled = ForEach<ILayoutController>(
        rect,
        [=](ILayoutController& controller)
        {
            if (dynamic_cast<ILayoutSelfController*>(&controller))
                (controller.*set)();
        });
    if (!controlled)
        return;
    ForEach<ILayoutController>(
        rect,
        [=](ILayoutController& controller)
        {
            if (!dynamic_cast<ILayoutSelfController*>(&controller))
                (controller.*set)();
        });
    ForEachChild(rect, [=](RectTransform& child) { Control(child, set); });
}

} // namespace

void LayoutRebuilder::MarkLayoutForRebuild(RectTransform& rect)
{
    RectTransform* root = &rect;
    for (RectTransform* parent = root->ParentRect(); parent && Has<ILayoutGroup>(*parent); parent = root->ParentRect())
        root = parent;
    if (root != &rect || Has<ILayoutController>(rect))
        CanvasUpdateRegistry::Current().RegisterLayout(*root);
}

void LayoutRebuilder::ForceRebuildLayoutImmediate(RectTransform& root)
{
    Calculate(root, &ILayoutElement::CalculateLayoutInputHorizontal);
    Control(root, &ILayoutController::SetLayoutHorizontal);
    Calculate(root, &ILayoutElement::CalculateLayoutInputVertical);
    Control(root, &ILayoutController::SetLayoutVertical);
}

// ---- Sizes ---------------------------------------------------------------------------------------------------------

namespace
{

using Size = float (ILayoutElement::*)();

float Ask(const RectTransform& rect, Size size)
{
    float result = 0;
    int highest = std::numeric_limits<int>::min();
    ForEach<ILayoutElement>(
        rect,
        [&](ILayoutElement& element)
        {
            const int priority = element.LayoutPriority();
            if (priority < highest)
                return;
            const float value = (element.*size)();
            if (value < 0)
                return;
            result = priority > highest ? value : std::max(result, value);
            highest = priority;
        });
    return result;
}

} // namespace

float LayoutUtility::GetMinSize(const RectTransform& rect, int axis)
{
    return Ask(rect, axis == 0 ? &ILayoutElement::MinWidth : &ILayoutElement::MinHeight);
}

float LayoutUtility::GetPreferredSize(const RectTransform& rect, int axis)
{
    const float preferred = Ask(rect, axis == 0 ? &ILayoutElement::PreferredWidth : &ILayoutElement::PreferredHeight);
    return std::max(GetMinSize(rect, axis), preferred);
}

float LayoutUtility::GetFlexibleSize(const RectTransform& rect, int axis)
{
    return Ask(rect, axis == 0 ? &ILayoutElement::FlexibleWidth : &ILayoutElement::FlexibleHeight);
}

} // namespace Engine
