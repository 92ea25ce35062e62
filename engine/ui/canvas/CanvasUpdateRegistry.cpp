/*
 * Runs the canvas update in two phases: layout passes, repeated while anything still asks for
 * layout and up to a limit, then one graphic pass. Elements queue themselves under a flag that
 * keeps them from standing in a queue twice. Take moves a queue into m_rebuilt, sorted by depth,
 * and the stages then walk that list while new requests land in the emptied queue. An entry holds
 * a reference to the component beside the raw element pointer, which is followed only while that
 * reference holds.
 */
#include "engine/ui/canvas/CanvasUpdateRegistry.h"

#include "engine/async/FrameLoop.h"
#include "engine/context/Context.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/layout/LayoutRebuilder.h"

#include <algorithm>

namespace Engine
{

namespace
{

const ApplicationState<CanvasUpdateRegistry> s_registry;

// Layouts may change what others depend on. More passes than this mean that two disagree for ever.
constexpr int MaximumLayoutPasses = 10;

} // namespace

CanvasUpdateRegistry& CanvasUpdateRegistry::Current()
{
    return *s_registry;
}

CanvasUpdateRegistry::Entry CanvasUpdateRegistry::MakeEntry(ICanvasElement& element)
{
    // A cast to a reference throws std::bad_cast when the element isn't a component.
    const auto& component = dynamic_cast<const Component&>(element);
    int depth = 0;
    // Counts the ancestors, so a root has 0 and its grandchild 2. The depth stays as it was at
    // registration, even if the object moves before the update.
    for (const Transform* parent = component.GetTransform().Parent(); parent; parent = parent->Parent())
        ++depth;
    return {&component, &element, depth};
}

void CanvasUpdateRegistry::RegisterForLayoutRebuild(ICanvasElement& element)
{
    if (!std::exchange(element.m_awaitsLayout, true))
        m_layoutElements.push_back(MakeEntry(element));
}

void CanvasUpdateRegistry::RegisterForGraphicRebuild(ICanvasElement& element)
{
    if (!std::exchange(element.m_awaitsGraphics, true))
        m_graphicElements.push_back(MakeEntry(element));
}

void CanvasUpdateRegistry::Unregister(ICanvasElement& element)
{
    // The flag says whether the element is queued at all, so the search is spared for those that
    // aren't.
    if (std::exchange(element.m_awaitsLayout, false))
        std::erase_if(m_layoutElements, [&](const Entry& entry) { return entry.m_element == &element; });
    if (std::exchange(element.m_awaitsGraphics, false))
        std::erase_if(m_graphicElements, [&](const Entry& entry) { return entry.m_element == &element; });
}

void CanvasUpdateRegistry::RegisterLayout(RectTransform& root)
{
    const Ref<RectTransform> layout(&root);
    // What an arrangement changes within itself is arranged already.
    if (m_arranging != layout && std::ranges::find(m_layouts, layout) == m_layouts.end())
        m_layouts.push_back(layout);
}

void CanvasUpdateRegistry::Update()
{
    // What a pass registers is taken by the next one. What still waits after the tenth stays
    // queued for the next update.
    for (int pass = 0; pass < MaximumLayoutPasses && !(m_layoutElements.empty() && m_layouts.empty()); ++pass)
        RebuildLayouts();

    m_isRebuildingGraphics = true;
    RebuildGraphics();
    m_isRebuildingGraphics = false;
}

// Parents come before their children.
std::vector<CanvasUpdateRegistry::Entry>& CanvasUpdateRegistry::Take(std::vector<Entry>& entries)
{
    m_rebuilt.clear();
    std::swap(m_rebuilt, entries);
    // Stable, so elements of equal depth keep the order in which they registered.
    std::ranges::stable_sort(m_rebuilt, {}, &Entry::m_depth);
    return m_rebuilt;
}

void CanvasUpdateRegistry::Rebuild(CanvasUpdate stage)
{
    for (const Entry& entry : m_rebuilt)
        if (entry.m_object)
            CallGuarded([&] { entry.m_element->Rebuild(stage); });
}

void CanvasUpdateRegistry::RebuildLayouts()
{
    // The flags go down before the first callback, so an element that asks again during this pass
    // is queued for the next.
    for (const Entry& entry : Take(m_layoutElements))
        if (entry.m_object)
            entry.m_element->m_awaitsLayout = false;
    Rebuild(CanvasUpdate::Prelayout);
    Rebuild(CanvasUpdate::Layout);
    // Has to come before PostLayout, whose elements may then rely on arranged rectangles.
    Arrange();
    Rebuild(CanvasUpdate::PostLayout);
    for (const Entry& entry : m_rebuilt)
        if (entry.m_object)
            CallGuarded([&] { entry.m_element->LayoutComplete(); });
}

void CanvasUpdateRegistry::Arrange()
{
    m_arranged.clear();
    std::swap(m_arranged, m_layouts);
    for (const Ref<RectTransform>& root : m_arranged)
    {
        // The root may have gone since it registered, also through an earlier arrangement in this
        // loop.
        if (!root)
            continue;
        m_arranging = root;
        CallGuarded([&] { LayoutRebuilder::ForceRebuildLayoutImmediate(*root); });
    }
    m_arranging = nullptr;
}

void CanvasUpdateRegistry::RebuildGraphics()
{
    for (const Entry& entry : Take(m_graphicElements))
        if (entry.m_object)
            entry.m_element->m_awaitsGraphics = false;
    Rebuild(CanvasUpdate::PreRender);
    Rebuild(CanvasUpdate::LatePreRender);
    for (const Entry& entry : m_rebuilt)
        if (entry.m_object)
            CallGuarded([&] { entry.m_element->GraphicUpdateComplete(); });
}

} // namespace Engine
