#pragma once

#include <filesystem>
#include <string>

namespace Tools
{

// Plays all recipes below a folder and gives the bytes of a bank with them. The file "SFX/Timers/Tick.json" becomes the
// event "event:/SFX/Timers/Tick" on the bus "bus:/SFX/Timers"; those in "Instruments" are for the others. An error
// names the file at fault.
std::string MakeSoundBank(const std::filesystem::path& folder);

// Writes each sound into a file of its own, to be listened to.
void WriteSounds(const std::filesystem::path& folder, const std::filesystem::path& target);

} // namespace Tools
