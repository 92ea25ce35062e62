#pragma once

#include "packages/ui/scrollgrid/AScrollGrid.h"

namespace UI
{

// What stands behind a group's items, from its header to its footer; and the template for it.
class ScrollGridGroup : public Core::Poolable
{
public:
    float m_headerHeight = 0; // Room for them before and behind the items.
    float m_footerHeight = 0;

    Engine::RectTransform& GetRectTransform() const { return *Engine::RectTransform::Of(&GetTransform()); }
    static void Describe(Engine::TypeBuilder<ScrollGridGroup>& type);
};

class IGroupedScrollGridProvider
{
public:
    virtual ~IGroupedScrollGridProvider() = default;

    virtual int ScrollGridGroupCount() = 0;
    virtual int ScrollGridItemCount(int groupIndex) = 0;
    // The same until the grid is reset.
    virtual ScrollGridGroup& ScrollGridGroupTemplate(int groupIndex) = 0;
    virtual ScrollGridObject& ScrollGridObjectTemplate(int groupIndex, int itemIndex) = 0;
    virtual void UpdateScrollGridGroup(ScrollGridGroup& object, int groupIndex) = 0;
    virtual void UpdateScrollGridObject(ScrollGridObject& object, int groupIndex, int itemIndex) = 0;
    virtual void ScrollGridGroupHidden(ScrollGridGroup& /*group*/) {}
    virtual void ScrollGridObjectHidden(ScrollGridObject& /*object*/) {}
};

// A list in sections.
class GroupedScrollGrid : public AScrollGrid
{
public:
    // A group and its items as they stand in the scene.
    struct StaticGroup
    {
        Engine::Ref<ScrollGridGroup> m_group;
        std::vector<Engine::Ref<ScrollGridObject>> m_objects;

        void Visit(Engine::Archive& archive);
    };

    IGroupedScrollGridProvider* Provider() const { return m_provider; }
    // It has to outlive the grid, or another one has to take its place.
    void SetProvider(IGroupedScrollGridProvider* provider);

    // -1 for an item that there isn't.
    int GroupItemIndexToObjIndex(int groupIndex, int itemIndex) const;
    // The group and the item's index in it.
    std::pair<int, int> ObjIndexToGroupItemIndex(int index) const;

    // To an item, or to the whole group when the item's index is below 0; a jump there puts the group into the middle.
    void MoveToGroupItemIndex(int groupIndex, int itemIndex, float alignment);
    void TweenScrollToGroupItemIndex(int groupIndex, int itemIndex, float alignment, const ScrollWay& way);
    // The normalised position that shows a whole group at an alignment.
    float GetScrollPositionForGroupIndex(int groupIndex, float alignment) const
    {
        return Normalise(PositionForGroup(groupIndex, alignment));
    }

    const std::vector<StaticGroup>& StaticGroups() const { return m_defaultGroups; }

    void RefreshVisibleObjects() override;

    void OnWake() override;
    void OnDestroy() override;
    static void Describe(Engine::TypeBuilder<GroupedScrollGrid>& type);

protected:
    bool IsProviderSet() const override { return m_provider != nullptr; }
    void HideAllObjects() override;
    void AddGroupSpacing(GridLayout::Settings& settings) const override;
    GridColumns::Room ColumnRoom() const override;
    void PopulateRows(GridLayout::Range rows, bool reposition) override;

    int GroupCount() override { return m_provider->ScrollGridGroupCount(); }
    Group GroupAt(int group) override;
    Item ItemAt(int group, int item) override;
    ScrollGridObject& ObjectTemplate(int index) override;
    void UpdateObject(ScrollGridObject& object, int index, bool isReused) override;
    void OnObjectHidden(ScrollGridObject& object) override { m_provider->ScrollGridObjectHidden(object); }

private:
    class GroupHandler;

    struct FloatRectOffset
    {
        float m_left = 0;
        float m_right = 0;
        float m_top = 0;
        float m_bottom = 0;

        void Visit(Engine::Archive& archive);
    };

    // Shows the groups that stand in the scene.
    class DefaultProvider : public IGroupedScrollGridProvider
    {
    public:
        explicit DefaultProvider(const std::vector<StaticGroup>& groups) : m_groups(groups) {}
        int ScrollGridGroupCount() override { return int(m_groups.size()); }
        int ScrollGridItemCount(int groupIndex) override { return int(At(groupIndex).m_objects.size()); }
        ScrollGridGroup& ScrollGridGroupTemplate(int groupIndex) override { return *At(groupIndex).m_group; }
        ScrollGridObject& ScrollGridObjectTemplate(int groupIndex, int itemIndex) override
        {
            return *At(groupIndex).m_objects[std::size_t(itemIndex)];
        }
        void UpdateScrollGridGroup(ScrollGridGroup&, int) override {}
        void UpdateScrollGridObject(ScrollGridObject&, int, int) override {}

    private:
        const StaticGroup& At(int groupIndex) const { return m_groups[std::size_t(groupIndex)]; }
        const std::vector<StaticGroup>& m_groups;
    };

    const GridLayout::Group& GroupPlace(int index) const { return Layout().Groups().at(std::size_t(index)); }
    float PositionForGroup(int groupIndex, float alignment) const;
    float PositionForItem(int groupIndex, int itemIndex, float alignment);

    IGroupedScrollGridProvider* m_provider = nullptr;
    std::vector<StaticGroup> m_defaultGroups;
    DefaultProvider m_defaultProvider{m_defaultGroups};
    float m_groupSpacing = 0;
    FloatRectOffset m_groupPadding;
    std::unique_ptr<IScrollGridPoolHandler<ScrollGridGroup>> m_groupHandler;
    std::unique_ptr<ScrollGridPool<ScrollGridGroup>> m_groupPool;
};

} // namespace UI
