/*
 * Fits a canvas to the screen or a camera's picture and holds the drawing that its graphics go
 * into. From waking to destruction it is listed in the CanvasPass, which calls FillScreen and
 * later UpdateDrawing while it is enabled. Changes are noted on the root canvas, whichever canvas
 * they happen in, because the pass redraws a root's whole tree at once.
 */
#include "engine/ui/canvas/Canvas.h"

#include "engine/device/Device.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/CanvasPass.h"

#include <numbers>

namespace Engine
{

namespace
{

const RegisteredType<Canvas> s_type;

// How high the part of the world is that a camera sees at a distance.
float SeenHeight(const Camera& camera, float distance)
{
    // An orthographic camera sees the same height at every distance, and the size is half of it: 5
    // gives 10. Zero or less means a perspective camera.
    if (camera.m_orthographicSize > 0)
        return 2 * camera.m_orthographicSize;
    // Half the angle in radians is degrees * pi / 360. An angle of 60 degrees at distance 100
    // gives about 115.5.
    return 2 * distance * std::tan(camera.m_fieldOfView * std::numbers::pi_v<float> / 360);
}

} // namespace

void Canvas::Describe(TypeBuilder<Canvas>& type)
{
    type.Base<UIBehaviour>();
    type.Fields<
        &Canvas::m_renderMode, &Canvas::m_worldCamera, &Canvas::m_planeDistance, &Canvas::m_pixelPerfect,
        &Canvas::m_overrideSorting, &Canvas::m_sortingLayer, &Canvas::m_sortingOrder, &Canvas::m_coversScene,
        &Canvas::m_scaleFactor, &Canvas::m_referencePixelsPerUnit>();
}

// ---- Its place among others ----------------------------------------------------------------------------------------

void Canvas::OnWake()
{
    // Set from waking on, not from enabling, so RootCanvas also finds canvases that are switched
    // off; Of has to leave those out itself.
    GetRectTransform().m_canvas = this;
    CanvasPass::Current().Add(*this);
}

void Canvas::OnDestroy()
{
    GetRectTransform().m_canvas = nullptr;
    CanvasPass::Current().Remove(*this);
}

void Canvas::OnEnable()
{
    RootCanvas().m_hasChanged = true;
    TellTree(GetGameObject(), &UIBehaviour::OnCanvasHierarchyChanged);
}

void Canvas::OnDisable()
{
    // UpdateDrawing is only called for enabled canvases, so the drawing must be dropped here.
    // Without one, Draw and VisitAt pass this canvas over.
    m_drawing.reset();
    m_drawn.clear();
    RootCanvas().m_hasChanged = true;
    TellTree(GetGameObject(), &UIBehaviour::OnCanvasHierarchyChanged);
}

void Canvas::OnAnimationApplied()
{
    RootCanvas().m_hasChanged = true;
}

const Canvas& Canvas::RootCanvas() const
{
    const Canvas* root = this;
    // Doesn't stop at the first canvas: the last one found on the way up is the root.
    for (const RectTransform* rect = &GetRectTransform(); rect; rect = rect->ParentRect())
        if (rect->m_canvas)
            root = rect->m_canvas;
    return *root;
}

Canvas* Canvas::Of(const Transform& transform)
{
    for (const RectTransform* rect = RectTransform::Of(&const_cast<Transform&>(transform)); rect;
         rect = rect->ParentRect())
        if (rect->m_canvas && rect->m_canvas->IsActiveAndEnabled())
            return rect->m_canvas;
    return nullptr;
}

// ---- Its place in the picture --------------------------------------------------------------------------------------

Camera* Canvas::ViewCamera() const
{
    const Canvas& root = RootCanvas();
    // The root's mode and camera decide; those of a canvas within it are ignored.
    return root.m_renderMode == RenderMode::ScreenSpaceOverlay ? nullptr : root.m_worldCamera.Get();
}

Vector2 Canvas::PixelSize() const
{
    if (const Camera* camera = ViewCamera())
        return camera->PixelSize();
    const Device& device = Device::Current();
    return {float(device.m_screenWidth), float(device.m_screenHeight)};
}

void Canvas::SetScale(float scaleFactor, float referencePixelsPerUnit)
{
    if (m_scaleFactor == scaleFactor && m_referencePixelsPerUnit == referencePixelsPerUnit)
        return;
    m_scaleFactor = scaleFactor;
    m_referencePixelsPerUnit = referencePixelsPerUnit;
    // The rectangle takes its new size before the tree is told, so listeners already find it
    // there.
    FillScreen();
    TellTree(GetGameObject(), &UIBehaviour::OnCanvasHierarchyChanged);
}

void Canvas::FillScreen()
{
    if (m_renderMode == RenderMode::WorldSpace || !IsRootCanvas())
        return;
    const Vector2 pixels = PixelSize();
    Vector3 position{pixels.x / 2, pixels.y / 2, 0};
    Quaternion rotation;
    float scale = m_scaleFactor;
    if (const Camera* camera = ViewCamera())
    {
        position = camera->GetTransform().TransformPoint({0, 0, m_planeDistance});
        rotation = camera->GetTransform().Rotation();
        // World units for one pixel, times pixels for one interface unit. If the camera sees a
        // height of 10 over 1000 pixels, a scale factor of 2 gives 0.02.
        scale *= SeenHeight(*camera, m_planeDistance) / pixels.y;
    }

    // Its own movement changes nothing within it.
    RectTransform& rect = GetRectTransform();
    // Put back after the three setters, so that a mark they make is dropped while an earlier one
    // survives. The size is set after that, and a mark it makes remains.
    const bool hadChanged = m_hasChanged;
    if (rect.Position() != position)
        rect.SetPosition(position);
    if (rect.Rotation() != rotation)
        rect.SetRotation(rotation);
    if (rect.LocalScale() != Vector3{scale, scale, scale})
        rect.SetLocalScale({scale, scale, scale});
    m_hasChanged = hadChanged;

    rect.SetPivot({0.5F, 0.5F});
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({0, 0});
    // A picture of 1920 by 1080 pixels at a factor of 2 is 960 by 540 units; the scale above
    // stretches them over it again.
    rect.SetSizeDelta(pixels / m_scaleFactor);
}

void Canvas::UpdateDrawing()
{
    Canvas& root = RootCanvas();
    // True when having a drawing and needing one differ, so the next line can simply flip it. The
    // root must be redrawn because the graphics below now go into another canvas's drawing.
    if ((&root == this || m_overrideSorting) != bool(m_drawing))
    {
        m_drawing = m_drawing ? nullptr : std::make_unique<CanvasDrawing>();
        root.m_hasChanged = true;
    }
    if (!m_drawing)
        return;
    m_drawing->m_sortingLayer = m_sortingLayer;
    m_drawing->m_sortingOrder = m_sortingOrder;
    m_drawing->m_layer = GetGameObject().m_layer;
    m_drawing->m_camera = ViewCamera();
    m_drawing->m_coversScene = m_coversScene && !m_drawing->m_camera;
    // Draws are stored in the root's space. Taking its matrix anew each time lets the root move
    // without its draws being rebuilt.
    m_drawing->m_toWorld = root.GetTransform().LocalToWorld();
}

Event<>& Canvas::WillRenderCanvases()
{
    return CanvasPass::Current().m_willRenderCanvases;
}

void Canvas::ForceUpdateCanvases()
{
    CanvasPass::Current().Run();
}

} // namespace Engine
