#include "engine/files/SafeFile.h"

#include <cerrno>
#include <cstdio>
#include <fstream>
#include <functional>
#include <iterator>
#include <optional>
#include <string>
#include <system_error>

#include <fcntl.h>
#include <unistd.h>

namespace Engine
{

namespace
{

namespace fs = std::filesystem;

class File
{
public:
    File(const fs::path& path, int flags) : m_path(path), m_descriptor(open(path.c_str(), flags | O_CLOEXEC, 0600))
    {
        Check(m_descriptor, "Can't open file");
    }
    ~File() { close(m_descriptor); }
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    void Write(std::span<const std::byte> content)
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

void RemoveOnFailure(const fs::path& temporary, const std::function<void()>& action)
{
    try
    {
        action();
    }
    catch (const std::system_error&)
    {
        std::error_code ignored;
        fs::remove(temporary, ignored);
        throw;
    }
}

// Flushed before it gets its name: a power cut may keep the name and lose the content.
void WriteNew(const fs::path& path, std::span<const std::byte> content)
{
    File file(path, O_WRONLY | O_CREAT | O_TRUNC);
    file.Write(content);
    file.Flush();
}

std::optional<std::string> Read(const fs::path& path)
{
    std::ifstream file(path, std::ios::binary);
    std::string content(std::istreambuf_iterator<char>(file), {});
    return file.is_open() && !file.bad() ? std::optional(std::move(content)) : std::nullopt;
}

// The old content may be damaged: it takes the backup's place only once the new one is the file.
void ReplaceKeepingOld(const fs::path& destination, const fs::path& temporary, const fs::path& backup)
{
    if (renameat2(AT_FDCWD, temporary.c_str(), AT_FDCWD, destination.c_str(), RENAME_EXCHANGE) == 0)
    {
        fs::rename(temporary, backup);
        return;
    }
    // The first time, or a file system that can't exchange files.
    const std::optional<std::string> old = Read(destination);
    fs::rename(temporary, destination);
    if (old)
    {
        WriteNew(temporary, std::as_bytes(std::span(*old)));
        fs::rename(temporary, backup);
    }
}

} // namespace

void WriteFileSafely(const fs::path& destination, std::span<const std::byte> content, Backup backup)
{
    const fs::path temporary = WithEnding(destination, ".tmp");
    fs::create_directories(fs::absolute(destination).parent_path());
    RemoveOnFailure(
        temporary,
        [&]
        {
            WriteNew(temporary, content);
            if (backup == Backup::Yes)
                ReplaceKeepingOld(destination, temporary, WithEnding(destination, ".bak"));
            else
                fs::rename(temporary, destination);
        });
}

void MoveFileSafely(const fs::path& written, const fs::path& destination)
{
    RemoveOnFailure(
        written,
        [&]
        {
            File(written, O_RDONLY).Flush();
            fs::rename(written, destination);
        });
}

} // namespace Engine
