#include "engine/graphics/Projection.h"

#include <numbers>

namespace Engine
{

Matrix Perspective(float verticalDegrees, float aspect, float near, float far)
{
    const float height = 1 / std::tan(verticalDegrees / 360 * std::numbers::pi_v<float>);
    const float depth = far - near;
    return {
        {height / aspect, 0, 0, 0, 0, height, 0, 0, 0, 0, (far + near) / depth, 1, 0, 0, -2 * far * near / depth, 0}};
}

Matrix Orthographic(const Rect& area, float near, float far)
{
    const Vector3 scale{2 / area.width, 2 / area.height, 2 / (far - near)};
    return {
        {scale.x, 0, 0, 0, 0, scale.y, 0, 0, 0, 0, scale.z, 0, -1 - area.x * scale.x, -1 - area.y * scale.y,
         -1 - near * scale.z, 1}};
}

Vector3 Project(const Matrix& projection, const Vector3& point)
{
    const Vector4 p = projection * Vector4{point.x, point.y, point.z, 1};
    return {p.x / p.w, p.y / p.w, p.z / p.w};
}

} // namespace Engine
