#pragma once

#include <filesystem>

namespace Backend
{

// Keeps other servers out of a folder, which is made if need be, until it ends. So does the end of the process.
class FolderLock
{
public:
    // An empty path locks nothing.
    explicit FolderLock(const std::filesystem::path& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    int m_folder = -1;
};

} // namespace Backend
