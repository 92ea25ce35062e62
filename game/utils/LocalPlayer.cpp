#include "game/utils/LocalPlayer.h"

namespace Game
{

std::string FitPlayerName(std::string_view name)
{
    const auto continuesCharacter = [](char byte) { return (byte & 0xC0) == 0x80; };
    std::size_t length = std::min(name.size(), MaxPlayerNameLength);
    while (length > 0 && length < name.size() && continuesCharacter(name[length]))
        --length;
    return std::string(name.substr(0, length));
}

} // namespace Game
