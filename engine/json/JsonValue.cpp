/*
 * Holds the parts of JsonValue that depend on the type of its content: deep copies, release,
 * comparison and conversion between numbers. Each goes through Visit, which hands over the content
 * by its own type, so that the branches are chosen at compile time. Text, lists and dictionaries
 * live on the heap, each owned by one value.
 */
#include "engine/json/JsonValue.h"

#include "engine/text/Utf16.h"

#include <cmath>
#include <stdexcept>

namespace Engine
{

namespace
{

// Leaves out bool, which is arithmetic in C++, so that true doesn't read as 1.
template<class T>
constexpr bool IsNumber = std::is_arithmetic_v<T> && !std::same_as<T, bool>;

// None when there is no such 64-bit integer.
std::optional<std::int64_t> Round(double number)
{
    const double whole = std::nearbyint(number);
    // The upper bound is excluded because 2^63 is one too many, while -2^63 still fits. NaN fails
    // both comparisons.
    return whole >= -0x1p63 && whole < 0x1p63 ? std::optional(std::int64_t(whole)) : std::nullopt;
}
std::optional<std::int64_t> Round(std::int64_t number)
{
    return number;
}
std::optional<std::int64_t> Round(std::uint64_t)
{
    return {}; // Held only when the signed type can't hold it.
}

} // namespace

JsonValue::JsonValue(char16_t character) : JsonValue(ToUtf8({&character, 1})) {}

JsonValue::JsonValue(JsonList list) : JsonValue(JsonKind::List, {.m_list = new JsonList(std::move(list))}) {}

JsonValue::JsonValue(JsonDictionary dictionary)
    : JsonValue(JsonKind::Dictionary, {.m_dictionary = new JsonDictionary(std::move(dictionary))})
{
}

JsonValue::JsonValue(const JsonValue& other)
{
    // The temporary allocates its own copy, and the assignment swaps it with the null that this
    // value starts as.
    other.Visit([this](const auto& content) { *this = JsonValue(content); });
}

void JsonValue::Free()
{
    Visit(
        []<class T>(const T& content)
        {
            // The reference leads to the very object that the constructor allocated, so its
            // address can be deleted.
            if constexpr (JsonHeld<T>)
                delete &content;
        });
}

bool JsonValue::operator==(const JsonValue& other) const
{
    return Visit(
        [&]<class T>(const T& mine)
        {
            return other.Visit(
                [&]<class Other>(const Other& theirs)
                {
                    // Kinds must match too: an Integer 1 and a Double 1.0 differ.
                    if constexpr (std::same_as<T, Other>)
                        return mine == theirs;
                    return false;
                });
        });
}

std::optional<double> JsonValue::ToDouble() const
{
    return Visit(
        []<class T>(const T& content) -> std::optional<double>
        {
            if constexpr (IsNumber<T>)
                return double(content);
            return {};
        });
}

std::optional<std::int64_t> JsonValue::ToInteger(std::int64_t least, std::int64_t most) const
{
    return Visit(
        [&]<class T>(const T& content) -> std::optional<std::int64_t>
        {
            if constexpr (IsNumber<T>)
            {
                const std::optional<std::int64_t> whole = Round(content);
                // Checked after rounding: for a limit of 255, 254.5 gives 254, but 255.5 becomes
                // 256 and throws.
                if (!whole || *whole < least || *whole > most)
                    throw std::overflow_error("Value was either too large or too small for the type asked for");
                return whole;
            }
            return {};
        });
}

} // namespace Engine
