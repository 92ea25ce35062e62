#pragma once

#include <string>

namespace Game
{

// Hands texts to the phone's other applications, as the player chooses.
class SocialSharing
{
public:
    virtual ~SocialSharing() = default;
    virtual void ShareMessage(const std::string& message, const std::string& appUrl) = 0;
};

} // namespace Game
