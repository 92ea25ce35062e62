#pragma once

#include "engine/text/ParseInteger.h"

#include <algorithm>
#include <cstdio>
#include <optional>
#include <span>
#include <string>
#include <string_view>

// Reads what a program's command line asks for.
namespace Options
{

// One option of the program, whose wishes are a record T:
//
//     constexpr Options::Option<Wishes> Known[] = {
//         {"--fast", [](Wishes& w, std::string_view) { return w.m_isFast = true; }, Options::IsSwitch},
//         {"--seed", [](Wishes& w, std::string_view v) { return Options::ReadNumber(v, 1, 100, w.m_seed); }}};
template<class T>
struct Option
{
    std::string_view m_name;
    bool (*m_read)(T& wishes, std::string_view value); // False for a value that makes no sense.
    bool m_isSwitch = false;                           // It comes without a value.
};
inline constexpr bool IsSwitch = true;

// None when the arguments make no sense; the reason stands in the error.
template<class T>
std::optional<T> Read(std::span<const char* const> arguments, std::span<const Option<T>> known, std::string& error)
{
    T wishes;
    for (std::size_t i = 0; i < arguments.size(); ++i)
    {
        const std::string_view name = arguments[i];
        const auto option = std::ranges::find(known, name, &Option<T>::m_name);
        if (option == known.end())
            error = "There is no option " + std::string(name);
        else if (option->m_isSwitch)
            option->m_read(wishes, {});
        else if (++i == arguments.size())
            error = std::string(name) + " needs a value";
        else if (!option->m_read(wishes, arguments[i]))
            error = std::string(name) + " can't be '" + arguments[i] + "'";
        if (!error.empty())
            return std::nullopt;
    }
    return wishes;
}

// After arguments that make no sense, or a wish for help: tells it, and what the program ends with.
template<class T>
std::optional<int> TellHelp(const std::optional<T>& wishes, const std::string& error, const char* help)
{
    if (!wishes)
    {
        std::fprintf(stderr, "%s\n\n%s", error.c_str(), help);
        return 2;
    }
    return wishes->m_wantsHelp ? std::optional<int>(std::fputs(help, stdout) < 0) : std::nullopt;
}

inline bool ReadNumber(std::string_view text, int least, int most, auto& value)
{
    const std::optional<int> number = Engine::ParseInteger<int>(text);
    if (!number || *number < least || *number > most)
        return false;
    value = std::remove_reference_t<decltype(value)>(*number);
    return true;
}

inline bool ReadText(std::string_view text, auto& value)
{
    value = text;
    return !text.empty();
}

// With its scheme: people forget it, and nobody finds the place then.
inline bool ReadUrl(std::string_view text, auto& value)
{
    value = text;
    return text.find("://") != text.npos;
}

} // namespace Options
