#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Engine
{
class Camera;
class Canvas;
} // namespace Engine

// Where rectangles lie on the screen, and their edges one by one.
namespace UI::RectTransformUtils
{

// Around the rectangle, as fractions of the picture that shows its canvas.
Engine::Rect GetViewportRect(const Engine::RectTransform& transform, const Engine::Canvas& canvas);
// The same in units of a rectangle that fills the picture, or else of the canvas. Without a canvas it is an error in
// the log and an empty rectangle.
Engine::Rect GetCanvasSpaceRect(
    const Engine::RectTransform& transform, const Engine::Canvas* canvas,
    const Engine::RectTransform* scaling = nullptr);

// The place in the world, on the plane of the destination, that is seen where the source is. No camera stands for a
// canvas over the screen. The zero point when the destination's camera can't see such a place.
Engine::Vector3 ConvertToUIPosition(
    const Engine::Vector3& source, const Engine::RectTransform& destinationTransform,
    const Engine::Camera* sourceCamera, const Engine::Camera* destinationCamera);
// With the cameras of both canvases, or another one for the destination.
Engine::Vector3
ConvertToUIPosition(const Engine::RectTransform& sourceTransform, const Engine::RectTransform& destinationTransform);
Engine::Vector3 ConvertToUIPosition(
    const Engine::RectTransform& sourceTransform, const Engine::RectTransform& destinationTransform,
    const Engine::Camera* destinationCamera);

// The distance inwards from the upper anchors (right, top) or the lower ones (left, bottom).
void SetLeft(Engine::RectTransform& rt, float left);
void SetRight(Engine::RectTransform& rt, float right);
void SetTop(Engine::RectTransform& rt, float top);
void SetBottom(Engine::RectTransform& rt, float bottom);
// The same over time; snapping keeps to whole units.
Engine::Tween DoTop(Engine::RectTransform& target, float endValue, float duration, bool snapping = false);
Engine::Tween DoBottom(Engine::RectTransform& target, float endValue, float duration, bool snapping = false);

} // namespace UI::RectTransformUtils
