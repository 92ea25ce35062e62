#pragma once

#include "packages/sharing/SocialSharing.h"

namespace Sharing
{

// The share sheet of Android. Pictures reach the other application through the provider of this one's files, which
// lends it that file alone. Phones before Android 8 get a link to the file itself.
class SocialSharing_Android : public SocialSharing
{
public:
    void ShareMessage(const std::string& message, const std::string& appUrl) override;
    void ShareImage(
        const Engine::Image& image, const std::string& shareText, const std::string& appUrl,
        const std::string& localStorageName, SocialSharingFileTypes fileType) override;
};

} // namespace Sharing
