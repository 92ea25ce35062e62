#include "packages/core/keyvaluesave/AtomicSave.h"

#include <cerrno>
#include <cstdio>
#include <system_error>

#include <fcntl.h>
#include <unistd.h>

namespace Core
{

namespace
{

namespace fs = std::filesystem;

class NewFile
{
public:
    explicit NewFile(const fs::path& path)
        : m_path(path),
          m_descriptor(open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600))
    {
        Check(m_descriptor, "Can't open file");
    }
    ~NewFile() { close(m_descriptor); }
    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    void Write(std::span<const std::uint8_t> content)
    {
        while (!content.empty())
            content = content.subspan(
                std::size_t(Check(write(m_descriptor, content.data(), content.size()), "Can't write file")));
    }
    void Flush() { Check(fsync(m_descriptor), "Can't flush file"); }

private:
    ssize_t Check(ssize_t result, const char* message) const
    {
        if (result < 0)
            throw fs::filesystem_error(message, m_path, std::error_code(errno, std::generic_category()));
        return result;
    }

    fs::path m_path;
    int m_descriptor;
};

fs::path WithEnding(fs::path path, const char* ending)
{
    return path += ending;
}

void Replace(const fs::path& destination, const fs::path& temporary, const fs::path& backup)
{
    // The new content has to be in place before the old one takes the backup's: the old one may be damaged.
    if (renameat2(AT_FDCWD, temporary.c_str(), AT_FDCWD, destination.c_str(), RENAME_EXCHANGE) == 0)
    {
        fs::rename(temporary, backup);
        return;
    }
    // The first save, or a file system that can't exchange files.
    if (fs::exists(destination))
        fs::rename(destination, backup);
    fs::rename(temporary, destination);
}

} // namespace

void AtomicSave(const fs::path& destination, std::span<const std::uint8_t> content)
{
    const fs::path temporary = WithEnding(destination, ".tmp");
    fs::create_directories(fs::absolute(destination).parent_path());
    try
    {
        NewFile file(temporary);
        file.Write(content);
        file.Flush(); // Before the file gets its name: a power cut may keep the name and lose the content.
        Replace(destination, temporary, WithEnding(destination, ".bak"));
    }
    catch (const std::system_error&)
    {
        std::error_code ignored;
        fs::remove(temporary, ignored);
        throw;
    }
}

} // namespace Core
