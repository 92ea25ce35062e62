#include "engine/bundles/BundleCache.h"

#include "engine/device/Device.h"
#include "engine/files/SafeFile.h"

#include <system_error>

namespace Engine
{

namespace
{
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
        if (file != kept && file.size() == kept.size() && file.ends_with(name))
            std::filesystem::remove(entry.path());
    }
}

AssetBundle::Pointer BundleCache::Open(std::string_view name, const Hash128& hash, const ExpectedBundle& expected) const
{
    if (!IsCached(name, hash))
        return nullptr;
    try
    {
        return AssetBundle::Open(FileOf(name, hash), expected);
    }
    catch (const AssetBundleError&)
    {
        return nullptr;
    }
}

AssetBundle::Pointer
BundleCache::Add(std::string_view name, const Hash128& hash, std::string bytes, const ExpectedBundle& expected) const
{
    if (!CanKeep(name, hash))
        return AssetBundle::FromMemory(std::move(bytes), expected);

    const std::filesystem::path path = FileOf(name, hash);
    try
    {
        WriteFileSafely(path, std::as_bytes(std::span(bytes)));
    }
    catch (const std::system_error&)
    {
        // The disk is full, say: this run can do without.
        return AssetBundle::FromMemory(std::move(bytes), expected);
    }
    try
    {
        return AssetBundle::Open(path, expected);
    }
    catch (const AssetBundleError&)
    {
        std::filesystem::remove(path);
        throw;
    }
}

} // namespace Engine
