#pragma once

#include "engine/text/EnumNames.h"

namespace Game
{

enum class GamePhase : std::uint8_t
{
    Undefined = 0,
    Lobby = 1,
    Loading = 2,
    Toy = 3, // Balls are shot.
    Results = 4
};
constexpr auto EnumNames(GamePhase)
{
    return Engine::NamesBetween<GamePhase::Undefined, GamePhase::Results>();
}

} // namespace Game
