#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

// Where the bytes of scenes, templates and assets come from. Paths are relative, with '/' between their parts. Workers
// read while the main thread does.
class AssetSource
{
public:
    virtual ~AssetSource() = default;

    // None when there is no such file.
    virtual std::optional<std::string> Read(std::string_view path) const = 0;
};

class FolderSource : public AssetSource
{
public:
    explicit FolderSource(std::filesystem::path folder) : m_folder(std::move(folder)) {}
    std::optional<std::string> Read(std::string_view path) const override;

private:
    std::filesystem::path m_folder;
};

class MemorySource : public AssetSource
{
public:
    MemorySource() = default;
    explicit MemorySource(std::map<std::string, std::string, std::less<>> files) : m_files(std::move(files)) {}
    std::optional<std::string> Read(std::string_view path) const override;

private:
    std::map<std::string, std::string, std::less<>> m_files;
};

// Several sources as one: the first that has a file answers for it.
class JoinedSource : public AssetSource
{
public:
    explicit JoinedSource(std::vector<std::shared_ptr<const AssetSource>> sources) : m_sources(std::move(sources)) {}
    std::optional<std::string> Read(std::string_view path) const override;

private:
    std::vector<std::shared_ptr<const AssetSource>> m_sources;
};

// A source with others in place of some of its folders.
class MountedSource : public AssetSource
{
public:
    using Pointer = std::shared_ptr<const AssetSource>;

    std::optional<std::string> Read(std::string_view path) const override;
    // Which of the sources answers for a path.
    const Pointer& SourceOf(std::string_view path) const { return Find(path).first; }

    Pointer m_base = std::make_shared<MemorySource>();
    std::map<std::string, Pointer, std::less<>> m_folders; // By paths that end with '/'.

private:
    // With the path within that source.
    std::pair<const Pointer&, std::string_view> Find(std::string_view path) const;
};

// What the build made stands beside the running program's folder: "pictures", "streaming_assets".
std::filesystem::path BuiltFolder();

// The game's data as a program sees it: the folder "content", with sprites in place of its drawings.
std::shared_ptr<const AssetSource> OpenContent();

} // namespace Engine
