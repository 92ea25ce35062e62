#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

#include <gtest/gtest.h>

// What a test reads and runs as somebody at the machine would.

inline std::string Read(const std::string& path)
{
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

struct Played
{
    int m_exitCode;
    std::string m_errors;
};

// In real time, unless the options say otherwise. Phones that are on at once have names of their own.
inline Played PlayOn(const std::string& phone, const std::string& options, const std::string& script)
{
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("play");
    const std::string scriptFile = testing::TempDir() + phone + "_script";
    const std::string errors = testing::TempDir() + phone + "_errors";
    std::ofstream(scriptFile) << script;
    // Drivers leave some memory behind when they are unloaded.
    const int status = std::system(("ASAN_OPTIONS=detect_leaks=0 timeout 300 " + program + " " + options +
                                    " --script " + scriptFile + " 2> " + errors)
                                       .c_str());
    return {WEXITSTATUS(status), Read(errors)};
}
