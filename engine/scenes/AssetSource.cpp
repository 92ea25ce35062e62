#include "engine/scenes/AssetSource.h"

#include <fstream>

namespace Engine
{

std::optional<std::string> FolderSource::Read(std::string_view path) const
{
    std::ifstream file(m_folder / path, std::ios::binary | std::ios::ate);
    if (!file)
        return std::nullopt;
    std::string bytes(std::size_t(file.tellg()), '\0');
    file.seekg(0);
    if (!file.read(bytes.data(), std::streamsize(bytes.size())))
        return std::nullopt;
    return bytes;
}

std::optional<std::string> MemorySource::Read(std::string_view path) const
{
    const auto found = m_files.find(path);
    return found == m_files.end() ? std::nullopt : std::optional(found->second);
}

std::optional<std::string> JoinedSource::Read(std::string_view path) const
{
    for (const auto& source : m_sources)
        if (std::optional<std::string> bytes = source->Read(path))
            return bytes;
    return std::nullopt;
}

std::filesystem::path BuiltFolder()
{
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
}

std::shared_ptr<const AssetSource> OpenContent()
{
    if (!std::filesystem::is_directory("content"))
        throw std::runtime_error("there is no folder 'content' here: start this in its checkout");
    return std::make_shared<JoinedSource>(std::vector<std::shared_ptr<const AssetSource>>{
        std::make_shared<FolderSource>(BuiltFolder() / "pictures"), std::make_shared<FolderSource>("content")});
}

std::optional<std::string> MountedSource::Read(std::string_view path) const
{
    const auto [source, rest] = Find(path);
    return source->Read(rest);
}

std::pair<const MountedSource::Pointer&, std::string_view> MountedSource::Find(std::string_view path) const
{
    for (const auto& [folder, source] : m_folders)
        if (path.starts_with(folder))
            return {source, path.substr(folder.size())};
    return {m_base, path};
}

} // namespace Engine
