#pragma once

#include "engine/async/Task.h"
#include "engine/graphics/Image.h"

namespace Engine
{
class Camera;
} // namespace Engine

namespace Sharing
{

enum class SocialSharingFileTypes
{
    PNG = 0,
    JPG = 1 // Smaller.
};

// Hands texts and pictures to the phone's other applications, as the person chooses. The address, which may be empty,
// follows the message.
class SocialSharing
{
public:
    virtual ~SocialSharing() = default;
    virtual void ShareMessage(const std::string& message, const std::string& appUrl) = 0;
    // As a file whose name begins with that one.
    virtual void ShareImage(
        const Engine::Image& image, const std::string& shareText, const std::string& appUrl,
        const std::string& localStorageName, SocialSharingFileTypes fileType = SocialSharingFileTypes::PNG) = 0;

    // The same with what a camera sees.
    Engine::Task<> ShareCameraImage(
        Engine::Camera& camera, int width, int height, std::string shareText, std::string appUrl,
        std::string localStorageName, SocialSharingFileTypes fileType = SocialSharingFileTypes::PNG);
    // In that size. Meanwhile the camera doesn't draw where it did.
    static Engine::Task<Engine::Image> TakePicture(Engine::Camera& camera, int width, int height);

    // Without blanks and points. The fallback for a name that no file may have.
    static std::string GetValidLocalStorageName(std::string localStorageName, std::string fallback);
};

} // namespace Sharing
