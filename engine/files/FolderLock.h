#pragma once

#include <filesystem>
#include <optional>
#include <utility>

namespace Engine
{

// Keeps others who lock the same folder out of it until this ends. So does the end of the process.
//
// The folder has to be there. A failure is a std::system_error.
class FolderLock
{
public:
    // Waits until nobody else has it.
    explicit FolderLock(const std::filesystem::path& folder);
    // None when somebody else has it.
    static std::optional<FolderLock> Try(const std::filesystem::path& folder);

    FolderLock(FolderLock&& other) noexcept : m_folder(std::exchange(other.m_folder, -1)) {}
    FolderLock& operator=(FolderLock&&) = delete;
    ~FolderLock();

private:
    explicit FolderLock(int folder) : m_folder(folder) {}

    int m_folder;
};

} // namespace Engine
