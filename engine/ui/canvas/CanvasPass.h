#pragma once

#include "engine/events/Event.h"
#include "engine/maths/Vector.h"
#include "engine/objects/Object.h"

#include <functional>
#include <vector>

namespace Engine
{

class Canvas;
class CanvasRenderer;
class RectTransform;

// Brings the current application's canvases up to date once a frame: sizes, layout, graphics, then those who
// listen, then what is to be drawn. Only what was marked as changed costs anything.
class CanvasPass
{
public:
    CanvasPass();
    static CanvasPass& Current();

    void Run();
    Event<> m_willRenderCanvases;

    // ---- For the canvas's own parts --------------------------------------------------------------------------------
    void Add(Canvas& canvas) { m_canvases.push_back(&canvas); }
    void Remove(Canvas& canvas) { std::erase(m_canvases, &canvas); }
    // A rectangle whose components shall hear of its size before the next layout.
    void AddNew(RectTransform& rect) { m_newRects.push_back(&rect); }

    // What a person sees at a place on the screen, from the front: drawn in the last frame and still there. Ends when
    // the visitor answers false.
    void VisitAt(Vector2 screenPoint, const std::function<bool(CanvasRenderer&, Canvas&)>& visitor) const;

private:
    struct Place;

    void TellNewRects();
    void Draw(Canvas& root);
    static void DrawTree(RectTransform& rect, Place place, Canvas& above);

    std::vector<Canvas*> m_canvases; // In the order of their waking.
    std::vector<Ref<RectTransform>> m_newRects;
    std::vector<Ref<RectTransform>> m_telling;
};

} // namespace Engine
