#pragma once

#include <charconv>
#include <concepts>
#include <optional>
#include <string_view>

namespace Engine
{

// The number that the whole text is, in plain decimal digits with at most a minus sign; none when it is something else
// or doesn't fit the type.
template<std::integral T>
std::optional<T> ParseInteger(std::string_view text)
{
    T value{};
    const char* end = text.data() + text.size();
    const std::from_chars_result result = std::from_chars(text.data(), end, value);
    return result.ec == std::errc() && result.ptr == end ? std::optional(value) : std::nullopt;
}

} // namespace Engine
