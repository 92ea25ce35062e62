#pragma once

#include "engine/events/Event.h"
#include "engine/graphics/CanvasDrawing.h"
#include "engine/text/EnumNames.h"
#include "engine/ui/canvas/UIBehaviour.h"

#include <memory>
#include <vector>

namespace Engine
{

enum class RenderMode
{
    ScreenSpaceOverlay, // Fills the screen, over everything that cameras draw. Its space is the screen's pixels.
    ScreenSpaceCamera,  // Fills the picture of a camera, at a distance before it.
    WorldSpace          // Lies where its transform is.
};
constexpr auto EnumNames(RenderMode)
{
    return NamesBetween<RenderMode::ScreenSpaceOverlay, RenderMode::WorldSpace>();
}

// Shows the graphics below it, later siblings over earlier ones. One within another canvas belongs to that one's
// picture; it serves to hide its part, by being switched off, or to give it a sorting of its own.
class Canvas : public UIBehaviour
{
public:
    RenderMode m_renderMode = RenderMode::ScreenSpaceOverlay;
    Ref<Camera> m_worldCamera; // Without one, a canvas for a camera lies over the screen.
    float m_planeDistance = 100;
    bool m_pixelPerfect = false; // Moves graphics to whole pixels.

    // Canvases of a higher layer cover those of lower ones, then those of a higher order. For a canvas within another
    // they count when it overrides that one's.
    bool m_overrideSorting = false;
    int m_sortingLayer = 0;
    int m_sortingOrder = 0;

    // The first graphic fills the screen, so that cameras needn't draw there while it is opaque.
    bool m_coversScene = false;

    // Pixels for one unit of the interface. A canvas scaler sets it.
    float ScaleFactor() const { return RootCanvas().m_scaleFactor; }
    // The pixels of a sprite, at the sprite's usual density, for one unit of the interface.
    float ReferencePixelsPerUnit() const { return RootCanvas().m_referencePixelsPerUnit; }
    void SetScale(float scaleFactor, float referencePixelsPerUnit);

    const Canvas& RootCanvas() const;
    Canvas& RootCanvas() { return const_cast<Canvas&>(std::as_const(*this).RootCanvas()); }
    bool IsRootCanvas() const { return &RootCanvas() == this; }
    // The nearest one that is switched on, of an object or above it; none without.
    static Canvas* Of(const Transform& transform);

    // The camera that shows it. None when its space is the screen's pixels.
    Camera* ViewCamera() const;
    // The size of the picture that it fills.
    Vector2 PixelSize() const;

    // Raised once a frame, after layout and graphics are up to date and before anything is drawn.
    static Event<>& WillRenderCanvases();
    // Does all that for this moment.
    static void ForceUpdateCanvases();

    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnAnimationApplied() override;
    static void Describe(TypeBuilder<Canvas>& type);

private:
    friend class CanvasPass;
    friend class RectTransform;

    struct Drawn
    {
        Ref<CanvasRenderer> m_renderer;
        Rect m_bounds; // In the root's space.
    };

    void FillScreen();
    void UpdateDrawing();

    float m_scaleFactor = 1;
    float m_referencePixelsPerUnit = 100;
    bool m_hasChanged = false;                // What a root shows, or where.
    std::unique_ptr<CanvasDrawing> m_drawing; // For a root, and one with its own sorting.
    std::vector<Drawn> m_drawn;               // In drawing order.
};

} // namespace Engine
