#include "tools/record_bots/Search.h"

#include <cmath>
#include <set>

namespace Tools
{

using Engine::Vector3;

namespace
{

struct Place
{
    Practice::Moment m_moment;
    std::vector<Vector3> m_shots; // That led there.
};

Vector3 RandomShot(const Vector3& wayToGoal, Engine::Random& random)
{
    constexpr float Weakest = 20;
    constexpr float Strongest = 110;

    // Rather towards the goal.
    Vector3 direction = Engine::Normalised(Vector3{wayToGoal.x, 0, wayToGoal.z});
    direction += Vector3{random.Range(-2.0F, 2.0F), 0, random.Range(-2.0F, 2.0F)};
    return random.Range(Weakest, Strongest) * Engine::Normalised(direction);
}

// Whether the ball gets to much the same place when it goes a little to the side, or starts there. Others push bots
// about, and a way that only one shot finds is lost to them.
bool IsSafe(Practice& practice, const Practice::Moment& from, const Vector3& shot)
{
    constexpr float Side = 0.08F; // As a part of the way.
    constexpr float Step = 1;     // To the side of the start.
    constexpr float Near = 4;

    const bool isInGoal = practice.IsInGoal();
    const Vector3 end = practice.GetBall().Body().m_position;
    const Practice::Moment after = practice.Save();
    const auto leadsThere = [&](float side)
    {
        const Vector3 across{shot.z, 0, -shot.x};
        practice.GoBack(from);
        practice.StepAside(side / Side * Step * Engine::Normalised(across));
        practice.PlayShot(shot + side * across);
        return practice.IsInGoal() == isInGoal && Engine::Distance(practice.GetBall().Body().m_position, end) < Near;
    };
    const bool isSafe = leadsThere(Side) && leadsThere(-Side);
    practice.GoBack(after);
    return isSafe;
}

using Cell = std::pair<int, int>;
Cell CellOf(const Vector3& position)
{
    constexpr float Size = 3;
    return {int(std::floor(position.x / Size)), int(std::floor(position.z / Size))};
}

} // namespace

std::vector<Vector3> FindShots(Practice& practice, Engine::Random& random)
{
    constexpr int MostShots = 4;
    constexpr int Tries = 2000;   // Of each, from all places together.
    constexpr float Ahead = 2.5F; // Nobody shoots at a wall right before them.

    const Practice::Moment start = practice.Save();
    std::vector<Place> places = {{start, {}}};
    std::set<Cell> seen = {CellOf(practice.GetBall().Body().m_position)};
    std::vector<Vector3> found;
    for (int shots = 1; shots <= MostShots && found.empty(); ++shots)
    {
        std::vector<Place> next;
        for (std::size_t i = 0; i < Tries && !places.empty() && found.empty(); ++i)
        {
            const Place& place = places[i % places.size()];
            practice.GoBack(place.m_moment);
            std::vector<Vector3> way = place.m_shots;
            way.push_back(RandomShot(practice.WayToGoal(), random));
            if (!practice.IsFree(Ahead * Engine::Normalised(way.back())))
                continue;
            practice.PlayShot(way.back());
            const Cell cell = CellOf(practice.GetBall().Body().m_position);
            const bool leadsOn = practice.IsInGoal() || (practice.CanShoot() && !seen.contains(cell));
            if (!leadsOn || !IsSafe(practice, place.m_moment, way.back()))
                continue;
            if (practice.IsInGoal())
                found = std::move(way);
            else
                next.push_back({practice.Save(), std::move(way)});
            seen.insert(cell);
        }
        places = std::move(next);
    }
    practice.GoBack(start);
    return found;
}

} // namespace Tools
