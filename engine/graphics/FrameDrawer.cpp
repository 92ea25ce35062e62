#include "engine/graphics/FrameDrawer.h"

#include "engine/collections/InsertionSort.h"
#include "engine/device/Device.h"
#include "engine/graphics/CanvasDrawing.h"
#include "engine/graphics/Daylight.h"
#include "engine/graphics/Drawn.h"
#include "engine/graphics/Projection.h"
#include "engine/graphics/Renderer.h"
#include "engine/objects/Transform.h"
#include "engine/time/Clock.h"

#include <tuple>

namespace Engine
{

namespace
{

Vector4 ToVector(const Colour& colour, float w = 1)
{
    return {colour.r, colour.g, colour.b, w};
}

ViewValues ValuesOf(const Daylight& daylight)
{
    const Vector3 toLight = -daylight.GetTransform().Forward();
    ViewValues values;
    values.m_toLight = {toLight.x, toLight.y, toLight.z, daylight.m_shadowStrength};
    values.m_lightColour = ToVector(daylight.m_sun);
    values.m_skyColour = ToVector(daylight.m_sky);
    values.m_groundColour = ToVector(daylight.m_ground);
    values.m_fogColour = ToVector(daylight.m_haze);
    values.m_fogRange = {daylight.m_hazeStart, daylight.m_hazeEnd, 0, 0};
    return values;
}

// The square that holds all that the camera sees between two heights, as the light looks at it. It keeps to a grid of
// its pixels, so that shadows don't flicker when the camera moves.
Matrix ShadowProjection(const Camera& camera, const Daylight& daylight, const Matrix& toLight, int pixels)
{
    constexpr float Furthest = 120; // From the camera.
    constexpr float Beyond = 50;    // Towards the light.
    constexpr float SizeStep = 8;

    Vector3 min{1e9F, 1e9F, 1e9F};
    Vector3 max = -min;
    for (const Vector2 corner : {Vector2{0, 0}, {1, 0}, {0, 1}, {1, 1}})
        for (const float height : {daylight.m_shadowBottom, daylight.m_shadowTop})
        {
            const Ray ray = camera.ViewportPointToRay(corner);
            const float distance = (height - ray.m_origin.y) / ray.m_direction.y;
            const bool isHit = distance > 0 && distance < Furthest;
            const Vector3 seen =
                TransformPoint(toLight, ray.m_origin + (isHit ? distance : Furthest) * ray.m_direction);
            min = {std::min(min.x, seen.x), std::min(min.y, seen.y), std::min(min.z, seen.z)};
            max = {std::max(max.x, seen.x), std::max(max.y, seen.y), std::max(max.z, seen.z)};
        }
    const float size = std::ceil(std::max(max.x - min.x, max.y - min.y) / SizeStep + 1) * SizeStep;
    const float pixel = size / float(pixels);
    const auto toGrid = [&](float low, float high) { return std::floor(((low + high - size) / 2) / pixel) * pixel; };
    return Orthographic({toGrid(min.x, max.x), toGrid(min.y, max.y), size, size}, min.z - Beyond, max.z + 1);
}

} // namespace

void FrameDrawer::Draw()
{
    const Drawn& drawn = Drawn::Current();
    m_cameras = drawn.m_cameras;
    InsertionSort(m_cameras, [](const Camera* a, const Camera* b) { return a->m_depth < b->m_depth; });
    m_canvases = drawn.m_canvases;
    std::erase_if(m_canvases, [](const CanvasDrawing* canvas) { return !canvas->m_isVisible; });
    const auto order = [](const CanvasDrawing* canvas)
    { return std::pair(canvas->m_sortingLayer, canvas->m_sortingOrder); };
    InsertionSort(m_canvases, [&](const CanvasDrawing* a, const CanvasDrawing* b) { return order(a) < order(b); });

    if (std::ranges::any_of(m_canvases, &CanvasDrawing::HidesScene))
        std::erase_if(m_cameras, [](const Camera* camera) { return !camera->m_target; });
    for (const Camera* camera : m_cameras)
        Draw(*camera);

    const Device& device = Device::Current();
    DrawPass screen;
    if (std::ranges::all_of(m_cameras, [](const Camera* camera) { return bool(camera->m_target); }))
        screen.m_background = Colour{0, 0, 0, 1};
    screen.m_view.m_worldToScreen =
        Orthographic({0, 0, float(device.m_screenWidth), float(device.m_screenHeight)}, -1000, 1000);
    m_calls.clear();
    AddCanvases(nullptr);
    screen.m_calls = m_calls;
    GraphicsDevice::Current().Draw(screen);
    GraphicsDevice::Current().Present();
}

void FrameDrawer::Draw(const Camera& camera)
{
    CollectSurfaces(camera);
    DrawPass pass;
    const std::vector<Daylight*>& daylights = Drawn::Current().m_daylights;
    if (!daylights.empty())
    {
        const Daylight& daylight = *daylights.back();
        pass.m_view = ValuesOf(daylight);
        if (daylight.m_shadowStrength > 0 && std::ranges::any_of(m_solid, &Surface::m_castsShadow))
        {
            pass.m_view.m_worldToShadow = DrawShadows(camera, daylight);
            pass.m_shadows = m_shadows.Get();
        }
        else
            pass.m_view.m_toLight.w = 0;
        if (camera.m_clear == CameraClear::Sky)
            pass.m_background = daylight.m_haze;
    }
    if (camera.m_clear == CameraClear::Colour)
        pass.m_background = camera.m_background;

    // Whole turns of all waves, at tenths of a radian a second or half turns a minute: else the sea would jump.
    constexpr double Round = 42'600;
    const Vector3 eye = camera.GetTransform().Position();
    pass.m_view.m_eye = {eye.x, eye.y, eye.z, float(std::fmod(Clock::Current().Time(), Round))};
    pass.m_view.m_worldToScreen = camera.Projection() * camera.View();
    pass.m_target = camera.m_target.Get();

    m_calls.clear();
    for (const std::vector<Surface>* surfaces : {&m_solid, &m_clear})
        for (const Surface& surface : *surfaces)
            m_calls.push_back(surface.m_call);
    AddCanvases(&camera);
    pass.m_calls = m_calls;
    GraphicsDevice::Current().Draw(pass);
}

// Solid things of one look follow each other; clear things cover what is behind them.
void FrameDrawer::CollectSurfaces(const Camera& camera)
{
    m_solid.clear();
    m_clear.clear();
    const Matrix view = camera.View();
    for (Renderer* renderer : Drawn::Current().m_renderers)
    {
        const Mesh* mesh =
            camera.m_layers >> renderer->GetGameObject().m_layer & 1 ? renderer->GetMesh(camera) : nullptr;
        if (!mesh)
            continue;
        const Matrix toWorld = renderer->ToWorld();
        const float distance = TransformPoint(view * toWorld, {}).z;
        std::uint32_t first = 0;
        for (std::size_t i = 0; i < mesh->m_subMeshes.size(); ++i)
        {
            const auto count = std::uint32_t(mesh->m_subMeshes[i].size());
            const Material* material = renderer->SharedMaterial(i);
            if (material && count > 0)
                (material->GetShader()->Text().m_blend == Blend::None ? m_solid : m_clear)
                    .push_back(
                        {{mesh, first, count, material, nullptr, toWorld},
                         renderer->m_castsShadows,
                         renderer->m_sortingOrder,
                         distance});
            first += count;
        }
    }
    std::ranges::sort(
        m_solid, {},
        [](const Surface& surface)
        {
            const Material& material = *surface.m_call.m_material;
            return std::tuple(material.GetShader()->InstanceId(), material.InstanceId(), surface.m_distance);
        });
    const auto order = [](const Surface& surface) { return std::pair(surface.m_order, -surface.m_distance); };
    InsertionSort(m_clear, [&](const Surface& a, const Surface& b) { return order(a) < order(b); });
}

Matrix FrameDrawer::DrawShadows(const Camera& camera, const Daylight& daylight)
{
    constexpr int Pixels = 2048;
    if (!m_shadows)
        m_shadows = &RenderTexture::CreateDepth(Pixels, Pixels);
    if (!m_shadowMaterial)
        m_shadowMaterial = &Material::Create(*Shader::Find("Shadow"));

    const Matrix toLight = Matrix::Place({}, Inverse(daylight.GetTransform().Rotation()), Vector3::One);
    DrawPass pass;
    pass.m_target = m_shadows.Get();
    pass.m_view.m_worldToScreen = ShadowProjection(camera, daylight, toLight, Pixels) * toLight;
    m_calls.clear();
    for (const Surface& surface : m_solid)
        if (surface.m_castsShadow)
        {
            m_calls.push_back(surface.m_call);
            m_calls.back().m_material = m_shadowMaterial.Get();
        }
    pass.m_calls = m_calls;
    GraphicsDevice::Current().Draw(pass);
    return pass.m_view.m_worldToScreen;
}

void FrameDrawer::AddCanvases(const Camera* camera)
{
    for (CanvasDrawing* canvas : m_canvases)
        if (canvas->m_camera.Get() == camera && (!camera || camera->m_layers >> canvas->m_layer & 1))
            canvas->AddCalls(m_calls);
}

} // namespace Engine
