#include "packages/assetbundles/BundleServices.h"

#include "engine/context/Context.h"

namespace AssetBundles
{

namespace
{
const Engine::ApplicationState<BundleServices> s_services;
} // namespace

BundleServices& BundleServices::Current()
{
    return *s_services;
}

} // namespace AssetBundles
