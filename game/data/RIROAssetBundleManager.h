#pragma once

#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"
#include "packages/core/singletons/SimpleSingleton.h"

namespace Game
{

// Starts the asset bundles with the game, from its own files.
class RIROAssetBundleManager : public Core::SimpleSingleton<RIROAssetBundleManager>,
                               public Core::ISingletonInitialiser<>
{
public:
    Engine::Task<bool> Initialise() override;
};

} // namespace Game
