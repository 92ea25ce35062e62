/*
 * Turns a tree of folders into bundle files and the lists that describe them. PackBundles first
 * reads everything into memory, one Folder for a bundle; FindDependencies then checks the
 * references between them and notes which bundle needs which. The earlier output is deleted after
 * that, so an error in the source leaves it as it was. Write works from the inside out, as what
 * comes later holds the checksums of what came before: the bundles, the manifest, the manager, and
 * last the definition in plain JSON.
 */
#include "tools/pack_bundles/packer/BundlePacker.h"

#include "engine/application/Application.h"
#include "engine/bundles/AssetBundle.h"
#include "engine/bundles/AssetBundleManifest.h"
#include "engine/json/JSON.h"
#include "engine/objects/Values.h"
#include "engine/scenes/ObjectFile.h"
#include "packages/assetbundles/AssetBundleManager.h"
#include "packages/assetbundles/AssetBundleUtils.h"
#include "packages/assetbundles/BundleReferences.h"

#include <fstream>
#include <set>

namespace Tools
{

using AssetBundles::AssetBundleInfo;
using AssetBundles::AssetBundleManager;
using AssetBundles::BundleDistributionMode;
namespace AssetBundleUtils = AssetBundles::AssetBundleUtils;
using Engine::JSON;

// What a folder's settings file is loaded into. ReadFolder copies the fields into Folder, so a new
// setting needs a place in Describe, in Folder and in that copying.
class BundleSettings : public Engine::Asset
{
public:
    bool m_loadInMemory = false;
    BundleDistributionMode m_distributionMode = BundleDistributionMode::EmbeddedStreamingAssets;

    static void Describe(Engine::TypeBuilder<BundleSettings>& type)
    {
        type.Base<Engine::Asset>();
        type.Fields<&BundleSettings::m_loadInMemory, &BundleSettings::m_distributionMode>();
    }
};

namespace
{

// Constructed along with the other statics, so that the type is registered by the time ReadFolder
// loads settings.
const Engine::RegisteredType<BundleSettings> s_settings;

constexpr std::string_view SettingsFile = "bundle.json";

struct Folder
{
    // Contents by path relative to the folder, with forward slashes on every platform, as BundleOf
    // looks them up by the paths in references.
    std::map<std::string, std::string> m_files;
    // This and the next default hold for folders without settings; keep them the same as those of
    // BundleSettings.
    BundleDistributionMode m_distributionMode = BundleDistributionMode::EmbeddedStreamingAssets;
    bool m_loadInMemory = false;
    // Direct ones, empty until FindDependencies has run. The bundle itself may be among them, if
    // its files refer to each other.
    std::set<std::string> m_dependencies;
};
using Folders = std::map<std::string, Folder>;

// ---- Reading -------------------------------------------------------------------------------------------------------

std::string ReadFile(const std::filesystem::path& path)
{
    std::optional<std::string> bytes = Engine::FolderSource("").Read(path.string());
    if (!bytes)
        throw std::runtime_error("Can't read " + path.string());
    return *std::move(bytes);
}

// Adds to what the folder has, and replaces files of the same path; PackBundles relies on this to
// lay the pictures over the source. Drawings in SVG aren't packed.
void ReadFiles(const std::filesystem::path& path, Folder& folder)
{
    for (const auto& entry : std::filesystem::recursive_directory_iterator(path))
        if (entry.is_regular_file() && entry.path().extension() != ".svg")
            folder.m_files[entry.path().lexically_relative(path).generic_string()] = ReadFile(entry.path());
}

Folder ReadFolder(const std::filesystem::path& path)
{
    Folder folder;
    ReadFiles(path, folder);

    // Taken out of the files, so that the settings are neither packed nor searched for references.
    // Without such a file the defaults of Folder stay.
    if (const auto settings = folder.m_files.extract(std::string(SettingsFile)))
    {
        Engine::ObjectFile::Contents contents;
        Engine::ObjectFile((path / SettingsFile).string(), settings.mapped()).Load(contents);
        // The cast gives null for an asset of another type as well as for none at all, so both end
        // in the error below.
        const auto* asset = dynamic_cast<const BundleSettings*>(contents.m_asset);
        if (!asset)
            throw std::runtime_error((path / SettingsFile).string() + ": there are no bundle settings");
        folder.m_loadInMemory = asset->m_loadInMemory;
        folder.m_distributionMode = asset->m_distributionMode;
    }
    return folder;
}

// ---- References ----------------------------------------------------------------------------------------------------

// The bundle with the file or asset of that path; an error without one.
const std::string& BundleOf(const std::string& path, const Folders& folders)
{
    // "levels/strip/01" is looked up in the bundle "levels", as "strip/01" and then as
    // "strip/01.json". The order of the conditions matters: the bundle must be known to exist
    // before its files are asked for.
    const std::size_t slash = path.find('/');
    const auto bundle = folders.find(path.substr(0, slash));
    if (slash == std::string::npos || bundle == folders.end() ||
        !(bundle->second.m_files.contains(path.substr(slash + 1)) ||
          bundle->second.m_files.contains(path.substr(slash + 1) + ".json")))
        throw std::runtime_error("there is no '" + path + "'");
    // This refers to the key in the map, not to the argument, so it lives as long as the folders
    // do.
    return bundle->first;
}

// Every reference must lead somewhere, but just those that are loaded make a dependency.
void CheckFile(const std::string& bytes, const Folders& folders, Folder& referring)
{
    for (const auto& reference : AssetBundles::FindBundleReferences(JSON::Parse(bytes)))
    {
        try
        {
            const std::string& bundle = BundleOf(reference.m_path, folders);
            if (reference.m_isLoaded)
                referring.m_dependencies.insert(bundle);
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error(reference.m_place + ": " + error.what());
        }
    }
}

// Needs all folders to be read, since a reference may lead to any of them. Nothing but
// m_dependencies changes on the way, so the loops over the folders and files stay valid.
void FindDependencies(Folders& folders)
{
    for (auto& [name, folder] : folders)
        for (const auto& [path, bytes] : folder.m_files)
        {
            if (!path.ends_with(".json"))
                continue;
            try
            {
                CheckFile(bytes, folders, folder);
            }
            catch (const std::exception& error)
            {
                // With the place that CheckFile put in front, a message reads: bundle/file: place:
                // what is wrong. Errors in parsing the JSON pass through here too.
                throw std::runtime_error(name + "/" + path + ": " + error.what());
            }
        }
}

// With those of the dependencies, but without the bundle itself.
std::vector<std::string> AllDependencies(const std::string& name, const Folders& folders)
{
    // Guards against bundles that need each other. If a needs b, and b needs a and c, then found
    // grows to a, b, c, and the answer is b, c.
    std::set<std::string> all = {name};
    std::vector<std::string> found = {name};
    // By index, because found grows within the loop, which may move its elements.
    for (std::size_t i = 0; i < found.size(); ++i)
        for (const std::string& dependency : folders.at(found[i]).m_dependencies)
            if (all.insert(dependency).second)
                found.push_back(dependency);
    found.erase(found.begin());
    return found;
}

// ---- Writing -------------------------------------------------------------------------------------------------------

struct Written
{
    std::int64_t m_size = 0;
    std::uint32_t m_crc = 0;
    Engine::Hash128 m_hash;
};

void WriteFile(const std::filesystem::path& path, const std::string& bytes)
{
    // PackBundles has just emptied the output, so a file in the way was written in this run: a
    // folder bears the name of a platform, the manager or the definition.
    if (std::filesystem::exists(path))
        throw std::runtime_error("The bundle needs another name: " + path.filename().string());
    std::ofstream file(path, std::ios::binary);
    file << bytes;
    // Closing writes out what is still buffered, so the check has to come after it to notice a
    // full disk.
    file.close();
    if (!file)
        throw std::runtime_error("Can't write " + path.string());
}

Written WriteBundle(const std::filesystem::path& path, const std::map<std::string, std::string>& files)
{
    const std::string bytes = Engine::AssetBundle::Write(files);
    WriteFile(path, bytes);
    // The checksum is taken from the bytes in memory, but the hash by the path, so the file has to
    // be written by now.
    return {std::int64_t(bytes.size()), Engine::AssetBundle::FromMemory(bytes)->Crc(), AssetBundleUtils::GetHash(path)};
}

// Packs a single asset, as the one file of its bundle.
Written WriteBundle(const std::filesystem::path& path, std::string_view assetName, Engine::Asset& asset)
{
    return WriteBundle(path, {{std::string(assetName) + ".json", Engine::WriteObjectFile(asset)}});
}

void Write(const Folders& folders, const std::filesystem::path& output)
{
    auto& manager = Engine::Asset::Create<AssetBundleManager>();
    auto& manifest = Engine::Asset::Create<Engine::AssetBundleManifest>();
    for (const auto& [name, folder] : folders)
    {
        AssetBundleInfo info = {name, folder.m_loadInMemory, 0, folder.m_distributionMode};
        // A bundle that isn't distributed gets no file and no place in the manifest, but the
        // manager still lists it.
        if (info.m_distributionMode != BundleDistributionMode::None)
        {
            const Written written = WriteBundle(output / name, folder.m_files);
            manifest.m_bundles.push_back({name, written.m_hash, AllDependencies(name, folders)});
            info.m_crc = written.m_crc;
            // Bundles that aren't loaded into memory don't count: with 300 bytes in memory and 900
            // elsewhere, the largest is 300.
            if (info.m_loadInMemory)
                manager.m_largestInMemoryAssetBundle = std::max(manager.m_largestInMemoryAssetBundle, written.m_size);
        }
        manager.m_finalisedAssetBundles.push_back(std::move(info));
    }

    // The same files serve every platform.
    for (const auto platform : {Engine::Platform::Desktop, Engine::Platform::Android})
    {
        const Written written = WriteBundle(
            output / AssetBundleUtils::GetPlatformForAssetBundles(platform), AssetBundleManager::MANIFEST_ASSET_NAME,
            manifest);
        // Both rounds pack the same manifest, and the manager keeps the values of the last.
        manager.m_manifestHash = written.m_hash;
        manager.m_manifestCRC = written.m_crc;
    }
    // The manager must be complete here, with the manifest's hash and checksum, as later changes
    // wouldn't reach its file.
    const std::string_view managerName = AssetBundleManager::ASSET_BUNDLE_MANAGER_BUNDLE_NAME;
    const Written written =
        WriteBundle(output / managerName, AssetBundleManager::ASSET_BUNDLE_MANAGER_ASSET_NAME, manager);
    // Lies outside the bundles as plain JSON, and holds the name, checksum and hash of the
    // manager's bundle.
    const Engine::JsonDictionary definition = {
        {"URL", managerName}, {"CRC", written.m_crc}, {"m_hash", ToText(written.m_hash)}};
    WriteFile(output / AssetBundleManager::ASSET_BUNDLE_MANAGER_DEFINITION_NAME, JSON::Serialise(definition));
}

} // namespace

void PackBundles(
    const std::filesystem::path& source, const std::filesystem::path& streamingAssets,
    const std::filesystem::path& pictures)
{
    // Comes first, since loading the settings and creating the manifest and manager take place
    // within its context.
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());

    Folders folders;
    // Files that lie directly in the source are passed over. The map sorts the bundles by name,
    // whatever order the file system lists them in.
    for (const auto& entry : std::filesystem::directory_iterator(source))
        if (entry.is_directory())
        {
            const std::filesystem::path name = entry.path().filename();
            Folder& folder = folders[name.string()] = ReadFolder(entry.path());
            // After ReadFolder, so that pictures win over files of the same path. Pictures without
            // a folder of that name in the source aren't packed.
            if (std::filesystem::exists(pictures / name))
                ReadFiles(pictures / name, folder);
        }
    FindDependencies(folders);

    const std::filesystem::path output = streamingAssets / "AssetBundles";
    std::filesystem::remove_all(output);
    std::filesystem::create_directories(output);
    Write(folders, output);
}

} // namespace Tools
