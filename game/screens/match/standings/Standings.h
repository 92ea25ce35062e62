#pragma once

#include "engine/graphics/Sprite.h"
#include "game/utils/PlayerId.h"

#include <optional>

namespace Game
{

struct ScreenServices;

// A player of a match, as boards show them.
struct Standing
{
    PlayerId m_orvaneId{};
    bool m_isLocal = false;
    int m_playerIndex = -1; // The player's slot in the match.
    std::string m_name;
    int m_level = 1;
    Engine::Sprite* m_ball = nullptr; // Null while it loads.
    Engine::Colour m_ballColour{};
    Engine::Sprite* m_flag = nullptr;

    std::optional<std::int64_t> m_goalTimeMS{}; // Since the level's start. None for who didn't get into the goal.
    int m_pointsEarned = 0;
    int m_currentPoints = 0; // With those of this level.
    int m_placeByPoints = 0; // From 0.
    bool m_hasCrown = false; // Leads the match. It changes when a level's points have been counted.

    bool operator==(const Standing&) const = default;
};

// What there is to see of a match's leaderboard, in its order.
struct Standings
{
    static Standings Of(const ScreenServices& game);

    std::vector<Standing> m_entries{};
    bool m_scoreIsVisible = false;

    bool operator==(const Standings&) const = default;
};

} // namespace Game
