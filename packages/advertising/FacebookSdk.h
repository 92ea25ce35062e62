#pragma once

#include <string>
#include <vector>

namespace Adverts
{

// The one network that wants to hear by itself what it may do with the player's data.
class FacebookSdk
{
public:
    virtual ~FacebookSdk() = default;
    // "LDU" limits it; country and state are 0 for wherever the phone is.
    virtual void SetDataProcessingOptions(const std::vector<std::string>& options, int country, int state) = 0;
};

} // namespace Adverts
