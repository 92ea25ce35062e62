#pragma once

#include <cstdint>
#include <filesystem>
#include <span>

namespace Core
{

// Replaces a file by new content as a whole. The last content stays beside it, with ".bak" at the end of its name.
//
// Whenever the program is killed or the power goes, the old or the new content is there: as the file, or as its backup
// if there is no file. Once this returns it is the new content, but for a power cut within the next seconds.
//
// A failure is a std::system_error and leaves the old or the new content, whole.
void AtomicSave(const std::filesystem::path& destination, std::span<const std::uint8_t> content);

} // namespace Core
