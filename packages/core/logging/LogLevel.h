#pragma once

#include "engine/text/EnumNames.h"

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
    return Engine::NamesBetween<LogLevel::None, LogLevel::All>();
}
constexpr bool SharesBit(LogLevel a, LogLevel b)
{
    return (int(a) & int(b)) != 0;
}

} // namespace Core
