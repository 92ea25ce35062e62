#pragma once

#include "game/world/Level.h"

// The ways around a node's obstacles to its hole, as a player sees them.
class Routes
{
public:
    explicit Routes(const Game::Level& level);

    // The farthest place on the shortest way to the hole that a ball can roll to without touching anything; the hole
    // itself where nothing stands before it.
    Engine::Vector3 FindTarget(const Engine::Vector3& from) const;

    // How far a ball has to roll from there to the hole.
    float WayToHole(const Engine::Vector3& from) const;

private:
    struct Cell
    {
        bool m_isFree = false;
        float m_distance = std::numeric_limits<float>::infinity(); // To the hole.
        int m_next = -1;                                           // On the way there.
    };

    int CellAt(const Engine::Vector3& place) const;
    Engine::Vector3 PlaceOf(int cell) const;
    void MeasureDistances();
    int FindNearestWithWay(const Engine::Vector3& place) const;
    bool CanRoll(const Engine::Vector3& from, const Engine::Vector3& to) const;

    Engine::Vector3 m_hole;
    Engine::Vector3 m_corner;
    int m_width = 0; // In cells.
    std::vector<Cell> m_cells;
};
