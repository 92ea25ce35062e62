/*
 * Holds an exclusive flock on a folder's descriptor for as long as the object lives; closing the
 * descriptor lets go of it.
 */
#include "services/backend/storage/FolderLock.h"

#include <stdexcept>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Backend
{

FolderLock::FolderLock(const std::filesystem::path& folder)
{
    if (folder.empty())
        return;
    std::filesystem::create_directories(folder);
    m_folder = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (m_folder < 0 || flock(m_folder, LOCK_EX | LOCK_NB) != 0)
    {
        // Worked out before close, which may set errno itself: EWOULDBLOCK means that somebody
        // else holds the lock.
        const bool isTaken = m_folder >= 0 && errno == EWOULDBLOCK;
        close(m_folder);
        throw std::runtime_error(folder.string() + (isTaken ? " is used by another server" : " can't be locked"));
    }
}

FolderLock::~FolderLock()
{
    if (m_folder >= 0)
        close(m_folder);
}

} // namespace Backend
