#include "packages/sharing/SocialSharing.h"

#include "engine/async/FrameLoop.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GraphicsDevice.h"

namespace Sharing
{

using Engine::Task;

Task<> SocialSharing::ShareCameraImage(
    Engine::Camera& camera, int width, int height, std::string shareText, std::string appUrl,
    std::string localStorageName, SocialSharingFileTypes fileType)
{
    const Engine::Image image = co_await TakePicture(camera, width, height);
    ShareImage(image, shareText, appUrl, localStorageName, fileType);
}

Task<Engine::Image> SocialSharing::TakePicture(Engine::Camera& camera, int width, int height)
{
    auto& target = Engine::RenderTexture::Create(width, height);
    const Engine::Ref<Engine::RenderTexture> before = std::exchange(camera.m_target, &target);
    const bool wasEnabled = camera.Enabled();
    co_await Engine::NextFrame(); // Texts are written as they start.
    camera.SetEnabled(true);
    co_await Engine::EndOfFrame();
    Engine::Image image = Engine::GraphicsDevice::Current().Read(&target);
    camera.SetEnabled(wasEnabled);
    camera.m_target = before;
    Engine::Destroy(&target);

    for (int y = 0; y < image.Height(); ++y) // What shines through on the device doesn't in a picture.
        for (int x = 0; x < image.Width(); ++x)
            image.Pixel(x, y).a = 255;
    co_return image;
}

std::string SocialSharing::GetValidLocalStorageName(std::string localStorageName, std::string fallback)
{
    const auto isRemoved = [](char letter) { return std::ranges::count(std::string_view(" \t\r\n\v\f."), letter) > 0; };
    std::erase_if(localStorageName, isRemoved);
    return localStorageName.find_first_of(R"(<>:"/\|?*)") == std::string::npos ? localStorageName : fallback;
}

} // namespace Sharing
