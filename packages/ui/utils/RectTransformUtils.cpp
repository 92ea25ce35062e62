#include "packages/ui/utils/RectTransformUtils.h"

#include "engine/device/Device.h"
#include "engine/ui/canvas/Canvas.h"
#include "packages/core/logging/Log.h"
#include "packages/core/utils/TransformUtils.h"
#include "packages/ui/LogID.h"

namespace UI::RectTransformUtils
{

namespace
{

Engine::Vector2 ScreenSize()
{
    const Engine::Device& device = Engine::Device::Current();
    return {float(device.m_screenWidth), float(device.m_screenHeight)};
}

Engine::Vector2 ToViewport(const Engine::Vector3& world, const Engine::Camera* camera)
{
    const Engine::Vector2 screen = ScreenSize();
    const Engine::Vector3 point =
        camera ? camera->WorldToViewportPoint(world) : Engine::Vector3{world.x / screen.x, world.y / screen.y, 0};
    return {point.x, point.y};
}

Engine::Camera* CameraOf(const Engine::RectTransform& transform)
{
    const Engine::Canvas* canvas = Engine::Canvas::Of(transform);
    return canvas ? canvas->ViewCamera() : nullptr;
}

} // namespace

Engine::Rect GetViewportRect(const Engine::RectTransform& transform, const Engine::Canvas& canvas)
{
    const auto corners = transform.WorldCorners();
    const Engine::Vector2 min = ToViewport(corners[0], canvas.ViewCamera());
    const Engine::Vector2 max = ToViewport(corners[2], canvas.ViewCamera());
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

Engine::Rect GetCanvasSpaceRect(
    const Engine::RectTransform& transform, const Engine::Canvas* canvas, const Engine::RectTransform* scaling)
{
    if (!canvas)
    {
        Core::Log::Error(
            LogID::UI, "Tutorial Target {0} is not a child of a canvas!", Core::TransformUtils::GetFullPath(transform));
        return {};
    }
    const Engine::Rect rect = GetViewportRect(transform, *canvas);
    const Engine::Vector2 size = scaling ? scaling->Size() : canvas->GetRectTransform().Size();
    return {rect.x * size.x, rect.y * size.y, rect.width * size.x, rect.height * size.y};
}

Engine::Vector3 ConvertToUIPosition(
    const Engine::Vector3& source, const Engine::RectTransform& destinationTransform,
    const Engine::Camera* sourceCamera, const Engine::Camera* destinationCamera)
{
    const Engine::Vector2 viewport = ToViewport(source, sourceCamera);
    const Engine::Vector3 destination = destinationTransform.Position();
    if (!destinationCamera)
        return {viewport.x * ScreenSize().x, viewport.y * ScreenSize().y, destination.z};

    const Engine::Ray ray = destinationCamera->ViewportPointToRay(viewport);
    const Engine::Vector3 normal = destinationTransform.Forward();
    const float towards = Dot(ray.m_direction, normal);
    constexpr float Parallel = 1e-6F;
    const float distance = std::abs(towards) > Parallel ? Dot(destination - ray.m_origin, normal) / towards : 0;
    return distance > 0 ? ray.m_origin + distance * ray.m_direction : Engine::Vector3::Zero;
}

Engine::Vector3
ConvertToUIPosition(const Engine::RectTransform& sourceTransform, const Engine::RectTransform& destinationTransform)
{
    return ConvertToUIPosition(sourceTransform, destinationTransform, CameraOf(destinationTransform));
}

Engine::Vector3 ConvertToUIPosition(
    const Engine::RectTransform& sourceTransform, const Engine::RectTransform& destinationTransform,
    const Engine::Camera* destinationCamera)
{
    return ConvertToUIPosition(
        sourceTransform.Position(), destinationTransform, CameraOf(sourceTransform), destinationCamera);
}

// ---- Edges ---------------------------------------------------------------------------------------------------------

void SetLeft(Engine::RectTransform& rt, float left)
{
    rt.SetOffsetMin({left, rt.OffsetMin().y});
}

void SetBottom(Engine::RectTransform& rt, float bottom)
{
    rt.SetOffsetMin({rt.OffsetMin().x, bottom});
}

void SetRight(Engine::RectTransform& rt, float right)
{
    rt.SetOffsetMax({-right, rt.OffsetMax().y});
}

void SetTop(Engine::RectTransform& rt, float top)
{
    rt.SetOffsetMax({rt.OffsetMax().x, -top});
}

namespace
{

template<class Get, class Set>
Engine::Tween Move(Engine::RectTransform& target, Get get, Set set, float endValue, float duration, bool snapping)
{
    return Engine::Tween::To<float>(
        target, [&target, get] { return get(target); },
        [&target, set, snapping](const float& value) { set(target, snapping ? std::nearbyint(value) : value); },
        endValue, duration);
}

} // namespace

Engine::Tween DoTop(Engine::RectTransform& target, float endValue, float duration, bool snapping)
{
    const auto top = [](const Engine::RectTransform& rt) { return -rt.OffsetMax().y; };
    return Move(target, top, SetTop, endValue, duration, snapping);
}

Engine::Tween DoBottom(Engine::RectTransform& target, float endValue, float duration, bool snapping)
{
    const auto bottom = [](const Engine::RectTransform& rt) { return rt.OffsetMin().y; };
    return Move(target, bottom, SetBottom, endValue, duration, snapping);
}

} // namespace UI::RectTransformUtils
