#pragma once

#include "engine/graphics/Image.h"

namespace Sharing
{

// Hands texts and pictures to the phone's other applications, as the person chooses. The address, which may be empty,
// follows the message.
class SocialSharing
{
public:
    virtual ~SocialSharing() = default;
    virtual void ShareMessage(const std::string& message, const std::string& appUrl) = 0;
    // As a PNG file, whose name begins with that one.
    virtual void ShareImage(
        const Engine::Image& image, const std::string& shareText, const std::string& appUrl,
        const std::string& localStorageName) = 0;
};

} // namespace Sharing
