#include "services/phone/KeptRecord.h"

#include "engine/files/SafeFile.h"

#include <fstream>
#include <system_error>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Phones
{

namespace
{

class FolderLock
{
public:
    explicit FolderLock(const std::filesystem::path& folder)
        : m_folder(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
    {
        if (m_folder < 0 || flock(m_folder, LOCK_EX) != 0)
        {
            const int error = errno;
            close(m_folder);
            throw std::system_error(error, std::generic_category(), folder);
        }
    }
    ~FolderLock() { close(m_folder); }
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    int m_folder;
};

} // namespace

Engine::JsonValue KeptFile::Read() const
{
    if (m_path.empty())
        return m_inMemory;
    std::ifstream file(m_path);
    if (!file)
        return {};
    try
    {
        return Engine::JSON::Parse(std::string(std::istreambuf_iterator<char>(file), {}));
    }
    catch (const Engine::JsonError& error)
    {
        throw Engine::JsonError(m_path.string() + ": " + error.what());
    }
}

void KeptFile::Change(const std::function<void(Engine::JsonValue& content)>& change)
{
    if (m_path.empty())
        return change(m_inMemory);
    std::filesystem::create_directories(m_path.parent_path());
    const FolderLock lock(m_path.parent_path());
    Engine::JsonValue content = Read();
    change(content);
    const std::string text =
        Engine::JSON::Serialise(content, {.m_applyFormatting = true, .m_disableCharacterReEncoding = true});
    Engine::WriteFileSafely(m_path, std::as_bytes(std::span(text)));
}

} // namespace Phones
