#include "packages/ui/scrollgrid/GroupedScrollGrid.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<ScrollGridGroup> s_group;
const Engine::RegisteredType<GroupedScrollGrid> s_type;
} // namespace

void ScrollGridGroup::Describe(Engine::TypeBuilder<ScrollGridGroup>& type)
{
    type.Base<Core::Poolable>();
    type.Field<&ScrollGridGroup::m_headerHeight>("HeaderHeight");
    type.Field<&ScrollGridGroup::m_footerHeight>("FooterHeight");
}

void GroupedScrollGrid::StaticGroup::Visit(Engine::Archive& archive)
{
    archive.Field("Group", m_group);
    archive.Field("Objects", m_objects);
}

void GroupedScrollGrid::FloatRectOffset::Visit(Engine::Archive& archive)
{
    archive.Field("Left", m_left);
    archive.Field("Right", m_right);
    archive.Field("Top", m_top);
    archive.Field("Bottom", m_bottom);
}

void GroupedScrollGrid::Describe(Engine::TypeBuilder<GroupedScrollGrid>& type)
{
    type.Base<AScrollGrid>();
    type.Fields<
        &GroupedScrollGrid::m_defaultGroups, &GroupedScrollGrid::m_groupSpacing, &GroupedScrollGrid::m_groupPadding>();
}

void GroupedScrollGrid::OnWake()
{
    if (!m_provider && !m_defaultObjectsOnlyPlaceholders)
        m_provider = &m_defaultProvider;
}

void GroupedScrollGrid::OnDestroy()
{
    AScrollGrid::OnDestroy();
    if (m_groupPool && m_despawnPooledObjectsOnDestroy)
        m_groupPool->DespawnAllObjects();
}

void GroupedScrollGrid::SetProvider(IGroupedScrollGridProvider* provider)
{
    if (m_provider == provider)
        return;
    HideAllObjects();
    m_provider = provider;
    ResetAll(true);
}

void GroupedScrollGrid::RefreshVisibleObjects()
{
    for (int i = m_groupPool ? m_groupPool->FirstVisibleIdx() : 0; m_groupPool && i <= m_groupPool->LastVisibleIdx();
         ++i)
        if (ScrollGridGroup* group = m_groupPool->GetVisibleObjectAtIndex(i))
            m_provider->UpdateScrollGridGroup(*group, GroupPlace(i).m_group);
    for (int i = FirstVisibleObjIndex(); i <= LastVisibleObjIndex(); ++i)
        if (ScrollGridObject* object = GetVisibleObjectAtIndex(i))
            m_provider->UpdateScrollGridObject(*object, ObjectAt(i).m_group, ObjectAt(i).m_item);
}

// ---- What lies where -----------------------------------------------------------------------------------------------

void GroupedScrollGrid::AddGroupSpacing(GridLayout::Settings& settings) const
{
    settings.m_groupSpacing = m_groupSpacing;
    settings.m_groupStartPadding = m_isHorizontal ? m_groupPadding.m_left : m_groupPadding.m_top;
    settings.m_groupEndPadding = m_isHorizontal ? m_groupPadding.m_right : m_groupPadding.m_bottom;
}

GridColumns::Room GroupedScrollGrid::ColumnRoom() const
{
    GridColumns::Room room = AScrollGrid::ColumnRoom();
    room.m_startPadding += m_isHorizontal ? m_groupPadding.m_top : m_groupPadding.m_left;
    room.m_endPadding += m_isHorizontal ? m_groupPadding.m_bottom : m_groupPadding.m_right;
    return room;
}

IGridContent::Group GroupedScrollGrid::GroupAt(int group)
{
    const ScrollGridGroup& original = m_provider->ScrollGridGroupTemplate(group);
    return {m_provider->ScrollGridItemCount(group), original.m_headerHeight, original.m_footerHeight};
}

IGridContent::Item GroupedScrollGrid::ItemAt(int group, int item)
{
    return ItemOf(m_provider->ScrollGridObjectTemplate(group, item));
}

// ---- Cells and groups ----------------------------------------------------------------------------------------------

ScrollGridObject& GroupedScrollGrid::ObjectTemplate(int index)
{
    return m_provider->ScrollGridObjectTemplate(ObjectAt(index).m_group, ObjectAt(index).m_item);
}

void GroupedScrollGrid::UpdateObject(ScrollGridObject& object, int index, bool /*isReused*/)
{
    RepositionObject(object, index);
    m_provider->UpdateScrollGridObject(object, ObjectAt(index).m_group, ObjectAt(index).m_item);
}

class GroupedScrollGrid::GroupHandler : public IScrollGridPoolHandler<ScrollGridGroup>
{
public:
    explicit GroupHandler(GroupedScrollGrid& grid) : m_grid(grid) {}

    ScrollGridGroup& ObjectTemplate(int index) override
    {
        return m_grid.m_provider->ScrollGridGroupTemplate(m_grid.GroupPlace(index).m_group);
    }

    void UpdateObject(ScrollGridGroup& group, int index, bool isReused) override
    {
        RepositionObject(group, index);
        if (!isReused)
            group.GetTransform().SetSiblingIndex(0); // Behind the cells.
        m_grid.m_provider->UpdateScrollGridGroup(group, m_grid.GroupPlace(index).m_group);
    }

    void RepositionObject(ScrollGridGroup& group, int index) override
    {
        const GridLayout::Group& place = m_grid.GroupPlace(index);
        const GridColumns::Room room = m_grid.AScrollGrid::ColumnRoom();
        m_grid.Place(
            group.GetRectTransform(), m_grid.ColumnAxis(), room.m_startPadding,
            room.m_width - room.m_startPadding - room.m_endPadding);
        m_grid.Place(group.GetRectTransform(), m_grid.RowAxis(), place.m_start, place.m_end - place.m_start);
    }

    void HideObjects(std::span<ScrollGridGroup* const> groups) override
    {
        for (ScrollGridGroup* group : groups)
        {
            m_grid.Hide(group->GetRectTransform());
            m_grid.m_provider->ScrollGridGroupHidden(*group);
        }
    }

private:
    GroupedScrollGrid& m_grid;
};

void GroupedScrollGrid::HideAllObjects()
{
    AScrollGrid::HideAllObjects();
    if (m_groupPool)
        m_groupPool->Reset();
}

void GroupedScrollGrid::PopulateRows(GridLayout::Range rows, bool reposition)
{
    if (!m_groupPool)
    {
        m_groupHandler = std::make_unique<GroupHandler>(*this);
        m_groupPool = std::make_unique<ScrollGridPool<ScrollGridGroup>>(Content(), *m_groupHandler);
    }
    const auto groupOf = [this](int row) { return Layout().Rows()[std::size_t(row)].m_group; };
    m_groupPool->UpdateVisibleObjects(groupOf(rows.first), groupOf(rows.second), reposition);
}

// ---- Indices and scrolling -----------------------------------------------------------------------------------------

int GroupedScrollGrid::GroupItemIndexToObjIndex(int groupIndex, int itemIndex) const
{
    if (groupIndex < 0 || itemIndex < 0 || groupIndex >= m_provider->ScrollGridGroupCount() ||
        itemIndex >= m_provider->ScrollGridItemCount(groupIndex))
        return GridLayout::None;
    int index = itemIndex;
    for (int group = 0; group < groupIndex; ++group)
        index += m_provider->ScrollGridItemCount(group);
    return index;
}

std::pair<int, int> GroupedScrollGrid::ObjIndexToGroupItemIndex(int index) const
{
    return {ObjectAt(index).m_group, ObjectAt(index).m_item};
}

float GroupedScrollGrid::PositionForGroup(int groupIndex, float alignment) const
{
    const GridLayout::Group& place = GroupPlace(groupIndex);
    return PositionFor(place.m_start, place.m_end, m_groupSpacing, alignment);
}

float GroupedScrollGrid::PositionForItem(int groupIndex, int itemIndex, float alignment)
{
    return PositionForIndex(GroupItemIndexToObjIndex(groupIndex, itemIndex), alignment);
}

void GroupedScrollGrid::MoveToGroupItemIndex(int groupIndex, int itemIndex, float alignment)
{
    Scroll(
        [=, this] {
            MoveTo(
                itemIndex < 0 ? PositionForGroup(groupIndex, 0.5F) : PositionForItem(groupIndex, itemIndex, alignment));
        },
        false);
}

void GroupedScrollGrid::TweenScrollToGroupItemIndex(
    int groupIndex, int itemIndex, float alignment, const ScrollWay& way)
{
    Scroll(
        [=, this]
        {
            TweenTo(
                itemIndex < 0 ? PositionForGroup(groupIndex, alignment)
                              : PositionForItem(groupIndex, itemIndex, alignment),
                alignment, way);
        },
        way.m_duration > 0);
}

} // namespace UI
