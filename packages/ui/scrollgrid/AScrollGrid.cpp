#include "packages/ui/scrollgrid/AScrollGrid.h"

#include "engine/objects/Values.h"
#include "packages/ui/button/SuperButton.h"

namespace UI
{

using Engine::RectTransform;
using Engine::Vector2;

void AScrollGrid::Describe(Engine::TypeBuilder<AScrollGrid>& type)
{
    type.Base<Engine::UIBehaviour>();
    type.Fields<
        &AScrollGrid::m_isHorizontal, &AScrollGrid::m_columnProfiles, &AScrollGrid::m_springSnap,
        &AScrollGrid::m_springSnapVelocityBelow, &AScrollGrid::m_springSnapDuration, &AScrollGrid::m_cellSpacing,
        &AScrollGrid::m_paddingTop, &AScrollGrid::m_paddingBottom, &AScrollGrid::m_paddingLeft,
        &AScrollGrid::m_paddingRight, &AScrollGrid::m_maintainZOrder, &AScrollGrid::m_reverseZOrderOfRows,
        &AScrollGrid::m_scrollRect, &AScrollGrid::m_despawnPooledObjectsOnDestroy,
        &AScrollGrid::m_defaultObjectsOnlyPlaceholders, &AScrollGrid::m_refreshOnLayoutChange>();
}

void AScrollGrid::OnStart()
{
    Listen(m_scrollRect->m_onValueChanged, [this](Vector2) { OnScrollValueChanged(); });
}

void AScrollGrid::OnDestroy()
{
    if (m_pool && m_despawnPooledObjectsOnDestroy)
        m_pool->DespawnAllObjects();
    m_tween.Kill();
    Engine::CanvasUpdateRegistry::Current().Unregister(*this);
}

// ---- Building ------------------------------------------------------------------------------------------------------

void AScrollGrid::OnViewportChange()
{
    Engine::CanvasUpdateRegistry::Current().RegisterForLayoutRebuild(*this);
}

// The window has its size.
void AScrollGrid::LayoutComplete()
{
    if (!m_scrollRect || m_scrollRect->ViewRect().Size() == m_viewport)
        return;
    if (std::exchange(m_awaitsLayout, false))
    {
        // Stretched across, and growing from the start.
        RectTransform& content = Content();
        content.SetAnchorMin(m_isHorizontal ? Vector2{0, 0} : Vector2{0, 1});
        content.SetAnchorMax(m_isHorizontal ? Vector2{0, 1} : Vector2{1, 1});
        content.SetPivot(m_isHorizontal ? Vector2{0, 0.5F} : Vector2{0.5F, 1});
        content.SetLocalScale(Engine::Vector3::One);
        content.SetAnchoredPosition({});
        content.SetSizeDelta({});
    }
    if (m_pool && IsProviderSet())
        ResetGrid(false, Rebuilding::Layout);
    else
        ResetAll(true);
    if (m_refreshOnLayoutChange && std::exchange(m_isDirty, false))
        PopulateGrid();
}

void AScrollGrid::ResetAll(bool resetScrollPosition)
{
    if (m_awaitsLayout || m_columnProfiles.empty() || !IsProviderSet())
        return;
    HideAllObjects();
    ResetGrid(resetScrollPosition, Rebuilding::Data);
}

void AScrollGrid::HideAllObjects()
{
    if (m_pool)
        m_pool->Reset();
}

void AScrollGrid::ResetGrid(bool resetScrollPosition, Rebuilding what)
{
    m_loopingScrollRect = dynamic_cast<LoopingScrollRect*>(m_scrollRect.Get());
    const float windowLength = WindowLength();
    const int columnCount = m_columns.Count();
    m_viewport = m_scrollRect->ViewRect().Size();
    m_columns.Arrange(ColumnProfile::Choose(m_columnProfiles, WindowWidth()), ColumnRoom());
    // Otherwise the rows stay as they are, and the cells only have to move.
    const bool isEndlessChange = m_loopingScrollRect && windowLength != WindowLength();
    if (what == Rebuilding::Data || m_columns.Count() != columnCount || isEndlessChange)
        CreateGrid();
    m_repositions = m_repositions || what == Rebuilding::Layout;
    m_isDirty = true;
    if (!resetScrollPosition)
        return;
    if (m_loopingScrollRect && m_springSnap && !m_layout.Rows().empty())
    {
        const GridLayout::Row& first = m_layout.Rows().front();
        SetScrollPosition(PositionFor(first.m_start, first.m_end, RowSpacing(), 0.5F));
    }
    else
        SetScrollPosition(0);
}

GridColumns::Room AScrollGrid::ColumnRoom() const
{
    if (m_isHorizontal)
        return {WindowWidth(), m_cellSpacing.y, m_paddingTop, m_paddingBottom};
    return {WindowWidth(), m_cellSpacing.x, m_paddingLeft, m_paddingRight};
}

void AScrollGrid::CreateGrid()
{
    GridLayout::Settings settings{
        .m_columnCount = m_columns.Count(),
        .m_windowLength = WindowLength(),
        .m_rowSpacing = RowSpacing(),
        .m_startPadding = m_isHorizontal ? m_paddingLeft : m_paddingTop,
        .m_endPadding = m_isHorizontal ? m_paddingRight : m_paddingBottom,
        .m_groupSpacing = RowSpacing(),
        .m_isEndless = m_loopingScrollRect != nullptr,
        .m_centresEnds = m_springSnap};
    AddGroupSpacing(settings);
    m_layout.Build(settings, *this);
    if (m_loopingScrollRect)
        m_loopingScrollRect->SetWrappingRules(m_isHorizontal, m_layout.RoundLength());
    IScrollGridPoolHandler<ScrollGridObject>& handler = *this;
    if (!m_pool)
        m_pool = std::make_unique<ScrollGridPool<ScrollGridObject>>(Content(), handler);
    Vector2 size;
    size[RowAxis()] = m_layout.Length();
    Content().SetSizeDelta(size);
}

// ---- Cells ---------------------------------------------------------------------------------------------------------

void AScrollGrid::OnScrollValueChanged()
{
    constexpr float LeastWay = 0.1F;
    if (m_isInitialised && std::abs(ScrollPosition() - m_populatedPosition) > LeastWay)
        m_isDirty = true;
}

void AScrollGrid::OnLateUpdate()
{
    if (m_isDirty)
    {
        PopulateGrid();
        m_isDirty = false;
    }
    if (m_awaitsSnap)
        SpringSnapToMiddleRow();
}

void AScrollGrid::PopulateGrid()
{
    const bool isFirst = !std::exchange(m_isInitialised, true);
    if (IsProviderSet() && !m_layout.Rows().empty())
    {
        if (m_scrollOnInit)
            std::exchange(m_scrollOnInit, {})();
        const float start = m_populatedPosition = ScrollPosition();
        const GridLayout::Range rows = m_layout.RowsBetween(start, start + WindowLength());
        const auto [first, last] = m_layout.ObjectsIn(rows);
        const bool repositions = std::exchange(m_repositions, false);
        PopulateRows(rows, repositions);
        m_pool->UpdateVisibleObjects(first, last, repositions);
        ShowContents();
        if (m_maintainZOrder)
            UpdateZOrder();
    }
    if (isFirst)
        m_scrollGridInitialised.Raise(*this);
}

// Buttons show what they are told with their late update, which has passed already: for a frame, those that come by
// scrolling would still show the items that have gone.
void AScrollGrid::ShowContents() const
{
    for (int i = FirstVisibleObjIndex(); i <= LastVisibleObjIndex(); ++i)
        if (const ScrollGridObject* object = GetVisibleObjectAtIndex(i))
            if (auto* button = object->GetComponent<SuperButton>())
                button->ForceVisualUpdate();
}

// Later ones cover earlier ones, or the other way round.
void AScrollGrid::UpdateZOrder()
{
    std::size_t lastPlace = 0;
    for (int i = FirstVisibleObjIndex(); i <= LastVisibleObjIndex(); ++i)
    {
        const int index = m_reverseZOrderOfRows ? LastVisibleObjIndex() + FirstVisibleObjIndex() - i : i;
        ScrollGridObject* object = GetVisibleObjectAtIndex(index);
        if (!object)
            continue;
        Engine::Transform& transform = object->GetTransform();
        if (transform.SiblingIndex() < lastPlace)
            transform.SetSiblingIndex(Content().Children().size() - 1);
        lastPlace = transform.SiblingIndex();
    }
}

void AScrollGrid::Place(RectTransform& rect, int axis, float start, float size) const
{
    using Edge = RectTransform::Edge;
    rect.SetInsetAndSizeFromParentEdge(axis == 0 ? Edge::Left : Edge::Top, start, size);
}

void AScrollGrid::Hide(RectTransform& rect) const
{
    constexpr float HiddenObjectPosition = -10000;
    Place(rect, ColumnAxis(), HiddenObjectPosition, rect.Size()[ColumnAxis()]);
}

namespace
{

// Where something of a size lies in its room, and how large it is there.
std::pair<float, float> Align(ScrollGridObject::Anchor anchor, float start, float end, float size)
{
    switch (anchor)
    {
    case ScrollGridObject::Anchor::AlignCenter:
        return {(start + end - size) / 2, size};
    case ScrollGridObject::Anchor::AlignEnd:
        return {end - size, size};
    case ScrollGridObject::Anchor::ExpandSize:
        return {start, end - start};
    case ScrollGridObject::Anchor::AlignStart:
        break;
    }
    return {start, size};
}

} // namespace

std::pair<float, float> AScrollGrid::AlongRows(const ScrollGridObject& object, int index) const
{
    const GridLayout::Object& place = ObjectAt(index);
    const auto row = [this](int i) -> const GridLayout::Row& { return m_layout.Rows()[std::size_t(i)]; };
    return Align(
        object.m_verticalAnchor, row(place.m_row).m_start, row(place.m_row + place.m_rowSpan - 1).m_end,
        object.GetRectTransform().Size()[RowAxis()]);
}

IGridContent::Item AScrollGrid::ItemOf(const ScrollGridObject& original) const
{
    return {original.m_columnSpan, original.m_rowSpan, original.Size()[RowAxis()]};
}

void AScrollGrid::RepositionObject(ScrollGridObject& object, int index)
{
    RectTransform& rect = object.GetRectTransform();
    const GridLayout::Object& place = ObjectAt(index);
    const auto [across, width] = Align(
        object.m_horizontalAnchor, m_columns.Start(place.m_column),
        m_columns.End(place.m_column + place.m_columnSpan - 1), rect.Size()[ColumnAxis()]);
    const auto [along, length] = AlongRows(object, index);
    Place(rect, ColumnAxis(), across, width);
    Place(rect, RowAxis(), along, length);
}

void AScrollGrid::HideObjects(std::span<ScrollGridObject* const> objects)
{
    for (ScrollGridObject* object : objects)
    {
        Hide(object->GetRectTransform());
        OnObjectHidden(*object);
    }
}

ScrollGridObject* AScrollGrid::GetVisibleObjectAtIndex(int index) const
{
    return m_pool ? m_pool->GetVisibleObjectAtIndex(index) : nullptr;
}

int AScrollGrid::FindObjIndexForVisibleObject(const Engine::GameObject& object) const
{
    for (int i = FirstVisibleObjIndex(); i <= LastVisibleObjIndex(); ++i)
        if (const ScrollGridObject* cell = GetVisibleObjectAtIndex(i); cell && &cell->GetGameObject() == &object)
            return i;
    return GridLayout::None;
}

// ---- The middle row ------------------------------------------------------------------------------------------------

GridLayout::Range AScrollGrid::RowsOfVisibleObjects() const
{
    return {ObjectAt(FirstVisibleObjIndex()).m_row, ObjectAt(LastVisibleObjIndex()).m_row};
}

int AScrollGrid::MiddleRow() const
{
    if (LastVisibleObjIndex() < FirstVisibleObjIndex())
        return GridLayout::None;
    return m_layout.RowNear(ScrollPosition() + WindowLength() / 2, RowsOfVisibleObjects());
}

int AScrollGrid::FirstIndexOnVisibleMiddleRow() const
{
    const int row = MiddleRow();
    for (int column = 0; row != GridLayout::None && column < m_columns.Count(); ++column)
        if (const int index = m_layout.ObjectAt(column, row); index != GridLayout::None)
            return index;
    return GridLayout::None;
}

int AScrollGrid::LastIndexOnVisibleMiddleRow() const
{
    const int row = MiddleRow();
    for (int column = m_columns.Count() - 1; row != GridLayout::None && column >= 0; --column)
        if (const int index = m_layout.ObjectAt(column, row); index != GridLayout::None)
            return index;
    return GridLayout::None;
}

// ---- From one item to the next -------------------------------------------------------------------------------------

int AScrollGrid::FindNextObjIndex(int from, Direction direction, WrapAround wrapAround) const
{
    return FindNextIndex(GetObjectGridXY(from), direction, wrapAround).first;
}

std::pair<int, AScrollGrid::Cell>
AScrollGrid::FindNextIndex(Cell from, Direction direction, WrapAround wrapAround) const
{
    if (direction == Direction::None)
        throw std::invalid_argument("There is no next item without a direction");
    const bool sideways = direction == Direction::Left || direction == Direction::Right;
    const int step = direction == Direction::Up || direction == Direction::Left ? -1 : 1;
    const bool alongRows = sideways == m_isHorizontal;
    if (alongRows && m_loopingScrollRect)
        wrapAround = WrapAround::SameRowOrColumn;

    // Moves along one axis; behind its end on to the other side, and then perhaps along the other one too.
    const int columnCount = m_columns.Count();
    const int rowCount = m_layout.RoundRowCount();
    const int start = m_layout.ObjectAt(from.m_column, from.m_row);
    Cell cell = from;
    int& moving = alongRows ? cell.m_row : cell.m_column;
    int& other = alongRows ? cell.m_column : cell.m_row;
    const int movingCount = alongRows ? rowCount : columnCount;
    const int otherCount = alongRows ? columnCount : rowCount;
    const auto wrap = [](int value, int count) { return (value + count) % count; };
    const auto isOutside = [](int value, int count) { return value < 0 || value >= count || count == 1; };
    for (int steps = 0; steps < columnCount * rowCount; ++steps)
    {
        moving += step;
        if (isOutside(moving, movingCount))
        {
            if (wrapAround == WrapAround::None)
                return {GridLayout::None, {}};
            moving = wrap(moving, movingCount);
            if (wrapAround == WrapAround::IncrementDecrement)
            {
                other += step;
                if (isOutside(other, otherCount))
                {
                    if (alongRows || !m_loopingScrollRect)
                        return {GridLayout::None, {}};
                    other = wrap(other, otherCount);
                }
            }
        }
        const int index = m_layout.ObjectAt(cell.m_column, cell.m_row);
        if (index != start && index != GridLayout::None)
            return {index, cell};
    }
    return {GridLayout::None, from};
}

// ---- Scrolling -----------------------------------------------------------------------------------------------------

float AScrollGrid::Normalise(float position) const
{
    const float length = ScrollableLength();
    if (length <= 0)
        return 0;
    return m_loopingScrollRect ? position / length : std::clamp(position / length, 0.0F, 1.0F);
}

float AScrollGrid::ScrollPosition() const
{
    if (m_loopingScrollRect)
        return m_loopingScrollRect->GetScrollAbsolutePosition();
    const float position = m_scrollRect->NormalisedPosition(RowAxis());
    return std::clamp(m_isHorizontal ? position : 1 - position, 0.0F, 1.0F) * ScrollableLength();
}

void AScrollGrid::SetScrollPosition(float position)
{
    if (m_loopingScrollRect)
        return m_loopingScrollRect->SetScrollAbsolutePosition(position);
    const float length = ScrollableLength();
    const float normalised = length > 0 ? std::clamp(position / length, 0.0F, 1.0F) : 0;
    m_scrollRect->SetNormalisedPosition(RowAxis(), m_isHorizontal ? normalised : 1 - normalised);
}

float AScrollGrid::PositionFor(float start, float end, float spacing, float alignment) const
{
    start -= spacing;
    end += spacing;
    return start - (WindowLength() - (end - start)) * alignment;
}

float AScrollGrid::PositionForIndex(int index, float alignment)
{
    if (!IsProviderSet())
        throw std::out_of_range("A grid without a provider has no items");
    const auto [start, length] = AlongRows(ObjectTemplate(index), index);
    return PositionFor(start, start + length, RowSpacing(), alignment);
}

void AScrollGrid::Scroll(std::function<void()> scroll, bool tweens)
{
    if (m_isInitialised)
        return scroll();
    m_scrollOnInit = std::move(scroll);
    m_tweensOnInit = tweens;
    m_awaitsSnap = false;
}

void AScrollGrid::MoveTo(float position)
{
    SetScrollPosition(position);
    m_isDirty = true;
}

void AScrollGrid::SetNormalisedScrollPosition(float position)
{
    Scroll([=, this] { MoveTo(position * ScrollableLength()); }, false);
}

void AScrollGrid::MoveToIndex(int index, float alignment)
{
    Scroll([=, this] { MoveTo(PositionForIndex(index, alignment)); }, false);
}

void AScrollGrid::TweenScrollToIndex(int index, float alignment, const ScrollWay& way)
{
    Scroll([=, this] { TweenTo(PositionForIndex(index, alignment), alignment, way); }, way.m_duration > 0);
}

void AScrollGrid::TweenTo(float position, float alignment, const ScrollWay& way)
{
    if (way.m_from >= 0)
        MoveTo(PositionForIndex(way.m_from, alignment));
    if (m_loopingScrollRect)
    {
        const Direction toStart = m_isHorizontal ? Direction::Left : Direction::Up;
        const Direction toEnd = m_isHorizontal ? Direction::Right : Direction::Down;
        const int direction = int(way.m_direction == toEnd) - int(way.m_direction == toStart);
        position = m_loopingScrollRect->GetBestUnwrappedPosition(position, direction);
    }
    else
        position = std::clamp(position, 0.0F, ScrollableLength());
    m_awaitsSnap = false;
    Tween(position, way.m_duration, [&](Engine::Tween& tween) { tween.SetEase(way.m_ease); });
}

void AScrollGrid::Tween(float position, float duration, const std::function<void(Engine::Tween&)>& ease)
{
    m_tween.Kill();
    m_scrollRect->m_velocity = {};
    m_tween = Engine::Tween::To<float>(
        *m_scrollRect, [this] { return ScrollPosition(); }, [this](const float& value) { SetScrollPosition(value); },
        position, duration);
    m_tween.IgnoreTimeScale();
    ease(m_tween);
}

// ---- Rest on a row -------------------------------------------------------------------------------------------------

void AScrollGrid::OnBeginDrag()
{
    StopTweenScrolling();
    m_awaitsSnap = false;
}

void AScrollGrid::OnEndDrag()
{
    m_awaitsSnap = m_springSnap && !m_layout.Objects().empty();
}

void AScrollGrid::SpringSnapToMiddleRow()
{
    const float velocity = m_isHorizontal ? -m_scrollRect->m_velocity.x : m_scrollRect->m_velocity.y;
    if (std::abs(velocity) >= m_springSnapVelocityBelow)
        return;
    m_awaitsSnap = false;
    if (m_tween.IsPlaying() || LastVisibleObjIndex() < FirstVisibleObjIndex())
        return;

    // To the row that it would come to rest at, and never back.
    const float projected = ScrollPosition() + WindowLength() / 2 + velocity * m_springSnapDuration / 2;
    GridLayout::Range rows = RowsOfVisibleObjects();
    if (velocity > 0)
        rows.second = int(m_layout.Rows().size()) - 1;
    else
        rows.first = 0;
    const GridLayout::Row& row = m_layout.Rows()[std::size_t(m_layout.RowNear(projected, rows))];
    float target = PositionFor(row.m_start, row.m_end, RowSpacing(), 0.5F);
    target = m_loopingScrollRect ? m_loopingScrollRect->GetBestUnwrappedPosition(target, 0)
                                 : std::clamp(target, 0.0F, ScrollableLength());
    const float distance = target - ScrollPosition();
    if (distance == 0)
        return;
    // It starts as fast as it moves already.
    const Engine::AnimationCurve curve{{0, 0, 0, velocity / distance}, {m_springSnapDuration, 1, 0, 0}};
    Tween(target, m_springSnapDuration, [&](Engine::Tween& tween) { tween.SetEase(curve); });
}

} // namespace UI
