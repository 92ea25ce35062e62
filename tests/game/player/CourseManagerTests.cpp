/*
 * Saves a course of two overrides, starts the game again on the same folder, and expects the
 * course back from the profile, both in memory and as JSON text.
 */
#include "game/player/CourseManager.h"
#include "game/profile/PlayerProfile.h"
#include "tests/game/profile/ProfileFixture.h"

using namespace Game;

namespace
{

using CourseManagerTest = ProfileFixture;

TEST_F(CourseManagerTest, KeepsTheSavedCourse)
{
    // The second entry, with empty names and a node of -1, must survive as well and keep its
    // place.
    const std::vector<LevelOverrideData> course = {{"BEACH", "STRIP", 2}, {"", "", -1}};
    EXPECT_TRUE(CourseManager::Instance()->m_localCourseOverrides.empty());
    CourseManager::Instance()->SaveOverrides(course, true);
    Restart();
    EXPECT_TRUE(CourseManager::Instance()->Initialise().Result());
    EXPECT_EQ(CourseManager::Instance()->m_localCourseOverrides, course);
    EXPECT_EQ(
        PlayerProfile::GetString("course_overrides", ""),
        R"([{"Environment":"BEACH","Level":"STRIP","Node":2},{"Environment":"","Level":"","Node":-1}])");
}

} // namespace
