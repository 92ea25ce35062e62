/*
 * Checks that an enum's names are collected from a range of values and serve both for writing and
 * for reading it.
 */
#include "engine/text/Format.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Meal
{

enum class Course
{
    Any = -1,
    Soup = 1,
    Cake = 2
};
constexpr auto EnumNames(Course)
{
    // 0 lies within the range but has no enumerator, so it must be left out.
    return Engine::NamesBetween<Course::Any, Course::Cake>();
}

} // namespace Meal

using namespace Engine;
using Meal::Course;

TEST(EnumNames, HoldEveryEnumeratorAndNothingElse)
{
    EXPECT_THAT(
        EnumNames(Course()),
        testing::ElementsAre(
            std::pair("Any", Course::Any), std::pair("Soup", Course::Soup), std::pair("Cake", Course::Cake)));
}

TEST(EnumNames, AreReadAndWritten)
{
    // 7 has no name and is written as a number, which reads back too.
    EXPECT_EQ(Format("{0} {1} {2}", Course::Any, Course::Cake, Course(7)), "Any Cake 7");

    EXPECT_EQ(EnumFromText<Course>("Soup"), Course::Soup);
    EXPECT_EQ(EnumFromText<Course>("-1"), Course::Any);
    EXPECT_EQ(EnumFromText<Course>("7"), Course(7));
    // Names must match exactly, and numbers must be whole and fit.
    for (const char* text : {"", "soup", "Soup ", "2x", "99999999999"})
        EXPECT_EQ(EnumFromText<Course>(text), std::nullopt) << text;
}
