#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/canvas/CanvasUpdateRegistry.h"
#include "packages/ui/scrollgrid/GridColumns.h"
#include "packages/ui/scrollgrid/GridLayout.h"
#include "packages/ui/scrollgrid/LoopingScrollRect.h"
#include "packages/ui/scrollgrid/ScrollGridObject.h"
#include "packages/ui/scrollgrid/ScrollGridPool.h"

namespace UI
{

// The base of grids that show any number of items in a scroll view, and have scene objects only for those in its
// window. Items have indices in the order of their places, from 0. A grid scrolls up and down, or from side to side
// when it is horizontal; rows lie across that way.
//
// Its cells come from the object pool, so their templates' scope has to be open. In a LoopingScrollRect it is endless:
// then the same item has several indices.
class AScrollGrid : public Engine::UIBehaviour,
                    public Engine::ICanvasElement,
                    protected IGridContent,
                    protected IScrollGridPoolHandler<ScrollGridObject>
{
public:
    static constexpr int ExecutionOrder = 10; // Behind its scroll view.

    Engine::Ref<Engine::ScrollRect> m_scrollRect;
    bool m_isHorizontal = false;
    std::vector<ColumnProfile> m_columnProfiles;
    Engine::Vector2 m_cellSpacing; // Between neighbours, across and up.
    float m_paddingTop = 0;
    float m_paddingBottom = 0;
    float m_paddingLeft = 0;
    float m_paddingRight = 0;
    // After a drag the nearest row glides into the middle, as soon as the list is no faster than that.
    bool m_springSnap = false;
    float m_springSnapVelocityBelow = 500;
    float m_springSnapDuration = 0.3F;
    // For cells that reach over each other: later ones cover earlier ones, or the other way round.
    bool m_maintainZOrder = false;
    bool m_reverseZOrderOfRows = false;
    bool m_refreshOnLayoutChange = false;         // At once, instead of with the next frame.
    bool m_defaultObjectsOnlyPlaceholders = true; // Otherwise the scene's own templates show without a provider.
    bool m_despawnPooledObjectsOnDestroy = true;

    // Builds everything anew, after a change of the data.
    void ResetAll(bool resetScrollPosition);
    // Has all cells in the window filled again.
    virtual void RefreshVisibleObjects() = 0;
    // When the first cells are there.
    bool IsInitialised() const { return m_isInitialised; }
    Engine::Event<AScrollGrid&> m_scrollGridInitialised;

    // ---- What is in the window -------------------------------------------------------------------------------------
    // None when the last index is below the first.
    int FirstVisibleObjIndex() const { return m_pool ? m_pool->FirstVisibleIdx() : 0; }
    int LastVisibleObjIndex() const { return m_pool ? m_pool->LastVisibleIdx() : -1; }
    ScrollGridObject* GetVisibleObjectAtIndex(int index) const;
    // -1 for an object that is no cell here.
    int FindObjIndexForVisibleObject(const Engine::GameObject& object) const;
    // On the row nearest to the window's middle.
    int FirstIndexOnVisibleMiddleRow() const;
    int LastIndexOnVisibleMiddleRow() const;

    // ---- From one item to the next ---------------------------------------------------------------------------------
    enum class Direction
    {
        None,
        Up,
        Right,
        Down,
        Left
    };
    enum class WrapAround
    {
        None,
        SameRowOrColumn,
        IncrementDecrement // On to the next row, or column.
    };
    // -1 when there is none on that side.
    int FindNextObjIndex(int from, Direction direction, WrapAround wrapAround) const;
    struct Cell
    {
        int m_column = -1;
        int m_row = -1;

        bool operator==(const Cell&) const = default;
    };
    // The same from a cell, and to which one: from there on the way stays in its column, also across wide items.
    std::pair<int, Cell> FindNextIndex(Cell from, Direction direction, WrapAround wrapAround) const;
    // An item's first cell.
    Cell GetObjectGridXY(int index) const { return {ObjectAt(index).m_column, ObjectAt(index).m_row}; }
    int NumCols() const { return m_columns.Count(); }
    int NumRows() const { return int(m_layout.Rows().size()); }

    // ---- Scrolling -------------------------------------------------------------------------------------------------
    // From 0 at the start of the content to 1 at its end.
    float NormalisedScrollPosition() const { return Normalise(ScrollPosition()); }
    // Before the first cells are there, the last wish to scroll waits for them.
    void SetNormalisedScrollPosition(float position);
    // Alignments run from 0, at the start of the window, to 1 at its end.
    void MoveToIndex(int index, float alignment);
    // The normalised position to which that moves.
    float GetScrollPositionForIndex(int index, float alignment)
    {
        return Normalise(PositionForIndex(index, alignment));
    }
    struct ScrollWay
    {
        float m_duration = 0.3F;
        Engine::Ease m_ease = Engine::Ease::OutCubic;
        int m_from = -1; // An index to jump to first.
        // In an endless grid; the shorter way without one.
        Direction m_direction = Direction::None;
    };
    void TweenScrollToIndex(int index, float alignment, const ScrollWay& way);
    void StopTweenScrolling() { m_tween.Kill(); }
    bool IsTweenScrolling() const { return m_tween.IsPlaying() || (m_scrollOnInit && m_tweensOnInit); }

    // ---- The listeners' --------------------------------------------------------------------------------------------
    void OnBeginDrag();
    void OnEndDrag();
    void OnViewportChange();

    void OnStart() override;
    void OnLateUpdate() override;
    void OnDestroy() override;
    void Rebuild(Engine::CanvasUpdate) override {}
    void LayoutComplete() override;
    static void Describe(Engine::TypeBuilder<AScrollGrid>& type);

protected:
    virtual bool IsProviderSet() const = 0;
    // Before another provider comes, so that each hears of its own cells.
    virtual void HideAllObjects();
    // What lies between groups and around each one's items, besides the grid's own spacing.
    virtual void AddGroupSpacing(GridLayout::Settings& /*settings*/) const {}
    virtual GridColumns::Room ColumnRoom() const;
    // Shows what belongs to some rows, besides the cells.
    virtual void PopulateRows(GridLayout::Range /*rows*/, bool /*reposition*/) {}

    // How a template is laid out.
    Item ItemOf(const ScrollGridObject& original) const;
    void RepositionObject(ScrollGridObject& object, int index) override;
    void HideObjects(std::span<ScrollGridObject* const> objects) override;
    virtual void OnObjectHidden(ScrollGridObject& object) = 0;

    // Along the way that the grid scrolls, and across it.
    int RowAxis() const { return m_isHorizontal ? 0 : 1; }
    int ColumnAxis() const { return 1 - RowAxis(); }
    void Place(Engine::RectTransform& rect, int axis, float start, float size) const;
    // Out of sight, as it stays active.
    void Hide(Engine::RectTransform& rect) const;
    const GridLayout& Layout() const { return m_layout; }
    const GridLayout::Object& ObjectAt(int index) const { return m_layout.Objects().at(std::size_t(index)); }
    Engine::RectTransform& Content() const { return *m_scrollRect->m_content; }
    float WindowWidth() const { return m_viewport[ColumnAxis()]; }

    // Positions count from the content's start. Each gives the one that shows something at an alignment.
    float PositionForIndex(int index, float alignment);
    float PositionFor(float start, float end, float spacing, float alignment) const;
    float Normalise(float position) const;
    void MoveTo(float position);
    void TweenTo(float position, float alignment, const ScrollWay& way); // That of the item to start from.
    // Now, or when the first cells are there.
    void Scroll(std::function<void()> scroll, bool tweens);

private:
    enum class Rebuilding
    {
        Data,
        Layout
    };
    void ResetGrid(bool resetScrollPosition, Rebuilding what);
    void CreateGrid();
    void PopulateGrid();
    void ShowContents() const;
    void UpdateZOrder();
    std::pair<float, float> AlongRows(const ScrollGridObject& object, int index) const;

    float RowSpacing() const { return m_cellSpacing[RowAxis()]; }
    float WindowLength() const { return m_viewport[RowAxis()]; }
    float ScrollableLength() const { return std::max(0.0F, m_layout.Length() - WindowLength()); }
    float ScrollPosition() const;
    void SetScrollPosition(float position);
    void OnScrollValueChanged();
    void Tween(float position, float duration, const std::function<void(Engine::Tween&)>& ease);
    void SpringSnapToMiddleRow();
    GridLayout::Range RowsOfVisibleObjects() const;
    int MiddleRow() const;

    GridColumns m_columns;
    GridLayout m_layout;
    std::unique_ptr<ScrollGridPool<ScrollGridObject>> m_pool;
    Engine::Vector2 m_viewport{-1, -1};
    bool m_awaitsLayout = true;
    bool m_isInitialised = false;
    bool m_isDirty = false;
    bool m_repositions = false;
    float m_populatedPosition = 0;

    LoopingScrollRect* m_loopingScrollRect = nullptr; // The scroll view, when it is one.
    Engine::Tween m_tween;
    bool m_awaitsSnap = false;
    std::function<void()> m_scrollOnInit;
    bool m_tweensOnInit = false;
};

} // namespace UI
