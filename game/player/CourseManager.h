#pragma once

#include "game/match/GameState.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"
#include "packages/core/singletons/Singleton.h"

namespace Game
{

class RIROSimulation;

// As developers write one: ENV_BEACH_01/LEVELS_STRIP_01 for any node of it, or .../LEVELS_STRIP_01.9
std::optional<LevelOverrideData> ReadCourse(std::string_view text);

// Matches play any other in place of a course that isn't there. Whoever has asked for it hears so by a
// std::invalid_argument.
void RequireCourse(const LevelOverrideData& course);

// The fixed course, if there is to be one, of the matches that this device starts.
class CourseManager : public Core::Singleton<CourseManager>, public Core::ISingletonInitialiser<>
{
public:
    // The saved one.
    Engine::Task<bool> Initialise() override;

    // Also keeps the course for later runs of the game. A match that is going on takes it over, if this device is its
    // host.
    void SaveOverrides(
        std::vector<LevelOverrideData> overrides, bool clearOverridesOnCompletion, RIROSimulation* match = nullptr);

    std::vector<LevelOverrideData> m_localCourseOverrides;
    bool m_clearOverridesOnComplete = true; // Matches go on with any levels then.
};

} // namespace Game
