#include "engine/graphics/Camera.h"

#include "engine/device/Device.h"
#include "engine/graphics/Drawn.h"
#include "engine/graphics/Projection.h"
#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"

#include <algorithm>

namespace Engine
{

namespace
{
const RegisteredType<Camera> s_camera;
} // namespace

Camera* Camera::Main()
{
    const std::vector<Camera*>& cameras = Drawn::Current().m_cameras;
    const auto main = std::ranges::find(cameras, true, &Camera::m_isMain);
    return main != cameras.end() ? *main : nullptr;
}

void Camera::OnEnable()
{
    Drawn::Current().m_cameras.push_back(this);
}

void Camera::OnDisable()
{
    std::erase(Drawn::Current().m_cameras, this);
}

Vector2 Camera::PixelSize() const
{
    if (m_target)
        return {float(m_target->Width()), float(m_target->Height())};
    const Device& device = Device::Current();
    return {float(device.m_screenWidth), float(device.m_screenHeight)};
}

Matrix Camera::View() const
{
    const Quaternion toCamera = Inverse(GetTransform().Rotation());
    return Matrix::Place(toCamera * -GetTransform().Position(), toCamera, Vector3::One);
}

Matrix Camera::Projection() const
{
    const Vector2 size = PixelSize();
    const float aspect = size.x / size.y;
    if (m_orthographicSize <= 0)
        return Perspective(m_fieldOfView, aspect, m_near, m_far);
    const Vector2 half{m_orthographicSize * aspect, m_orthographicSize};
    return Orthographic({-half.x, -half.y, 2 * half.x, 2 * half.y}, m_near, m_far);
}

Vector3 Camera::WorldToViewportPoint(const Vector3& world) const
{
    const Vector3 seen = TransformPoint(View(), world);
    const Vector3 shown = Project(Projection(), seen);
    return {(shown.x + 1) / 2, (shown.y + 1) / 2, seen.z};
}

Vector3 Camera::WorldToScreenPoint(const Vector3& world) const
{
    const Vector2 size = PixelSize();
    return Scale(WorldToViewportPoint(world), {size.x, size.y, 1});
}

Vector3 Camera::ViewportToWorldPoint(const Vector3& viewport) const
{
    const Ray ray = ViewportPointToRay({viewport.x, viewport.y});
    const float along = Dot(ray.m_direction, GetTransform().Forward());
    return ray.m_origin + viewport.z / along * ray.m_direction;
}

Vector3 Camera::ScreenToWorldPoint(const Vector3& screen) const
{
    const Vector2 size = PixelSize();
    return ViewportToWorldPoint({screen.x / size.x, screen.y / size.y, screen.z});
}

Ray Camera::ViewportPointToRay(Vector2 viewport) const
{
    const Matrix projection = Projection();
    const Vector3 place{(2 * viewport.x - 1) / projection.At(0, 0), (2 * viewport.y - 1) / projection.At(1, 1), 1};
    const Transform& transform = GetTransform();
    if (m_orthographicSize > 0)
        return {transform.Position() + transform.Rotation() * Vector3{place.x, place.y, 0}, transform.Forward()};
    return {transform.Position(), Normalised(transform.Rotation() * place)};
}

Ray Camera::ScreenPointToRay(Vector2 screen) const
{
    const Vector2 size = PixelSize();
    return ViewportPointToRay({screen.x / size.x, screen.y / size.y});
}

void Camera::Describe(TypeBuilder<Camera>& type)
{
    type.Base<Component>();
    type.Fields<
        &Camera::m_isMain, &Camera::m_depth, &Camera::m_layers, &Camera::m_target, &Camera::m_clear,
        &Camera::m_background, &Camera::m_fieldOfView, &Camera::m_near, &Camera::m_far, &Camera::m_orthographicSize>();
}

} // namespace Engine
