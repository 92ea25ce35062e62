/*
 * Keeps bundles as files in one folder, named by hash and name, and hands them out opened. A
 * download goes into a file from NewDownload; Add then checks and opens it and moves it to its
 * place, where IsCached and Open find it later. DownloadFile removes what is left at its path when
 * it goes, so it has to live until Add has opened the file and tried to move it.
 */
#include "engine/bundles/BundleCache.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/files/SafeFile.h"

#include <cerrno>
#include <cstdlib>
#include <system_error>
#include <utility>

#include <unistd.h>

namespace Engine
{

namespace
{
const ApplicationState<bool> s_hasDownloaded;

std::string FileName(std::string_view name, const Hash128& hash)
{
    return ToText(hash) + "." + std::string(name);
}
} // namespace

BundleCache BundleCache::Current()
{
    const std::filesystem::path& folder = Device::Current().m_persistentFolder;
    return BundleCache(folder.empty() ? folder : folder / "BundleCache");
}

std::filesystem::path BundleCache::FileOf(std::string_view name, const Hash128& hash) const
{
    return m_folder / FileName(name, hash);
}

bool BundleCache::CanKeep(std::string_view name, const Hash128& hash) const
{
    // A slash in the name would lead into another folder.
    return !m_folder.empty() && hash.IsValid() && name.find('/') == name.npos;
}

bool BundleCache::IsCached(std::string_view name, const Hash128& hash) const
{
    return CanKeep(name, hash) && std::filesystem::exists(FileOf(name, hash));
}

void BundleCache::RemoveOtherVersions(std::string_view name, const Hash128& hash) const
{
    if (!std::filesystem::exists(m_folder))
        return;
    const std::string kept = FileName(name, hash);
    for (const auto& entry : std::filesystem::directory_iterator(m_folder))
    {
        const std::string file = entry.path().filename();
        // The hash has a fixed length, so other versions have file names of the same size. For
        // "ui" that is 32 + 1 + 2 = 35 characters; a bundle "x.ui" has 37 and stays, though it
        // ends the same way.
        if (file != kept && file.size() == kept.size() && file.ends_with(name))
            std::filesystem::remove(entry.path());
    }
}

AssetBundle::Pointer BundleCache::Open(std::string_view name, const Hash128& hash, const ExpectedBundle& expected) const
{
    if (!IsCached(name, hash))
        return nullptr;
    // A damaged file counts as absent here, while IsCached only asks whether the file exists.
    try
    {
        return AssetBundle::Open(FileOf(name, hash), expected);
    }
    catch (const AssetBundleError&)
    {
        return nullptr;
    }
}

DownloadFile::~DownloadFile()
{
    // Add may have moved the file away already, and a destructor mustn't throw.
    std::error_code ignored;
    std::filesystem::remove(m_path, ignored);
}

std::unique_ptr<const DownloadFile> BundleCache::NewDownload() const
try
{
    std::filesystem::path folder = std::filesystem::temp_directory_path();
    if (!m_folder.empty())
    {
        folder = m_folder / "Downloads";
        // Only for the first call: later the folder may hold downloads that are still going on.
        if (!std::exchange(*s_hasDownloaded, true))
            std::filesystem::remove_all(folder); // What an earlier run didn't bring to an end.
        std::filesystem::create_directories(folder);
    }
    std::string path = folder / "download-XXXXXX";
    // Makes the file and writes its unique name into path. Only the name is needed, so the
    // descriptor is closed again.
    const int descriptor = mkstemp(path.data());
    if (descriptor < 0)
        throw std::filesystem::filesystem_error(
            "Can't make file", path, std::error_code(errno, std::generic_category()));
    close(descriptor);
    return std::make_unique<const DownloadFile>(std::move(path));
}
catch (const std::system_error& error) // The disk is full, say.
{
    throw AssetBundleError(error.what());
}

AssetBundle::Pointer BundleCache::Add(
    std::string_view name, const Hash128& hash, const std::filesystem::path& downloaded,
    const ExpectedBundle& expected) const
{
    // Once it is open, the file may move or go.
    AssetBundle::Pointer bundle = AssetBundle::Open(downloaded, expected);
    try
    {
        if (CanKeep(name, hash))
            MoveFileSafely(downloaded, FileOf(name, hash));
    }
    catch (const std::system_error&) // The disk is full, say: this run can do without.
    {
    }
    return bundle;
}

} // namespace Engine
