#pragma once

#include <cstddef>
#include <filesystem>
#include <span>

namespace Engine
{

enum class Backup
{
    No,
    Yes // The last content stays beside the file, with ".bak" at the end of its name.
};

// Replaces a file by new content as a whole, in a folder that is made if need be. Whenever the program is killed or the
// power goes, the file holds the old or the new content; a backup is never given up before the new content is in place.
// Once this returns it is the new content, but for a power cut within the next seconds.
//
// A failure is a std::system_error and leaves the old or the new content, whole.
void WriteFileSafely(
    const std::filesystem::path& destination, std::span<const std::byte> content, Backup backup = Backup::No);

// The same with a file that was written already, on the same file system. It is gone afterwards, whatever happens.
void MoveFileSafely(const std::filesystem::path& written, const std::filesystem::path& destination);

} // namespace Engine
