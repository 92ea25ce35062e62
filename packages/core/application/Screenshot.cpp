#include "packages/core/application/Screenshot.h"

#include "engine/async/FrameLoop.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/graphics/GraphicsDevice.h"

namespace Core
{

namespace
{

// Cuts the longer side down, on both ends alike.
void ConstrainRatio(Engine::Rect& pixels, float ratio)
{
    const float now = pixels.width / pixels.height;
    if (ratio <= 0 || ratio == now)
        return;
    const bool cutsHeight = ratio > now;
    float& side = cutsHeight ? pixels.height : pixels.width;
    float& start = cutsHeight ? pixels.y : pixels.x;
    const float before = side;
    side = cutsHeight ? pixels.width / ratio : ratio * pixels.height;
    start += (before - side) / 2;
    Engine::Console::Current().Log(Engine::Format(
        "Constrain ratio from {0} to {1} : {2} {3} to {4}", now, ratio, cutsHeight ? "height" : "width", before, side));
}

} // namespace

void Screenshot::GetScreenShot(const Engine::Rect& area, float constrainAspectRatio, Callback callback)
{
    StartRoutine(DoScreenShot(area, constrainAspectRatio, std::move(callback)));
}

Engine::Routine Screenshot::DoScreenShot(Engine::Rect area, float ratio, Callback callback)
{
    co_yield Engine::FramePhase::EndOfFrame;

    const Engine::Device& device = Engine::Device::Current();
    const auto width = float(device.m_screenWidth);
    const auto height = float(device.m_screenHeight);
    Engine::Rect pixels{area.x * width, area.y * height, area.width * width, area.height * height};
    ConstrainRatio(pixels, ratio);

    Engine::Console::Current().Log(Engine::Format(
        "DoScreenShot captures pixels... x: {0} to {1}, y: {2} to {3}\n -> Texture size is {4} by {5}", pixels.x,
        pixels.XMax(), pixels.y, pixels.YMax(), pixels.width, pixels.height));

    if (callback)
        callback(Engine::GraphicsDevice::Current().Read(nullptr).Cut(
            int(pixels.x), int(pixels.y), int(pixels.width), int(pixels.height)));
}

} // namespace Core
