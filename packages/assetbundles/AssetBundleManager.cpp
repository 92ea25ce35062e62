#include "packages/assetbundles/AssetBundleManager.h"

#include "engine/async/FrameLoop.h"
#include "engine/async/Workers.h"
#include "engine/bundles/AssetBundleManifest.h"
#include "engine/bundles/BundleCache.h"
#include "engine/context/Context.h"
#include "engine/json/JSON.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "packages/assetbundles/AssetBundleDownloadOperation.h"
#include "packages/assetbundles/AssetBundleUtils.h"
#include "packages/assetbundles/LogID.h"
#include "packages/core/logging/Log.h"

namespace AssetBundles
{

namespace
{

using Core::Log;

const Engine::RegisteredType<AssetBundleManager> s_type;
const Engine::ApplicationState<Engine::Ref<AssetBundleManager>> s_instance;
const Engine::ApplicationState<int> s_loadCount;

std::string GetLocalAssetBundleURL(std::string_view bundleName)
{
    return Engine::Device::Current().m_streamingAssetsFolder / "AssetBundles" / bundleName;
}

// What the file beside the manager's bundle says of it; nothing when it can't be read.
Engine::Task<ManagerDefinition> DeserialiseManagerDefinition()
{
    const std::string path = GetLocalAssetBundleURL(AssetBundleManager::ASSET_BUNDLE_MANAGER_DEFINITION_NAME);
    try
    {
        const auto read = Engine::RunOnWorker([path] { return Engine::FolderSource("").Read(path); });
        const std::optional<std::string> text = co_await read;
        if (!text)
            throw Engine::AssetBundleError("The file can't be read");
        const Engine::JsonValue json = Engine::JSON::Parse(*text);
        const auto* fields = json.As<Engine::JsonDictionary>();
        if (!fields)
            throw Engine::AssetBundleError("The file holds no definition");
        ManagerDefinition definition;
        definition.m_url = fields->Get<std::string>("URL");
        definition.m_crc = fields->Get<std::uint32_t>("CRC");
        definition.m_hash = Engine::Hash128::Parse(fields->Get<std::string>("m_hash"));
        Log::Info(
            LogID::ASSET_MANAGER, "AssetBundleManager definition: Hash({0}) CRC({1})", definition.m_hash,
            definition.m_crc);
        co_return definition;
    }
    catch (const std::exception& error)
    {
        Log::Error(
            LogID::ASSET_MANAGER, "Failed to load AssetBundleManager definition from :{0}\n{1}", path, error.what());
    }
    co_return ManagerDefinition();
}

} // namespace

void AssetBundleManager::Describe(Engine::TypeBuilder<AssetBundleManager>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<
        &AssetBundleManager::m_finalisedAssetBundles, &AssetBundleManager::m_largestInMemoryAssetBundle,
        &AssetBundleManager::m_manifestHash, &AssetBundleManager::m_manifestCRC>();
}

// ---- Start ---------------------------------------------------------------------------------------------------------

AssetBundleManager* AssetBundleManager::Instance()
{
    return s_instance->Get();
}

Engine::Task<bool>
AssetBundleManager::Initialise(std::optional<ManagerDefinition> managerDownloadInfo, std::string remoteURL)
{
    if (Instance())
        co_return true;

    ManagerDefinition definition = co_await DeserialiseManagerDefinition();
    const bool isLocal = !managerDownloadInfo || (managerDownloadInfo->m_hash == definition.m_hash &&
                                                  managerDownloadInfo->m_crc == definition.m_crc);
    if (isLocal)
        definition.m_url = GetLocalAssetBundleURL(ASSET_BUNDLE_MANAGER_BUNDLE_NAME);
    else
        definition = *managerDownloadInfo;

    const BundleSource source = {definition.m_url, definition.m_crc, isLocal};
    const auto fetch =
        AssetBundleDownloadOperation::Create(std::string(ASSET_BUNDLE_MANAGER_ASSET_NAME), definition.m_hash, source);
    co_await fetch->BeginAsync();
    if (!fetch->Error().empty())
    {
        Log::Error(
            LogID::ASSET_MANAGER, "Failed to load AssetBundleManager from :{0}\n{1}", fetch->URL(), fetch->Error());
        co_return false;
    }
    auto* manager = fetch->AssetBundle()->LoadAsset<AssetBundleManager>(ASSET_BUNDLE_MANAGER_ASSET_NAME);
    if (!manager)
    {
        Log::Error(
            LogID::ASSET_MANAGER, "Failed to load AssetBundleManager from :{0}\nAssetBundleManager does not exist!",
            fetch->URL());
        co_return false;
    }

    manager->m_remoteURLFormat = std::move(remoteURL);
    manager->m_localAssetBundleManifest = co_await manager->LoadAssetBundleManifest(true);
    manager->m_assetBundleManifest = manager->m_localAssetBundleManifest;
    if (!isLocal && manager->m_localAssetBundleManifest)
    {
        manager->m_assetBundleManifest = co_await manager->LoadAssetBundleManifest(false);
    }
    if (!manager->m_assetBundleManifest)
        co_return false;

    *s_instance = manager;
    Log::Info(LogID::ASSET_MANAGER, "AssetBundleManager initialised.");
    co_return true;
}

Engine::Task<Engine::AssetBundleManifest*> AssetBundleManager::LoadAssetBundleManifest(bool isLocal) const
{
    const std::string name(AssetBundleUtils::GetPlatformName());
    BundleSource source = {GetLocalAssetBundleURL(name)};
    if (!isLocal)
        source = {
            GetRemoteAssetBundleURL(name, m_manifestHash, m_manifestCRC), m_manifestCRC, m_remoteURLFormat.empty()};
    const auto fetch = AssetBundleDownloadOperation::Create(name, m_manifestHash, source);
    co_await fetch->BeginAsync();
    if (!fetch->Error().empty())
    {
        Log::Error(
            LogID::ASSET_MANAGER, "Failed to load AssetBundleManifest from: {0}\n{1}", fetch->URL(), fetch->Error());
        co_return nullptr;
    }
    auto* manifest = fetch->AssetBundle()->LoadAsset<Engine::AssetBundleManifest>(MANIFEST_ASSET_NAME);
    if (!manifest)
        Log::Error(
            LogID::ASSET_MANAGER, "Failed to load AssetBundleManifest from: {0}\nAssetBundleManifest does not exist!",
            fetch->URL());
    co_return manifest;
}

// ---- Where bundles come from ---------------------------------------------------------------------------------------

const AssetBundleInfo* AssetBundleManager::FindInfo(std::string_view assetBundleName) const
{
    const auto found = std::ranges::find(m_finalisedAssetBundles, assetBundleName, &AssetBundleInfo::m_assetBundleName);
    return found == m_finalisedAssetBundles.end() ? nullptr : &*found;
}

std::string AssetBundleManager::GetRemoteAssetBundleURL(
    std::string_view bundleName, const Engine::Hash128& hash, std::uint32_t crc) const
{
    return m_remoteURLFormat.empty()
               ? GetLocalAssetBundleURL(bundleName)
               : Engine::Format(m_remoteURLFormat, AssetBundleUtils::GetPlatformName(), hash, bundleName, crc);
}

std::optional<BundleSource>
AssetBundleManager::GetAssetBundleURL(std::string_view assetBundleName, const Engine::Hash128& hash) const
{
    const AssetBundleInfo* info = FindInfo(assetBundleName);
    if (!info)
        return BundleSource{GetLocalAssetBundleURL(assetBundleName)};
    const BundleDistributionMode mode = info->m_distributionMode;
    if (mode == BundleDistributionMode::None)
        return std::nullopt;

    // What is delivered with the application serves as long as the server has the same version.
    if (mode.m_remoteMode && (mode.m_embeddedMode == BundleEmbeddedMode::None ||
                              m_localAssetBundleManifest->Find(assetBundleName).m_hash != hash))
        return BundleSource{
            GetRemoteAssetBundleURL(assetBundleName, hash, info->m_crc), info->m_crc, m_remoteURLFormat.empty(),
            info->m_loadInMemory};

    if (mode.m_embeddedMode > BundleEmbeddedMode::StreamingAsset)
    {
        if (const std::shared_ptr<IAssetPacks> packs = BundleServices::Current().m_assetPacks)
        {
            if (mode.m_embeddedMode == BundleEmbeddedMode::InstallTime)
                return BundleSource{
                    Engine::Device::Current().m_streamingAssetsFolder / assetBundleName, 0, true, info->m_loadInMemory};
            const std::filesystem::path pack =
                packs->PathOf(AssetBundleUtils::GetAssetPackNameForBundle(assetBundleName));
            if (pack.empty())
                return BundleSource{std::string(BundleSource::ASSET_PACK), 0, false, info->m_loadInMemory};
            return BundleSource{pack / assetBundleName, 0, true, info->m_loadInMemory};
        }
        Log::Info(
            LogID::ASSET_MANAGER,
            "AssetPack set as distribution method, but there's no AssetPackManager. Trying local.");
    }
    return BundleSource{GetLocalAssetBundleURL(assetBundleName), 0, true, info->m_loadInMemory};
}

bool AssetBundleManager::IsAssetBundleCached(std::string_view assetBundleName) const
{
    const Engine::Hash128& hash = m_assetBundleManifest->Find(assetBundleName).m_hash;
    if (!hash.IsValid())
        return false;
    const std::optional<BundleSource> source = GetAssetBundleURL(assetBundleName, hash);
    return source && (source->m_isLocal || Engine::BundleCache::Current().IsCached(assetBundleName, hash));
}

// ---- Requests and releases -----------------------------------------------------------------------------------------

void AssetBundleManager::LoadAssetBundle(std::string_view assetBundleName, bool prefetch)
{
    LoadAssetBundleInternal(std::string(assetBundleName), prefetch);
    for (const std::string& dependency : DependenciesOf(assetBundleName))
        LoadAssetBundleInternal(dependency, prefetch);
}

void AssetBundleManager::LoadAssetBundleInternal(const std::string& assetBundleName, bool prefetch)
{
    LoadedAssetBundle& bundle = m_assetBundles[assetBundleName];
    if (!prefetch)
        ++bundle.m_referencedCount;
    if (!bundle.m_assetBundle && !bundle.m_download)
        Download(assetBundleName, bundle);
}

void AssetBundleManager::Download(const std::string& assetBundleName, LoadedAssetBundle& bundle)
{
    m_downloadingErrors.erase(assetBundleName);
    const Engine::Hash128& hash = m_assetBundleManifest->Find(assetBundleName).m_hash;
    const std::optional<BundleSource> source = GetAssetBundleURL(assetBundleName, hash);
    if (!source)
    {
        const std::string error =
            Engine::Format("Cannot load excluded asset bundle in this build!: {0}", assetBundleName);
        Log::Error(LogID::ASSET_MANAGER, error);
        m_downloadingErrors[assetBundleName] = error;
        return;
    }

    Log::Info(
        LogID::ASSET_MANAGER, "Loading Asset Bundle: {0} - inMemory: {1}", assetBundleName, source->m_loadInMemory);
    bundle.m_download = AssetBundleDownloadOperation::Create(assetBundleName, hash, *source);
    bundle.m_download->m_callback = [this, assetBundleName](AssetBundleDownloadOperation& operation)
    { OnAssetBundleDownloadCompleted(assetBundleName, operation); };
    bundle.m_download->BeginAsync().Forget();
}

void AssetBundleManager::OnAssetBundleDownloadCompleted(
    const std::string& assetBundleName, AssetBundleDownloadOperation& operation)
{
    LoadedAssetBundle& bundle = m_assetBundles.at(assetBundleName);
    bundle.m_download = nullptr;
    if (!operation.Error().empty())
        m_downloadingErrors[assetBundleName] = Engine::Format(
            "Failed downloading bundle {0} from {1}: {2}", assetBundleName, operation.URL(), operation.Error());

    if (bundle.m_referencedCount == 0)
        m_assetBundles.erase(assetBundleName);
    else if (operation.AssetBundle())
    {
        bundle.m_assetBundle = operation.AssetBundle();
        Engine::Assets::Current().Mount(AssetBundleUtils::GetFolder(assetBundleName), bundle.m_assetBundle);
        Log::Info(LogID::ASSET_MANAGER, "Asset bundle ({0}) has been loaded successfully.", assetBundleName);
    }
}

void AssetBundleManager::UnloadAssetBundle(std::string_view assetBundleName)
{
    if (UnloadAssetBundleInternal(std::string(assetBundleName)))
        for (const std::string& dependency : DependenciesOf(assetBundleName))
            UnloadAssetBundleInternal(dependency);
}

// False when there was no request to release.
bool AssetBundleManager::UnloadAssetBundleInternal(const std::string& assetBundleName)
{
    const auto found = m_assetBundles.find(assetBundleName);
    if (found == m_assetBundles.end() || found->second.m_referencedCount == 0)
        return false;
    LoadedAssetBundle& bundle = found->second;
    if (--bundle.m_referencedCount > 0 || bundle.m_download)
        return true;

    if (bundle.m_assetBundle)
    {
        Engine::Assets::Current().Unmount(AssetBundleUtils::GetFolder(assetBundleName));
        Log::Info(LogID::ASSET_MANAGER, "Asset bundle ({0}) has been unloaded successfully.", assetBundleName);
    }
    m_assetBundles.erase(found);
    return true;
}

// ---- What is there -------------------------------------------------------------------------------------------------

const AssetBundleManager::LoadedAssetBundle* AssetBundleManager::Find(std::string_view assetBundleName) const
{
    const auto found = m_assetBundles.find(std::string(assetBundleName));
    return found == m_assetBundles.end() ? nullptr : &found->second;
}

const std::vector<std::string>& AssetBundleManager::DependenciesOf(std::string_view assetBundleName) const
{
    return m_assetBundleManifest->Find(assetBundleName).m_dependencies;
}

bool AssetBundleManager::IsAssetBundleLoadingOrLoaded(std::string_view assetBundleName) const
{
    const LoadedAssetBundle* bundle = Find(assetBundleName);
    return bundle && (bundle->m_download || bundle->m_assetBundle);
}

bool AssetBundleManager::IsAssetBundleDownloadedAndLoaded(std::string_view assetBundleName) const
{
    const LoadedAssetBundle* bundle = Find(assetBundleName);
    return bundle && bundle->m_assetBundle;
}

Engine::AssetBundle::Pointer
AssetBundleManager::GetLoadedAssetBundle(std::string_view assetBundleName, std::string& error) const
{
    const auto isLoaded = [&](std::string_view name)
    {
        if (const auto failed = m_downloadingErrors.find(std::string(name)); failed != m_downloadingErrors.end())
            error = failed->second;
        return error.empty() && IsAssetBundleDownloadedAndLoaded(name);
    };
    if (isLoaded(assetBundleName) && std::ranges::all_of(DependenciesOf(assetBundleName), isLoaded))
        return Find(assetBundleName)->m_assetBundle;
    return nullptr;
}

std::vector<std::shared_ptr<AssetBundleDownloadOperation>>
AssetBundleManager::GetDownloadingBundleDependencies(std::string_view assetBundleName) const
{
    std::vector<std::shared_ptr<AssetBundleDownloadOperation>> operations;
    const auto add = [&](std::string_view name)
    {
        const LoadedAssetBundle* bundle = Find(name);
        if (bundle && bundle->m_download)
            operations.push_back(bundle->m_download);
    };
    add(assetBundleName);
    std::ranges::for_each(DependenciesOf(assetBundleName), add);
    return operations;
}

// ---- Loading out of bundles ----------------------------------------------------------------------------------------

bool AssetBundleManager::CanLoadFrom(std::string_view assetBundleName, std::string_view name) const
{
    const bool canLoad = Find(assetBundleName); // Also one that failed, whose loads end with its error.
    if (canLoad)
        Log::Info(LogID::ASSET_MANAGER, "Loading '{0}' from '{1}' bundle.", name, assetBundleName);
    else
        Log::Error(
            LogID::ASSET_MANAGER, "Cannot load {0} from {1} bundle! Bundle has not been loaded yet!", name,
            assetBundleName);
    return canLoad;
}

std::shared_ptr<AssetBundleLoadAssetOperation> AssetBundleManager::LoadAssetAsync(
    std::string_view assetBundleName, std::string_view assetName, std::string_view subAssetName) const
{
    if (!CanLoadFrom(assetBundleName, assetName))
        return nullptr;
    std::string path = AssetBundleUtils::GetFolder(assetBundleName).append(assetName);
    if (!subAssetName.empty())
        path.append("/").append(subAssetName);
    const auto operation =
        std::make_shared<AssetBundleLoadAssetOperation>(std::string(assetBundleName), std::move(path));
    operation->BeginAsync().Forget();
    return operation;
}

std::shared_ptr<AssetBundleLoadOperation> AssetBundleManager::LoadLevelAsync(
    std::string_view assetBundleName, std::string_view levelName, Engine::LoadMode mode) const
{
    if (!CanLoadFrom(assetBundleName, levelName))
        return nullptr;
    const bool isPath = levelName.find('/') != std::string_view::npos;
    std::string path = (isPath ? "" : AssetBundleUtils::GetFolder(assetBundleName)).append(levelName);
    const auto operation =
        std::make_shared<AssetBundleLoadLevelOperation>(std::string(assetBundleName), std::move(path), mode);
    operation->BeginAsync().Forget();
    return operation;
}

AssetBundleManager::LoadCounterScope::LoadCounterScope()
{
    ++*s_loadCount;
}

AssetBundleManager::LoadCounterScope::~LoadCounterScope()
{
    --*s_loadCount;
}

Engine::Task<> AssetBundleManager::UnloadUnusedAssets()
{
    while (*s_loadCount > 0)
        co_await Engine::NextFrame();
    Engine::Assets::UnloadUnused();
}

} // namespace AssetBundles
