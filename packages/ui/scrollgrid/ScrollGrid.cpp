#include "packages/ui/scrollgrid/ScrollGrid.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<ScrollGrid> s_type;
} // namespace

void ScrollGrid::Describe(Engine::TypeBuilder<ScrollGrid>& type)
{
    type.Base<AScrollGrid>();
    type.Fields<&ScrollGrid::m_defaultObjects>();
}

void ScrollGrid::OnWake()
{
    if (!m_provider && !m_defaultObjectsOnlyPlaceholders)
        m_provider = &m_defaultProvider;
}

void ScrollGrid::SetProvider(IScrollGridProvider* provider)
{
    if (m_provider == provider)
        return;
    HideAllObjects();
    m_provider = provider;
    ResetAll(true);
}

void ScrollGrid::RefreshVisibleObjects()
{
    for (int i = FirstVisibleObjIndex(); i <= LastVisibleObjIndex(); ++i)
        if (ScrollGridObject* object = GetVisibleObjectAtIndex(i))
            m_provider->UpdateScrollGridObject(*object, ObjectAt(i).m_item);
}

IGridContent::Item ScrollGrid::ItemAt(int, int item)
{
    return ItemOf(m_provider->ScrollGridTemplate(item));
}

ScrollGridObject& ScrollGrid::ObjectTemplate(int index)
{
    return m_provider->ScrollGridTemplate(ObjectAt(index).m_item);
}

void ScrollGrid::UpdateObject(ScrollGridObject& object, int index, bool /*isReused*/)
{
    RepositionObject(object, index);
    m_provider->UpdateScrollGridObject(object, ObjectAt(index).m_item);
}

} // namespace UI
