#include "packages/ui/safearea/TitleSafeArea.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/Canvas.h"

namespace UI
{

namespace
{

const Engine::RegisteredType<TitleSafeArea> s_type;
const Engine::RegisteredType<InverseTitleSafeArea> s_inverse;

void FillParent(Engine::RectTransform& rect)
{
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({1, 1});
    rect.SetAnchoredPosition({});
    rect.SetSizeDelta({});
    rect.SetPivot({0.5F, 0.5F});
    rect.SetLocalScale(Engine::Vector3::One);
}

} // namespace

void TitleSafeArea::Describe(Engine::TypeBuilder<TitleSafeArea>& type)
{
    type.Base<Engine::UIBehaviour>();
    type.Fields<&TitleSafeArea::m_edgeCentrePadding>();
}

void TitleSafeArea::OnEnable()
{
    ForceRefresh();
    m_safeAreaChanged = {ScreenSafeAreaChecker::Current().m_safeAreaChanged, [this] { Refresh(); }};
}

void TitleSafeArea::OnDisable()
{
    Reset();
    m_safeAreaChanged.Reset();
}

void TitleSafeArea::ForceRefresh()
{
    Reset();
    Refresh();
}

void TitleSafeArea::Reset()
{
    FillParent(GetRectTransform());
}

TitleSafeArea::Edges TitleSafeArea::GetPaddedBounds() const
{
    Edges edges = ScreenSafeAreaChecker::Current().SafeAreaRatio();
    if (m_edgeCentrePadding & Horizontal)
        edges.m_leftOffset = edges.m_rightOffset = std::max(edges.m_leftOffset, edges.m_rightOffset);
    if (m_edgeCentrePadding & Vertical)
        edges.m_topOffset = edges.m_bottomOffset = std::max(edges.m_topOffset, edges.m_bottomOffset);
    return edges;
}

void TitleSafeArea::Refresh()
{
    const Edges edges = GetPaddedBounds();
    m_haveSafeArea =
        edges.m_leftOffset > 0 || edges.m_rightOffset > 0 || edges.m_topOffset > 0 || edges.m_bottomOffset > 0;
    GetRectTransform().SetAnchorMin({edges.m_leftOffset, edges.m_bottomOffset});
    GetRectTransform().SetAnchorMax({1 - edges.m_rightOffset, 1 - edges.m_topOffset});
}

// ---- Back to the screen's edges ------------------------------------------------------------------------------------

void InverseTitleSafeArea::Describe(Engine::TypeBuilder<InverseTitleSafeArea>& type)
{
    type.Base<Engine::UIBehaviour>();
    type.Fields<&InverseTitleSafeArea::m_edge>();
}

void InverseTitleSafeArea::OnEnable()
{
    ForceRefresh();
    m_safeAreaChanged = {ScreenSafeAreaChecker::Current().m_safeAreaChanged, [this] { Refresh(); }};
}

void InverseTitleSafeArea::ForceRefresh()
{
    Reset();
    Refresh();
}

void InverseTitleSafeArea::Reset()
{
    FillParent(GetRectTransform());
}

void InverseTitleSafeArea::Refresh()
{
    const Engine::Canvas* canvas = Engine::Canvas::Of(GetTransform());
    const auto* safeArea = GetGameObject().GetComponentInParent<TitleSafeArea>();
    if (m_resizingTransform || !canvas || !safeArea)
        return;
    m_resizingTransform = true; // It hears of its own changes.
    const SafeAreaEdges edges = safeArea->GetPaddedBounds();
    const Engine::Vector2 size = canvas->RootCanvas().GetRectTransform().Size();
    const auto reach = [this](Edge edge, float distance) { return m_edge & edge ? distance : 0; };
    GetRectTransform().SetOffsetMin(
        {-reach(Left, edges.m_leftOffset * size.x), -reach(Bottom, edges.m_bottomOffset * size.y)});
    GetRectTransform().SetOffsetMax(
        {reach(Right, edges.m_rightOffset * size.x), reach(Top, edges.m_topOffset * size.y)});
    m_resizingTransform = false;
}

} // namespace UI
