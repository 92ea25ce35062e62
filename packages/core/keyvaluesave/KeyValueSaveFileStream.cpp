/*
 * Keeps a save in a file with companions beside it, whose names Companion forms by adding an
 * ending. One size limit holds for reading and writing, so nothing is written that Open would
 * refuse. File errors are raised as filesystem_error, a system_error, which the store treats as
 * damage when reading and reports when writing.
 */
#include "packages/core/keyvaluesave/KeyValueSaveFileStream.h"

#include "engine/device/Device.h"
#include "engine/files/SafeFile.h"

#include <cerrno>
#include <fstream>
#include <stdexcept>

namespace Core
{

namespace
{

namespace fs = std::filesystem;

void CheckSize(const fs::path& path, std::uintmax_t size)
{
    if (size > MaximumSaveSize)
        throw fs::filesystem_error("No save is so large", path, std::make_error_code(std::errc::file_too_large));
}

KeyValueSaveReader Open(const fs::path& path)
{
    const std::uintmax_t size = fs::file_size(path);
    // Checked before the allocation, so a huge file can't demand that much memory.
    CheckSize(path, size);
    std::vector<std::uint8_t> content(size);
    std::ifstream file(path, std::ios::binary);
    if (!file.read(reinterpret_cast<char*>(content.data()), std::streamsize(content.size())))
        throw fs::filesystem_error("Can't read file", path, std::error_code(errno, std::generic_category()));
    return KeyValueSaveReader(std::move(content));
}

} // namespace

KeyValueSaveFileStream::KeyValueSaveFileStream(std::string_view fileName)
    : KeyValueSaveFileStream(fileName, Engine::Device::Current().m_persistentFolder)
{
}

KeyValueSaveFileStream::KeyValueSaveFileStream(std::string_view fileName, const fs::path& basePath)
    : m_filePath(basePath / fileName)
{
    // Appends instead of replacing an extension: "slot.1" becomes "slot.1.sav".
    m_filePath += EXTENSION;
}

KeyValueSaveReader KeyValueSaveFileStream::OpenRead() const
{
    return Open(m_filePath);
}

bool KeyValueSaveFileStream::BackupExists() const
{
    return IsThere(Companion(".bak"));
}

KeyValueSaveReader KeyValueSaveFileStream::OpenBackupRead() const
{
    return Open(Companion(".bak"));
}

void KeyValueSaveFileStream::Write(const KeyValueSaveWriter& writer)
{
    CheckSize(m_filePath, writer.Stream().size());
    std::error_code isMissing;
    if (const std::uintmax_t size = fs::file_size(m_filePath, isMissing); !isMissing && size > MaximumSaveSize)
        fs::remove(m_filePath); // It would become the backup.
    Engine::WriteFileSafely(m_filePath, std::as_bytes(std::span(writer.Stream())), Engine::Backup::Yes);
}

void KeyValueSaveFileStream::SetDamagedAside()
{
    std::error_code ignored; // It is for later study only.
    // For a missing file, file_size returns the largest possible number, so the comparison skips
    // it.
    for (const std::string ending : {"", ".bak"})
        if (fs::file_size(Companion(ending), ignored) <= MaximumSaveSize)
            fs::copy_file(
                Companion(ending), Companion(ending + ".damaged"), fs::copy_options::overwrite_existing, ignored);
}

// A missing companion is no error. A removal that fails throws and leaves the later ones, the save
// included.
void KeyValueSaveFileStream::DeleteFile()
{
    // The save itself last, so that an interruption doesn't bring the backup back.
    for (const char* ending : {".tmp", ".damaged", ".bak.damaged", ".bak", ""})
        fs::remove(Companion(ending));
}

bool KeyValueSaveFileStream::IsThere(const fs::path& file)
{
    std::error_code ignored;
    // Looks at the entry itself: a link without its target counts as there, and opening it then
    // fails as damage instead of passing for a new save.
    return fs::exists(fs::symlink_status(file, ignored));
}

fs::path KeyValueSaveFileStream::Companion(std::string_view ending) const
{
    fs::path path = m_filePath;
    return path += ending;
}

KeyValueSaveReader KeyValueSaveMemoryStream::OpenBackupRead() const
{
    // Ask BackupExists first: ReadFromStream doesn't turn a logic_error into damage.
    throw std::logic_error("A save in memory has no backup");
}

} // namespace Core
