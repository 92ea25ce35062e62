#pragma once

#include "engine/text/EnumNames.h"

#include <concepts>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>

namespace Engine
{

class DateTime;

// A format whose placeholders don't fit its arguments, or that can't be read.
class FormatError : public std::invalid_argument
{
public:
    using std::invalid_argument::invalid_argument;
};

// One value for a placeholder. Texts are referred to, not copied: it serves for the length of one call. Enumerations
// with names take part by them, other types by a function `std::string ToText(const T&)` in their own namespace.
class FormatArgument
{
public:
    FormatArgument(bool value) : m_value(value) {}
    template<std::integral T>
    requires(!std::same_as<T, bool>) FormatArgument(T value) : m_bits(sizeof(T) * 8)
    {
        if constexpr (std::same_as<T, char>)
            m_value = std::string_view(m_text.assign(1, value));
        else if constexpr (std::signed_integral<T>)
            m_value = std::int64_t(value);
        else
            m_value = std::uint64_t(value);
    }
    FormatArgument(float value) : m_value(value) {}
    FormatArgument(double value) : m_value(value) {}
    FormatArgument(std::string_view value) : m_value(value) {}
    FormatArgument(const std::string& value) : m_value(std::string_view(value)) {}
    FormatArgument(const char* value) : m_value(std::string_view(value ? value : "")) {}
    FormatArgument(const DateTime& value) : m_value(&value) {}
    template<class T>
    requires requires(const T& value)
    {
        {
            ToText(value)
            } -> std::convertible_to<std::string>;
    }
    FormatArgument(const T& value) : m_text(ToText(value)), m_value(std::string_view(m_text)) {}
    template<NamedEnum T>
    FormatArgument(T value) : m_text(EnumToText(value)),
                              m_value(std::string_view(m_text))
    {
    }
    FormatArgument(const FormatArgument&) = delete;
    FormatArgument& operator=(const FormatArgument&) = delete;

    using Value = std::variant<std::string_view, bool, std::int64_t, std::uint64_t, float, double, const DateTime*>;
    const Value& Get() const { return m_value; }

    // How wide an integer was, for its hexadecimal form.
    unsigned Bits() const { return m_bits; }

private:
    std::string m_text; // Made here, for types that convert themselves.
    Value m_value;
    unsigned m_bits = 64;
};

// Composite formatting by the invariant culture: "{0}", "{1,8}", "{0:X2}", "{0:#,0}", "{{" and "}}".
//
// Numbers take the standard forms D, F, N, X, E, G, P and R with an optional precision, and custom patterns of 0, #,
// '.',
// ',' and '%'. Date-times take custom patterns such as "HH:mm:ss.fff". A number without a form reads back as itself.
void AppendFormat(std::string& text, std::string_view format, std::span<const FormatArgument> arguments);

template<class... Arguments>
void AppendFormat(std::string& text, std::string_view format, const Arguments&... arguments)
{
    const FormatArgument list[] = {FormatArgument(arguments)..., FormatArgument(false)};
    AppendFormat(text, format, std::span(list, sizeof...(arguments)));
}

template<class... Arguments>
std::string Format(std::string_view format, const Arguments&... arguments)
{
    std::string text;
    AppendFormat(text, format, arguments...);
    return text;
}

} // namespace Engine
