#pragma once

#include "engine/bundles/AssetBundle.h"
#include "engine/bundles/Hash128.h"

#include <filesystem>
#include <string>
#include <string_view>

namespace Engine
{

// A place for a download. What still lies there goes with it.
class DownloadFile
{
public:
    explicit DownloadFile(std::filesystem::path path) : m_path(std::move(path)) {}
    ~DownloadFile();
    DownloadFile(const DownloadFile&) = delete;
    DownloadFile& operator=(const DownloadFile&) = delete;

    const std::filesystem::path& Path() const { return m_path; }

private:
    std::filesystem::path m_path;
};

// Keeps downloaded bundles on the device, by name and version. Without a folder, or for a bundle whose hash isn't
// known, it keeps nothing. Most of this takes time and is for workers.
class BundleCache
{
public:
    explicit BundleCache(std::filesystem::path folder) : m_folder(std::move(folder)) {}
    // Below the folder where the current application may write.
    static BundleCache Current();

    bool IsCached(std::string_view name, const Hash128& hash) const;
    void RemoveOtherVersions(std::string_view name, const Hash128& hash) const;

    // None when it isn't there whole.
    AssetBundle::Pointer Open(std::string_view name, const Hash128& hash, const ExpectedBundle& expected) const;

    // For the main thread, which downloads into the file, and lets a worker add it then.
    std::unique_ptr<const DownloadFile> NewDownload() const;
    // Checks what was downloaded, keeps it and opens it.
    AssetBundle::Pointer
    Add(std::string_view name, const Hash128& hash, const std::filesystem::path& downloaded,
        const ExpectedBundle& expected) const;

private:
    bool CanKeep(std::string_view name, const Hash128& hash) const;
    std::filesystem::path FileOf(std::string_view name, const Hash128& hash) const;

    std::filesystem::path m_folder;
};

} // namespace Engine
