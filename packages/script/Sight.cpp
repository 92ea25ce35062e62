#include "packages/script/Sight.h"

#include "engine/device/Device.h"
#include "engine/graphics/Camera.h"
#include "engine/objects/Find.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/events/EventSystem.h"

namespace Script
{

using namespace Engine;

namespace
{

Vector3 OnScreen(Transform& transform)
{
    const RectTransform* rect = RectTransform::Of(&transform);
    const Canvas* canvas = Canvas::Of(transform);
    const Camera* camera = canvas ? canvas->ViewCamera() : Camera::Main();
    const Vector3 middle = rect ? (rect->WorldCorners()[0] + rect->WorldCorners()[2]) * 0.5F : transform.Position();
    return camera ? camera->WorldToScreenPoint(middle) : middle;
}

// Why a press at a place wouldn't reach what it is meant for; empty when it does.
std::string ObstacleAt(Vector2 point, Transform& wanted)
{
    if (!EventSystem::Current())
        return "takes no input now";
    if (!RectTransform::Of(&wanted)) // Part of the world, for which the interface takes the touches.
        return "";
    const GameObject* reached = EventSystem::Raycast(point).m_object;
    if (!reached)
        return "takes no press";
    const Transform& other = reached->GetTransform();
    return other.IsChildOf(wanted) || wanted.IsChildOf(other) ? "" : "lies behind '" + reached->Name() + "'";
}

} // namespace

bool HasPath(const Transform& transform, std::string_view path)
{
    const std::size_t slash = path.rfind('/');
    if (slash == path.npos)
        return transform.Name() == path;
    return transform.Name() == path.substr(slash + 1) && transform.Parent() &&
           HasPath(*transform.Parent(), path.substr(0, slash));
}

Sight LookAt(Transform& transform, bool forPress)
{
    const Device& device = Device::Current();
    const Vector3 place = OnScreen(transform);
    const Vector2 point{place.x, place.y};
    if (place.z < 0 || !Rect{0, 0, float(device.m_screenWidth), float(device.m_screenHeight)}.Contains(point))
        return {point, "is outside the screen"};
    return {point, forPress ? ObstacleAt(point, transform) : ""};
}

Sight LookFor(const std::string& name, bool forPress)
{
    Sight sight{{}, "isn't there"};
    for (Transform* transform : FindObjects<Transform>())
        if (HasPath(*transform, name) && !sight.m_obstacle.empty())
            sight = LookAt(*transform, forPress);
    return sight;
}

Vector2 ToPixels(Vector2 fractions)
{
    const Device& device = Device::Current();
    return {fractions.x * float(device.m_screenWidth), fractions.y * float(device.m_screenHeight)};
}

} // namespace Script
