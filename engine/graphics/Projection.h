#pragma once

#include "engine/maths/Matrix.h"

namespace Engine
{

// From the space before a view, which looks along z, to -1 to 1 on all axes after the division by w.
Matrix Perspective(float verticalDegrees, float aspect, float near, float far);
Matrix Orthographic(const Rect& area, float near, float far);

// With the division.
Vector3 Project(const Matrix& projection, const Vector3& point);

} // namespace Engine
