#include "engine/files/FolderLock.h"

#include <system_error>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Engine
{

namespace
{

[[noreturn]] void Fail(int error, const std::filesystem::path& folder)
{
    throw std::system_error(error, std::generic_category(), folder);
}

int Open(const std::filesystem::path& folder)
{
    const int opened = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (opened < 0)
        Fail(errno, folder);
    return opened;
}

} // namespace

FolderLock::FolderLock(const std::filesystem::path& folder) : FolderLock(Open(folder))
{
    if (flock(m_folder, LOCK_EX) != 0)
        Fail(errno, folder);
}

std::optional<FolderLock> FolderLock::Try(const std::filesystem::path& folder)
{
    FolderLock lock(Open(folder));
    if (flock(lock.m_folder, LOCK_EX | LOCK_NB) == 0)
        return lock;
    if (errno != EWOULDBLOCK)
        Fail(errno, folder);
    return std::nullopt;
}

FolderLock::~FolderLock()
{
    if (m_folder >= 0)
        close(m_folder);
}

} // namespace Engine
