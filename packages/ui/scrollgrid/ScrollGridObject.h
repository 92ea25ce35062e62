#pragma once

#include "engine/text/EnumNames.h"
#include "engine/ui/canvas/UIBehaviour.h"
#include "engine/ui/events/EventData.h"
#include "packages/core/gameobjectpool/Poolable.h"

namespace UI
{

// A cell of a scroll grid, and the template that cells are copies of.
class ScrollGridObject : public Core::Poolable
{
public:
    // Where the cell lies in its room, from the room's start on.
    enum class Anchor
    {
        AlignStart,
        AlignCenter,
        AlignEnd,
        ExpandSize // Fills it.
    };

    int m_columnSpan = 1; // 0 for all columns.
    int m_rowSpan = 1;
    Anchor m_horizontalAnchor = Anchor::AlignStart; // Among the columns.
    Anchor m_verticalAnchor = Anchor::AlignStart;   // Along the way that the grid scrolls.

    // The size that rows are made for: the rectangle's, unless another one was set.
    Engine::Vector2 Size() const;
    void SetSize(Engine::Vector2 size) { m_size = size; }

    Engine::RectTransform& GetRectTransform() const { return *Engine::RectTransform::Of(&GetTransform()); }
    static void Describe(Engine::TypeBuilder<ScrollGridObject>& type);

private:
    Engine::Vector2 m_size{-1, -1};
};
constexpr auto EnumNames(ScrollGridObject::Anchor)
{
    return Engine::NamesBetween<ScrollGridObject::Anchor::AlignStart, ScrollGridObject::Anchor::ExpandSize>();
}

class AScrollGrid;

// Tells a grid of the drags that its scroll view gets; stands on the same object as that one.
class ScrollGridDragListener : public Engine::Component,
                               public Engine::IBeginDragHandler,
                               public Engine::IEndDragHandler
{
public:
    Engine::Ref<AScrollGrid> m_scrollGrid;

    void OnBeginDrag(Engine::PointerEventData& eventData) override;
    void OnEndDrag(Engine::PointerEventData& eventData) override;
    static void Describe(Engine::TypeBuilder<ScrollGridDragListener>& type);
};

// Tells a grid of its window's size; stands on the viewport. Without one the grid shows nothing.
class ScrollGridTransformChangeListener : public Engine::UIBehaviour
{
public:
    Engine::Ref<AScrollGrid> m_scrollGrid;

    void OnRectTransformDimensionsChange() override;
    static void Describe(Engine::TypeBuilder<ScrollGridTransformChangeListener>& type);
};

} // namespace UI
