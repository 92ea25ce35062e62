#pragma once

#include "engine/text/ParseInteger.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace Engine
{

// An enumeration whose values have names, in texts and in saved data. Its namespace says so:
//
//     enum class Fruit { Apple, Pear };
//     constexpr auto EnumNames(Fruit) { return Engine::NamesBetween<Fruit::Apple, Fruit::Pear>(); }
template<class T>
concept NamedEnum = std::is_enum_v<T> && requires(T value)
{
    EnumNames(value);
};

namespace Detail
{

// Empty when the enumeration has no such value.
template<auto Value>
constexpr std::string_view EnumeratorName()
{
    // "... EnumeratorName() [with auto Value = Game::Fruit::Pear; ...]", or "... = (Game::Fruit)7; ...]"
    std::string_view name = __PRETTY_FUNCTION__;
    name.remove_prefix(name.find("Value = ") + 8);
    name = name.substr(0, name.find_first_of(";]"));
    return name.starts_with('(') ? std::string_view() : name.substr(name.rfind(':') + 1);
}

template<class T, int First, std::size_t... Steps>
constexpr auto ValuesFrom(std::index_sequence<Steps...>)
{
    return std::array{std::pair(EnumeratorName<T(First + int{Steps})>(), T(First + int{Steps}))...};
}

template<auto First, decltype(First) Last>
constexpr auto CollectNames()
{
    constexpr int Start = int(First);
    constexpr int End = int(Last) + 1;
    constexpr auto Values = ValuesFrom<decltype(First), Start>(std::make_index_sequence<End - Start>());
    constexpr auto IsNamed = [](const auto& value) { return !value.first.empty(); };

    std::array<std::pair<std::string_view, decltype(First)>, std::ranges::count_if(Values, IsNamed)> names;
    std::ranges::copy_if(Values, names.begin(), IsNamed);
    return names;
}

template<auto First, decltype(First) Last>
inline constexpr auto CollectedNames = CollectNames<First, Last>();

} // namespace Detail

// Every enumerator from the first to the last, with its name as the code spells it: as a std::array of pairs, but put
// together only where somebody looks at it. Most files that see an enumeration never do.
template<auto First, decltype(First) Last>
struct NamesBetween
{
    using value_type = std::pair<std::string_view, decltype(First)>;
    using const_iterator = const value_type*;

    static constexpr const_iterator begin() { return Detail::CollectedNames<First, Last>.data(); }
    static constexpr const_iterator end() { return begin() + size(); }
    static constexpr std::size_t size() { return Detail::CollectedNames<First, Last>.size(); }
    static constexpr const value_type& at(std::size_t place) { return Detail::CollectedNames<First, Last>.at(place); }
};

// These enumerators with their names, for an enumeration whose values lie far apart.
template<auto... Values>
constexpr auto NamesOf()
{
    return std::array{std::pair(Detail::EnumeratorName<Values>(), Values)...};
}

// The value's name, or its number when it has none.
template<NamedEnum T>
std::string EnumToText(T value)
{
    for (const auto& [name, named] : EnumNames(value))
    {
        if (named == value)
            return std::string(name);
    }
    return std::to_string(std::int64_t(value));
}

template<NamedEnum T>
constexpr bool HasName(T value)
{
    return std::ranges::any_of(EnumNames(value), [value](const auto& entry) { return entry.second == value; });
}

// The value of that name or number; none for any other text.
template<NamedEnum T>
std::optional<T> EnumFromText(std::string_view text)
{
    for (const auto& [name, named] : EnumNames(T()))
    {
        if (name == text)
            return named;
    }
    const auto number = ParseInteger<std::underlying_type_t<T>>(text);
    return number ? std::optional(T(*number)) : std::nullopt;
}

} // namespace Engine
