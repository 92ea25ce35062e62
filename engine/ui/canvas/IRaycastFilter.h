#pragma once

#include "engine/maths/Vector.h"

namespace Engine
{

class Camera;

// A component that lets pointers through to what lies behind its object, or only behind parts of it. It counts for
// everything below as well.
class IRaycastFilter
{
public:
    virtual ~IRaycastFilter() = default;

    // The camera is the one that shows the canvas; none when its space is the screen's pixels.
    virtual bool IsRaycastLocationValid(Vector2 screenPoint, const Camera* camera) = 0;
};

} // namespace Engine
