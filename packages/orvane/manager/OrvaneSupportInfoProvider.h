#pragma once

#include "engine/objects/Object.h"
#include "packages/core/links/Links.h"

namespace Orvane
{

class OrvaneManager;

// Lets customer support find the player's account. The token that proves it leaves the device as a digest only.
class OrvaneSupportInfoProvider : public Core::ISupportInfoProvider
{
public:
    explicit OrvaneSupportInfoProvider(const OrvaneManager& manager);
    void AppendSupportArgs(Engine::Dictionary<std::string, std::string>& args) override;

private:
    Engine::Ref<OrvaneManager> m_manager;
};

} // namespace Orvane
