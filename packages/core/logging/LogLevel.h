#pragma once

#include <array>
#include <string_view>
#include <utility>

namespace Core
{

// A set of bits: a message has one of the five single levels, a mask any of them.
enum class LogLevel : int
{
    None = 0,
    Verbose = 1,
    Info = 2,
    Warning = 4,
    Error = 8,
    Exception = 16,
    NoVerbose = 30,
    All = 31
};

constexpr LogLevel operator|(LogLevel a, LogLevel b)
{
    return LogLevel(int(a) | int(b));
}
constexpr auto EnumNames(LogLevel)
{
    return std::to_array<std::pair<std::string_view, LogLevel>>(
        {{"None", LogLevel::None},
         {"Verbose", LogLevel::Verbose},
         {"Info", LogLevel::Info},
         {"Warning", LogLevel::Warning},
         {"Error", LogLevel::Error},
         {"Exception", LogLevel::Exception},
         {"NoVerbose", LogLevel::NoVerbose},
         {"All", LogLevel::All}});
}
constexpr bool SharesBit(LogLevel a, LogLevel b)
{
    return (int(a) & int(b)) != 0;
}

} // namespace Core
