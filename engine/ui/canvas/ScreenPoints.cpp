/*
 * Casts a place on the screen as a ray onto the plane of a rectangle, and tests on that basis
 * whether it lies inside.
 */
#include "engine/ui/canvas/ScreenPoints.h"

#include "engine/graphics/Camera.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Engine
{

std::optional<Vector2> ScreenPointToLocalPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera)
{
    // Within the rectangle's own space its plane is z = 0, however it is turned.
    const Ray ray =
        camera ? camera->ScreenPointToRay(screenPoint) : Ray{{screenPoint.x, screenPoint.y, 0}, Vector3::Forward};
    const Matrix toLocal = rect.WorldToLocal();
    const Vector3 origin = TransformPoint(toLocal, ray.m_origin);
    const Vector3 direction = TransformDirection(toLocal, ray.m_direction);
    // The ray runs along the plane, and the division below would have no finite result.
    if (direction.z == 0)
        return std::nullopt;
    // Solves origin.z + distance * direction.z = 0: from z = -10 with direction 2 it is 5.
    const float distance = -origin.z / direction.z;
    // Without a camera nothing is behind the viewer, so the plane may lie on either side of z = 0.
    if (camera && distance < 0)
        return std::nullopt;
    const Vector3 hit = origin + distance * direction;
    return Vector2{hit.x, hit.y};
}

bool RectangleContainsScreenPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera)
{
    const auto local = ScreenPointToLocalPoint(rect, screenPoint, camera);
    return local && rect.GetRect().Contains(*local);
}

} // namespace Engine
