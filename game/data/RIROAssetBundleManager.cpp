/*
 * Starts the asset bundles by handing on the package's own task and its result.
 */
#include "game/data/RIROAssetBundleManager.h"

#include "packages/assetbundles/AssetBundleManager.h"

namespace Game
{

Engine::Task<bool> RIROAssetBundleManager::Initialise()
{
    return AssetBundles::AssetBundleManager::Initialise();
}

} // namespace Game
