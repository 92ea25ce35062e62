/*
 * Loads assets out of bundles and shares each one between all equal fields. Load and Unload count
 * the users in one table: the first load asks the manager for the asset, later ones wait for it or
 * find it there, and the last unload drops it. LoadedObject only looks into that table. The bundle
 * must have been requested from the manager before Load needs to fetch from it.
 */
#include "packages/assetbundles/BundleResourceField.h"

#include "engine/async/FrameLoop.h"
#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "packages/assetbundles/AssetBundleManager.h"
#include "packages/assetbundles/LogID.h"
#include "packages/core/logging/Log.h"

namespace AssetBundles
{

namespace
{

struct AssetReference
{
    int m_referenceCount = 0;
    bool m_isLoading = false;
    Engine::Ref<> m_resource;
};

struct Hash
{
    std::size_t operator()(const ABundleResourceField& field) const { return std::size_t(field.GetHashCode()); }
};

// Entries stay once they are made.
const Engine::ApplicationState<std::unordered_map<ABundleResourceField, AssetReference, Hash>> s_sharedReferences;

void LogError(std::string_view message, const ABundleResourceField& field)
{
    Core::Log::Error(
        LogID::ASSET_MANAGER, "{0} {1}.{2}.{3}", message, field.m_subAssetName, field.m_assetName, field.m_assetBundle);
}

} // namespace

void ABundleResourceField::Visit(Engine::Archive& archive)
{
    archive.Field("m_assetBundle", m_assetBundle);
    archive.Field("m_assetName", m_assetName);
    archive.Field("m_subAssetName", m_subAssetName);
}

std::int32_t ABundleResourceField::GetHashCode() const
{
    std::uint32_t hash = 0;
    // The multiplication makes the order of the names count, and unsigned arithmetic may wrap.
    for (const std::string& name : {m_assetBundle, m_assetName, m_subAssetName})
        hash = hash * 397 ^ (name.empty() ? 0 : std::uint32_t(std::hash<std::string>()(name)));
    return std::int32_t(hash);
}

std::string ToText(const ABundleResourceField& field)
{
    return field.IsValid() ? Engine::Format(
                                 "Resource Target: {0}:{1} from assetbundle: {2}", field.m_subAssetName,
                                 field.m_assetName, field.m_assetBundle)
                           : "Invalid Resource Target";
}

Engine::Object* ABundleResourceField::LoadedObject() const
{
    const auto found = s_sharedReferences->find(*this);
    return found == s_sharedReferences->end() ? nullptr : found->second.m_resource.Get();
}

Engine::Task<> ABundleResourceField::Load(ABundleResourceField field)
{
    if (!field.IsValid())
        co_return;
    // Stays valid across the waits below: an unordered_map doesn't move its elements when it
    // grows, and entries aren't erased.
    AssetReference& reference = (*s_sharedReferences)[field];
    // Counted before any wait, so that an Unload in the meantime has something to take back.
    ++reference.m_referenceCount;
    if (reference.m_isLoading)
    {
        Engine::FrameWait end = Engine::Until([&reference] { return !reference.m_isLoading; });
        co_await end;
        co_return;
    }
    if (reference.m_resource)
        co_return;

    const AssetBundleManager* manager = AssetBundleManager::Instance();
    const auto load =
        manager ? manager->LoadAssetAsync(field.m_assetBundle, field.m_assetName, field.m_subAssetName) : nullptr;
    if (!load)
        throw std::logic_error("A field was loaded before its asset bundle was requested: " + field.m_assetBundle);
    // Holds off UnloadUnusedAssets until the asset is stored in the table.
    const AssetBundleManager::LoadCounterScope counted;
    reference.m_isLoading = true;
    co_await load->WaitForCompletion();
    reference.m_isLoading = false;
    // Everybody has unloaded the field during the wait, so the asset isn't kept. If somebody
    // loaded it again meanwhile, the count is above 0 and they share this result.
    if (reference.m_referenceCount == 0)
        co_return;
    reference.m_resource = load->GetAsset(*field.m_type);
    // The entry stays empty but counted, so the next Load tries again.
    if (!reference.m_resource)
        LogError("Unable to load asset from asset bundle!", field);
}

void ABundleResourceField::Unload() const
{
    if (!IsValid())
        return;
    AssetReference& reference = (*s_sharedReferences)[*this];
    if (reference.m_referenceCount == 0)
        LogError("Attempted to unload an asset that below 0 references!", *this);
    else if (--reference.m_referenceCount == 0)
        reference.m_resource = nullptr;
}

} // namespace AssetBundles
