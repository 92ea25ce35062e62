#pragma once

#include "engine/objects/Object.h"

#include <vector>

namespace Engine
{

class RectTransform;

// The stages of a canvas update. Layout stages come to elements registered for a layout rebuild, the others to those
// registered for a graphic rebuild.
enum class CanvasUpdate
{
    Prelayout,
    Layout,
    PostLayout,
    PreRender,
    LatePreRender
};

// A component that does work within the canvas update, when it has asked for it.
class ICanvasElement
{
public:
    virtual ~ICanvasElement() = default;

    virtual void Rebuild(CanvasUpdate stage) = 0;
    // The layout pass that the element was registered for is over.
    virtual void LayoutComplete() {}
    virtual void GraphicUpdateComplete() {}

private:
    friend class CanvasUpdateRegistry;
    bool m_awaitsLayout = false;
    bool m_awaitsGraphics = false;
};

// Collects who needs the next canvas update: each one only once, however often it asks. What is registered while the
// update runs takes part in the same one when it concerns layout, and in the next one when it concerns graphics.
class CanvasUpdateRegistry
{
public:
    static CanvasUpdateRegistry& Current();

    void RegisterForLayoutRebuild(ICanvasElement& element);
    void RegisterForGraphicRebuild(ICanvasElement& element);
    void Unregister(ICanvasElement& element);
    // A rectangle whose layout controllers have to arrange what is below it; see LayoutRebuilder.
    void RegisterLayout(RectTransform& root);

    bool IsRebuildingGraphics() const { return m_isRebuildingGraphics; }

    // The canvas update's own.
    void Update();

private:
    struct Entry
    {
        Ref<Object> m_object; // None once the element is gone.
        ICanvasElement* m_element;
        int m_depth;
    };

    static Entry MakeEntry(ICanvasElement& element);
    std::vector<Entry>& Take(std::vector<Entry>& entries);
    void Rebuild(CanvasUpdate stage);
    void RebuildLayouts();
    void RebuildGraphics();
    void Arrange();

    std::vector<Entry> m_layoutElements;
    std::vector<Entry> m_graphicElements;
    std::vector<Ref<RectTransform>> m_layouts;
    std::vector<Entry> m_rebuilt; // These two are reused in every update.
    std::vector<Ref<RectTransform>> m_arranged;
    Ref<RectTransform> m_arranging;
    bool m_isRebuildingGraphics = false;
};

} // namespace Engine
