#include "engine/diagnostics/CrashReporter.h"
#include "tests/services/phone/PhoneTest.h"

#include <fstream>

namespace Phones
{

using CrashNotesTest = PhoneTest;

TEST_F(CrashNotesTest, TellWhatCameBeforeACrash)
{
    const auto play = [this](int lines)
    {
        Phone phone({.m_folder = m_folder});
        const Running application(phone);
        Engine::CrashReporter& notes = Engine::CrashReporter::Current();
        notes.SetUserId("1000");
        notes.SetKey("Session ID", "abc");
        for (int line = 1; line <= lines; ++line)
            notes.Log("Line " + std::to_string(line));
        notes.Exception(std::make_exception_ptr(std::runtime_error("It broke")));
        if (lines > 0)
            std::_Exit(7);
    };
    const auto read = [this]
    {
        std::ifstream report(m_folder / "crash.txt");
        return std::string(std::istreambuf_iterator<char>(report), {});
    };
    play(0);
    play(0);
    EXPECT_EQ(read(), ""); // All ended well.

    EXPECT_EXIT(play(2), testing::ExitedWithCode(7), "");
    play(0);
    EXPECT_EQ(read(), "User: 1000\nSession ID: abc\nLine 1\nLine 2\nException: It broke\n");

    EXPECT_EXIT(play(100'000), testing::ExitedWithCode(7), "");
    play(0);
    const std::string report = read();
    EXPECT_LT(report.size(), 20'000);
    EXPECT_TRUE(report.starts_with("User: 1000\nSession ID: abc\nLine ")) << report.substr(0, 100);
    EXPECT_TRUE(report.ends_with("Line 100000\nException: It broke\n"));
}

} // namespace Phones
