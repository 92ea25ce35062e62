#include "tests/support/Disk.h"

#include <cerrno>
#include <cstdio>
#include <utility>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/uio.h>
#include <unistd.h>

namespace Tests
{

namespace
{

thread_local WatchedDisk::HasRoom s_hasRoom;

// What the watcher does itself goes on unwatched.
bool Ask(const std::filesystem::path& file)
{
    WatchedDisk::HasRoom hasRoom = std::exchange(s_hasRoom, nullptr);
    const bool answer = hasRoom(file);
    s_hasRoom = std::move(hasRoom);
    return answer;
}

bool IsWatched(int descriptor)
{
    struct stat its = {};
    return s_hasRoom && fstat(descriptor, &its) == 0 && S_ISREG(its.st_mode);
}

std::filesystem::path NameOf(int descriptor)
{
    std::error_code isUnknown;
    return std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(descriptor), isUnknown);
}

ssize_t WriteWatched(int descriptor, std::span<const char> content)
{
    const auto write = [descriptor](std::span<const char> part)
    { return syscall(SYS_write, descriptor, part.data(), part.size()); };
    const ssize_t half = write(content.first(content.size() / 2));
    if (half < 0)
        return half;
    if (!Ask(NameOf(descriptor)))
    {
        errno = ENOSPC;
        return -1;
    }
    const ssize_t rest = write(content.subspan(std::size_t(half)));
    return rest < 0 ? rest : half + rest;
}

} // namespace

WatchedDisk::WatchedDisk(HasRoom hasRoom)
{
    s_hasRoom = std::move(hasRoom);
}

WatchedDisk::~WatchedDisk()
{
    s_hasRoom = nullptr;
}

} // namespace Tests

// ---- In place of the C library's own --------------------------------------------------------------------------------

extern "C"
{

    ssize_t write(int descriptor, const void* content, std::size_t size)
    {
        if (!Tests::IsWatched(descriptor))
            return syscall(SYS_write, descriptor, content, size);
        return Tests::WriteWatched(descriptor, {static_cast<const char*>(content), size});
    }

    ssize_t writev(int descriptor, const iovec* parts, int count)
    {
        if (!Tests::IsWatched(descriptor))
            return syscall(SYS_writev, descriptor, parts, count);
        ssize_t written = 0;
        for (const iovec& part : std::span(parts, std::size_t(count)))
        {
            const ssize_t size = write(descriptor, part.iov_base, part.iov_len);
            if (size < 0)
                return size;
            written += size;
        }
        return written;
    }

    int renameat2(int fromFolder, const char* from, int toFolder, const char* to, unsigned flags) noexcept
    {
        if (Tests::s_hasRoom)
            Tests::Ask(from);
        return int(syscall(SYS_renameat2, fromFolder, from, toFolder, to, flags));
    }

    int rename(const char* from, const char* to) noexcept
    {
        return renameat2(AT_FDCWD, from, AT_FDCWD, to, 0);
    }

} // extern "C"
