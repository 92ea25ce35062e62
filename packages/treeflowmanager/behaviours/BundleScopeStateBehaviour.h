#pragma once

#include "packages/assetbundles/AssetBundlePreloadScope.h"
#include "packages/treeflowmanager/behaviours/FlowStateBehaviour.h"

#include <optional>
#include <string>
#include <vector>

namespace Flow
{

// Keeps asset bundles while a phase has it loaded.
class BundleScopeStateBehaviour : public FlowStateBehaviour, public IPhaseStateLoadableBehavior
{
public:
    std::vector<std::string> m_assetBundles;

    float LoadingProgress() const override
    {
        return m_assetBundlePreloadScope ? m_assetBundlePreloadScope->Progress() : 0;
    }
    float UnloadingProgress() const override { return m_assetBundlePreloadScope ? 0.0F : 1.0F; }
    Engine::Task<> Load(FlowContext& context) override;
    Engine::Task<> Unload() override;

    static void Describe(Engine::TypeBuilder<BundleScopeStateBehaviour>& type);

private:
    std::optional<AssetBundles::AssetBundlePreloadScope> m_assetBundlePreloadScope;
};

} // namespace Flow
