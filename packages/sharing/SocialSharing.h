#pragma once

#include "engine/graphics/Image.h"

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
};

} // namespace Sharing
