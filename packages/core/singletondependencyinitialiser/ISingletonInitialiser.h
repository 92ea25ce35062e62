#pragma once

#include "engine/async/Task.h"

namespace Core
{

class ISingletonInitialiserBase
{
public:
    virtual ~ISingletonInitialiserBase() = default;
};

// The start-up contract of a manager, with the managers that it needs to be ready before it:
//
//     class BotController : public Core::Singleton<BotController>,
//                           public Core::ISingletonInitialiser<BalancingManager, BundleManager>
//     {
//     public:
//         Engine::Task<bool> Initialise(BalancingManager& balancing, BundleManager& bundles) override;
//     };
//
// False ends the whole start-up.
template<class... Dependencies>
class ISingletonInitialiser : public ISingletonInitialiserBase
{
public:
    virtual Engine::Task<bool> Initialise(Dependencies&... dependencies) = 0;
};

} // namespace Core
