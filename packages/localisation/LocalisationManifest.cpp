#include "packages/localisation/LocalisationManifest.h"

#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "packages/assetbundles/AssetBundleManager.h"

namespace Localisation
{

namespace
{

const Engine::RegisteredType<LocalisationBaseManifest> s_base;
const Engine::RegisteredType<LocalisationAssetManifest> s_asset;
const Engine::RegisteredType<LocalisationDynamicManifest> s_dynamic;

constexpr std::string_view BaseFolder = "BaseLocalisation/";

} // namespace

void LocalisationManifest::Describe(Engine::TypeBuilder<LocalisationManifest>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&LocalisationManifest::m_sortingOrder, &LocalisationManifest::m_supportedLanguages>();
}

LocalisationBaseManifest* LocalisationBaseManifest::LoadResource()
{
    return Engine::LoadResource<LocalisationBaseManifest>(std::string(BaseFolder) + "BaseLocalisationManifest");
}

const StringTableData* LocalisationBaseManifest::Load(std::string_view language) const
{
    return Engine::LoadResource<StringTableData>(std::string(BaseFolder) + TableName(language));
}

Engine::Task<const StringTableData*> LocalisationBaseManifest::LoadAsync(std::string language)
{
    std::string path = "Resources/" + std::string(BaseFolder) + TableName(language);
    co_return dynamic_cast<StringTableData*>(co_await Engine::Assets::Current().LoadAsync(std::move(path)));
}

Engine::Task<const StringTableData*> LocalisationAssetManifest::LoadAsync(std::string language)
{
    AssetBundles::AssetBundleManager* bundles = AssetBundles::AssetBundleManager::Instance();
    if (!bundles)
        co_return nullptr;
    m_assetBundleName = "loc." + language;
    bundles->LoadAssetBundle(m_assetBundleName);
    const auto load = bundles->LoadAssetAsync(m_assetBundleName, TableName(language));
    if (!load)
        co_return nullptr;
    co_await load->WaitForCompletion();
    co_return load->GetAsset<StringTableData>();
}

void LocalisationAssetManifest::Unload()
{
    AssetBundles::AssetBundleManager* bundles = AssetBundles::AssetBundleManager::Instance();
    if (bundles && !m_assetBundleName.empty())
        bundles->UnloadAssetBundle(m_assetBundleName);
    m_assetBundleName.clear();
}

Engine::Task<const StringTableData*> LocalisationDynamicManifest::LoadAsync(std::string language)
{
    co_return m_assetBundle ? m_assetBundle->LoadAsset<StringTableData>(TableName(language)) : nullptr;
}

} // namespace Localisation
