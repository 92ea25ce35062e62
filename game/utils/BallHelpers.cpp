#include "game/utils/BallHelpers.h"

#include "engine/text/Format.h"

#include <array>

namespace Game::BallHelpers
{

namespace
{

constexpr std::array PlayerColours = {0x6989C4, 0xFE8CC7, 0xE6FF90, 0xD05C97, 0x9BF23F, 0x46C7C9, 0x9D4FF1, 0xFE415C};

int ColourOf(int player)
{
    return player >= 1 && player <= int(PlayerColours.size()) ? PlayerColours[std::size_t(player - 1)] : 0;
}

} // namespace

Engine::Colour GetColorForPlayer(int player)
{
    const int colour = ColourOf(player);
    const auto channel = [colour](int shift) { return float(colour >> shift & 0xFF) / 255; };
    return {channel(16), channel(8), channel(0), 1};
}

std::string GetHexColorForPlayer(int player)
{
    return Engine::Format("#{0:X6}FF", ColourOf(player));
}

} // namespace Game::BallHelpers
