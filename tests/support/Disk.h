#pragma once

#include <filesystem>
#include <functional>

namespace Tests
{

// Looks over this thread's shoulder when it writes files, by whatever means, in programs that link tests_support.
//
// In the middle of each write, when half of the new content is there, it is asked whether the disk has room for the
// rest. Before a file gets another name it is told, too. It may look at the disk meanwhile: that is what a program
// would leave that is killed at this moment.
//
//     const WatchedDisk full([&](const std::filesystem::path& file) { return !IsBelow(file, folder); });
class WatchedDisk
{
public:
    using HasRoom = std::function<bool(const std::filesystem::path& file)>;

    // One at a time.
    explicit WatchedDisk(HasRoom hasRoom);
    ~WatchedDisk();
    WatchedDisk(const WatchedDisk&) = delete;
    WatchedDisk& operator=(const WatchedDisk&) = delete;
};

} // namespace Tests
