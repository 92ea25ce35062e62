#include "packages/ui/scrollgrid/ScrollGridObject.h"

#include "engine/objects/Values.h"
#include "packages/ui/scrollgrid/AScrollGrid.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<ScrollGridObject> s_object;
const Engine::RegisteredType<ScrollGridDragListener> s_dragListener;
const Engine::RegisteredType<ScrollGridTransformChangeListener> s_changeListener;
} // namespace

void ScrollGridObject::Describe(Engine::TypeBuilder<ScrollGridObject>& type)
{
    type.Base<Core::Poolable>();
    type.Field<&ScrollGridObject::m_columnSpan>("ColumnSpan");
    type.Field<&ScrollGridObject::m_rowSpan>("RowSpan");
    type.Field<&ScrollGridObject::m_horizontalAnchor>("HorizontalAnchor");
    type.Field<&ScrollGridObject::m_verticalAnchor>("VerticalAnchor");
}

Engine::Vector2 ScrollGridObject::Size() const
{
    const Engine::Vector2 own = GetRectTransform().Size();
    return {m_size.x < 0 ? own.x : m_size.x, m_size.y < 0 ? own.y : m_size.y};
}

void ScrollGridDragListener::Describe(Engine::TypeBuilder<ScrollGridDragListener>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ScrollGridDragListener::m_scrollGrid>();
}

void ScrollGridDragListener::OnBeginDrag(Engine::PointerEventData&)
{
    if (m_scrollGrid)
        m_scrollGrid->OnBeginDrag();
}

void ScrollGridDragListener::OnEndDrag(Engine::PointerEventData&)
{
    if (m_scrollGrid)
        m_scrollGrid->OnEndDrag();
}

void ScrollGridTransformChangeListener::Describe(Engine::TypeBuilder<ScrollGridTransformChangeListener>& type)
{
    type.Base<Engine::UIBehaviour>();
    type.Fields<&ScrollGridTransformChangeListener::m_scrollGrid>();
}

void ScrollGridTransformChangeListener::OnRectTransformDimensionsChange()
{
    if (m_scrollGrid)
        m_scrollGrid->OnViewportChange();
}

} // namespace UI
