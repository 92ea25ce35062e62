#pragma once

#include "game/match/MatchContent.h"

// The orders in which a match plays levels and sceneries and names its bots. They follow from the state's seeds and
// its fixed course, if it has one, so peers that only got the state have the same.
namespace Game
{

std::vector<const Level*> ShuffledLevels(const GameState& state, const MatchContent& content);
std::vector<std::string> ShuffledEnvironments(const GameState& state, const MatchContent& content);

// Each name comes once before the first comes again.
std::string GetRandomBotName(GameState& state, const MatchContent& content);

// Takes the level and the scenery from the orders.
void SetCurrentLevel(GameState& state, const MatchContent& content, int index);
void SetCurrentEnvironment(GameState& state, const MatchContent& content, int index);

template<class T>
void Shuffle(std::vector<T>& list, std::uint32_t seed)
{
    MatchRandom random(seed);
    for (std::size_t n = list.size(); n > 1; --n)
        std::swap(list[random.Below(std::uint32_t(n))], list[n - 1]);
}

} // namespace Game
