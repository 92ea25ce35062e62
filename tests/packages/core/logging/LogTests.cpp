/*
 * Checks what reaches the console from Log: which levels pass, how a line looks, and how
 * categories get their settings and ids. The fixture sets a virtual clock to 12:34:56.789, so that
 * time stamps can be compared exactly, and captures the console. Each test has its own context, so
 * settings that one test changes don't reach the next.
 */
#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/Clock.h"
#include "packages/core/logging/Log.h"
#include "packages/core/logging/LogID.h"

#include <gtest/gtest.h>

using namespace Core;
using Engine::MessageType;

namespace
{

EngineLogConfig Settings(std::string name, LogLevel levels, bool includeTimestamp = false)
{
    return EngineLogConfig(std::move(name), includeTimestamp, levels, false, false);
}

class LogTest : public testing::Test
{
protected:
    using Line = Engine::ConsoleCapture::Line;

    LogTest()
    {
        const auto noon = Engine::DateTime::FromParts({2024, 5, 6, 12, 34, 56, 789});
        Engine::Clock::Current().SetSource(std::make_shared<Engine::VirtualClockSource>(noon));
    }

    Engine::Context m_application;
    Engine::Context::Scope m_current{m_application};
    Engine::ConsoleCapture m_console;
};

} // namespace

TEST_F(LogTest, WritesTheLevelsOfTheMaskAsConsoleLines)
{
    Log::Verbose(LogID::CORE, "dropped");
    Log::Info(LogID::CORE, "Ready");
    // Without arguments the text isn't treated as a format, so braces come out as they are.
    Log::Warning(LogID::CORE, "{0}");
    Log::Error(LogID::CORE, "{0} of {1}", 2, "three");
    Log::Exception(LogID::CORE, "broken");
    // Ids without a category are dropped without an error; -1 is also what GetCategoryId gives for
    // an unknown name.
    Log::Info(-1, "nowhere");
    Log::Info(1'000'000, "nowhere");

    const std::vector<Line> expected = {
        {MessageType::Log, "[Core]<12:34:56.789> Ready"},
        {MessageType::Warning, "[Core]<12:34:56.789> {0}"},
        {MessageType::Error, "[Core]<12:34:56.789> 2 of three"},
        {MessageType::Exception, "[Core]<12:34:56.789> broken"}};
    EXPECT_EQ(m_console.Lines(), expected);
}

TEST_F(LogTest, AFormatThatDoesNotFitWritesNothingAndLeavesTheNextLineClean)
{
    // The second placeholder has no argument. Nothing of the half-made line may stay in front of
    // the next one.
    EXPECT_THROW(Log::Info(LogID::CORE, "{0} {1}", 1), Engine::FormatError);
    Log::Info(LogID::CORE, "next");
    EXPECT_EQ(m_console.Lines(), (std::vector<Line>{{MessageType::Log, "[Core]<12:34:56.789> next"}}));
}

TEST_F(LogTest, ConfigurationReplacesDeclaredSettingsWhicheverComesFirst)
{
    // Before the code's declaration is first used here, and again after.
    Log::CreateOrGetCategoryWithLogger<EngineLogger>(Settings("Core", LogLevel::All));
    Log::Verbose(LogID::CORE, "shown");
    Log::CreateOrGetCategoryWithLogger<EngineLogger>(Settings("Core", LogLevel::Error));
    Log::Info(LogID::CORE, "dropped");

    // Here the configuration comes first. The later declaration gives the same id and leaves the
    // settings alone, or the Verbose line wouldn't show.
    const int early = Log::CreateOrGetCategoryWithLogger<EngineLogger>(Settings("Later declared", LogLevel::All));
    EXPECT_EQ(EngineLog::CreateCategory("Later declared"), early);
    Log::Verbose(early, "shown too");

    EXPECT_EQ(
        m_console.Lines(),
        (std::vector<Line>{{MessageType::Log, "[Core] shown"}, {MessageType::Log, "[Later declared] shown too"}}));
}

TEST_F(LogTest, CategoriesKeepTheirIdsInEveryApplication)
{
    const int category = Log::CreateCategoryId("Shared by name");
    EXPECT_EQ(Log::CreateCategoryId("Shared by name"), -1);
    EXPECT_EQ(Log::GetCategoryId("Shared by name"), category);
    // A category without a logger takes no level, not even Exception.
    EXPECT_FALSE(Log::CanLog(LogLevel::Exception, category));

    Engine::Context other;
    Engine::Context::Scope scope(other);
    // A new context doesn't know the name, but creating it there gives the same number, so an id
    // kept from one application fits the other.
    EXPECT_EQ(Log::GetCategoryId("Shared by name"), -1);
    EXPECT_EQ(Log::CreateCategoryId("Shared by name"), category);
    EXPECT_EQ(Log::GetCategoryId("Core"), LogID::CORE);
}

TEST_F(LogTest, ToolingShowsTheCategoryColour)
{
    Engine::Device::Current().m_isEditor = true;
    Log::Info(LogID::CORE, "blue");
    EXPECT_EQ(m_console.Lines()[0].m_text, "<color=#007FFFFF>[Core]<12:34:56.789> blue</color>");
}
