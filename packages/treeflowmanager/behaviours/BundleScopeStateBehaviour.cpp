#include "packages/treeflowmanager/behaviours/BundleScopeStateBehaviour.h"

#include "engine/objects/Values.h"
#include "packages/treeflowmanager/flow/FlowState.h"

namespace Flow
{

namespace
{

const Engine::RegisteredType<BundleScopeStateBehaviour> s_bundleScope;

} // namespace

Engine::Task<> BundleScopeStateBehaviour::Load(FlowContext&)
{
    m_assetBundlePreloadScope.emplace(Owner().Name() + " <BundleScopeStateBehaviour>");
    for (const std::string& bundle : m_assetBundles)
        m_assetBundlePreloadScope->AddAssetBundle(bundle);
    return m_assetBundlePreloadScope->LoadAssetBundles();
}

Engine::Task<> BundleScopeStateBehaviour::Unload()
{
    m_assetBundlePreloadScope.reset();
    co_return;
}

void BundleScopeStateBehaviour::Describe(Engine::TypeBuilder<BundleScopeStateBehaviour>& type)
{
    type.Base<FlowStateBehaviour>();
    type.Fields<&BundleScopeStateBehaviour::m_assetBundles>();
}

} // namespace Flow
