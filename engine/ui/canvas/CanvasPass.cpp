/*
 * Run is hooked into the frame loop and goes through its steps in a fixed order, since each builds
 * on what the one before settled. For a changed root, DrawTree walks the rectangles and hands
 * position, alpha and clip down in a Place, leaving draws and bounds in the canvases. VisitAt
 * reads those bounds to find what lies under a point, so it answers from the last drawing.
 */
#include "engine/ui/canvas/CanvasPass.h"

#include "engine/async/FrameLoop.h"
#include "engine/context/Context.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/CanvasRenderer.h"
#include "engine/ui/canvas/CanvasUpdateRegistry.h"
#include "engine/ui/canvas/ScreenPoints.h"

#include <algorithm>
#include <ranges>
#include <tuple>

namespace Engine
{

namespace
{

const ApplicationState<CanvasPass> s_pass;

// The upright rectangle around one that was moved and turned.
Rect BoundsOf(const Rect& rect, const Matrix& matrix)
{
    // Each side adds up what both edges of the rectangle contribute along that axis, whatever
    // their direction. A rectangle of 10 by 4, turned by 90 degrees, becomes 4 by 10 around the
    // same middle.
    const Vector3 middle = TransformPoint(matrix, {rect.x + rect.width / 2, rect.y + rect.height / 2, 0});
    const auto& m = matrix.m_values;
    const float width = std::abs(m[0] * rect.width) + std::abs(m[4] * rect.height);
    const float height = std::abs(m[1] * rect.width) + std::abs(m[5] * rect.height);
    return {middle.x - width / 2, middle.y - height / 2, width, height};
}

// Without an area when they lie apart.
Rect Intersection(const Rect& a, const Rect& b)
{
    // For spans of 0 to 4 and 6 to 9, x is 6 and the width would be -2, which is raised to 0.
    const float x = std::max(a.x, b.x);
    const float y = std::max(a.y, b.y);
    return {x, y, std::max(0.0F, std::min(a.XMax(), b.XMax()) - x), std::max(0.0F, std::min(a.YMax(), b.YMax()) - y)};
}

} // namespace

CanvasPass::CanvasPass()
{
    FrameLoop::Current().Add(FramePhase::Canvas, [this] { Run(); });
}

CanvasPass& CanvasPass::Current()
{
    return *s_pass;
}

void CanvasPass::Run()
{
    for (std::size_t i = 0; i < m_canvases.size(); ++i) // Those told of a new size may make canvases.
        if (m_canvases[i]->IsActiveAndEnabled())
            m_canvases[i]->FillScreen();
    TellNewRects();
    CanvasUpdateRegistry::Current().Update();
    m_willRenderCanvases.Raise();
    // A canvas within another marks its root when it gains or loses its drawing, so all are
    // updated before the first root is checked.
    for (Canvas* canvas : m_canvases)
        if (canvas->IsActiveAndEnabled())
            canvas->UpdateDrawing();
    // The mark is cleared last in the condition, so a root without a drawing keeps its mark until
    // it can be drawn.
    for (Canvas* canvas : m_canvases)
        if (canvas->m_drawing && canvas->IsRootCanvas() && std::exchange(canvas->m_hasChanged, false))
            Draw(*canvas);
}

void CanvasPass::TellNewRects()
{
    while (!m_newRects.empty())
    {
        // Rectangles added while others are being told land in the other list, which the next
        // round takes. The loop ends once a round adds none.
        std::swap(m_telling, m_newRects);
        for (const Ref<RectTransform>& rect : m_telling)
            if (rect)
                rect->TellNewOfSize();
        m_telling.clear();
    }
}

// ---- What is to be drawn -------------------------------------------------------------------------------------------

// What comes down to an object from those above it.
struct CanvasPass::Place
{
    Matrix m_toRoot;
    float m_alpha = 1;
    std::optional<Rect> m_clip = {}; // In the root's space.
};

void CanvasPass::Draw(Canvas& root)
{
    for (Canvas* canvas : m_canvases)
    {
        // DrawTree only appends, so every drawing of this root is emptied first. That includes
        // canvases in branches the walk won't reach, which would otherwise keep their old draws.
        if (!canvas->m_drawing || &canvas->RootCanvas() != &root)
            continue;
        canvas->m_drawing->ChangeDraws().clear();
        canvas->m_drawn.clear();
    }
    DrawTree(root.GetRectTransform(), {}, root);
}

// Parents come before children and earlier siblings before later ones, so later draws cover
// earlier ones. The canvas above must have a drawing: Draw starts with one that does, and only
// another such canvas takes its place.
void CanvasPass::DrawTree(RectTransform& rect, Place place, Canvas& above)
{
    Canvas* canvas = &above;
    if (rect.m_canvas)
    {
        // Hides the whole branch, not just the canvas.
        if (!rect.m_canvas->Enabled())
            return;
        if (rect.m_canvas->m_drawing)
        {
            canvas = rect.m_canvas;
            // Clips from above don't reach into a canvas with its own drawing.
            place.m_clip.reset();
        }
    }
    // Alphas multiply on the way down: 0.5 within 0.5 gives 0.25, or 0.5 if the inner group
    // ignores its parents.
    if (rect.m_group)
        place.m_alpha = rect.m_group->Alpha() * (rect.m_group->m_ignoreParentGroups ? 1 : place.m_alpha);
    if (rect.m_clipper)
    {
        // The clip is an upright rectangle in the root's space, so a turned clipper cuts by its
        // bounds, not its edges.
        const Rect clip = BoundsOf(rect.GetRect(), place.m_toRoot);
        place.m_clip = place.m_clip ? Intersection(*place.m_clip, clip) : clip;
    }

    CanvasRenderer* renderer = rect.m_renderer;
    bool isSeen = renderer && renderer->m_mesh && place.m_alpha > 0;
    const std::optional<Rect> clip = renderer && renderer->m_clips ? place.m_clip : std::nullopt;
    if (isSeen && clip)
    {
        const Rect seen = Intersection(*clip, BoundsOf(renderer->MeshBounds(), place.m_toRoot));
        isSeen = seen.width > 0 && seen.height > 0;
    }

    std::vector<CanvasDraw>& draws = canvas->m_drawing->ChangeDraws();
    // Recorded even when nothing is seen, and with the rectangle instead of the mesh, so
    // transparent or clipped graphics can still be found by VisitAt.
    if (renderer)
        canvas->m_drawn.push_back({renderer, BoundsOf(rect.GetRect(), place.m_toRoot)});
    if (isSeen)
        renderer->Draw(renderer->m_materials, place.m_toRoot, place.m_alpha, clip, draws);
    for (Transform* child : rect.Children())
    {
        RectTransform* childRect = RectTransform::Of(child);
        if (!childRect || !child->GetGameObject().ActiveSelf())
            continue;
        Place below = place;
        below.m_toRoot = place.m_toRoot *
                         Matrix::Place(childRect->LocalPosition(), childRect->LocalRotation(), childRect->LocalScale());
        DrawTree(*childRect, below, *canvas);
    }
    // Uses the same test and clip as the draw before the children, so the two belong together.
    if (isSeen)
        renderer->Draw(renderer->m_popMaterials, place.m_toRoot, place.m_alpha, clip, draws);
}

void CanvasPass::VisitAt(Vector2 screenPoint, const std::function<bool(CanvasRenderer&, Canvas&)>& visitor) const
{
    std::vector<Canvas*> canvases;
    for (Canvas* canvas : m_canvases)
        if (canvas->m_drawing)
            canvases.push_back(canvas);
    // Sorts from back to front. False comes before true, so canvases with a camera lie behind
    // those without; equal ones keep the order of their waking.
    std::ranges::stable_sort(
        canvases, {},
        [](const Canvas* canvas)
        { return std::tuple(!canvas->m_drawing->m_camera, canvas->m_sortingLayer, canvas->m_sortingOrder); });

    for (Canvas* canvas : canvases | std::views::reverse)
    {
        const RectTransform& root = canvas->RootCanvas().GetRectTransform();
        // The recorded bounds are in the root's space, so the point is brought there too. If that
        // gives no point, nothing on this canvas is visited.
        const auto place = ScreenPointToLocalPoint(root, screenPoint, canvas->ViewCamera());
        for (const Canvas::Drawn& drawn : canvas->m_drawn | std::views::reverse)
            if (place && drawn.m_bounds.Contains(*place) && drawn.m_renderer &&
                drawn.m_renderer->IsActiveAndEnabled() && !visitor(*drawn.m_renderer, *canvas))
                return;
    }
}

} // namespace Engine
