#pragma once

#include "engine/maths/Vector.h"

#include <optional>

namespace Engine
{

class Camera;
class RectTransform;

// Where a place on the screen lies in the plane of a rectangle, in that one's own space. None when the camera doesn't
// see it. Without a camera the screen's pixels are the canvas's space.
std::optional<Vector2> ScreenPointToLocalPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera);
bool RectangleContainsScreenPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera);

} // namespace Engine
