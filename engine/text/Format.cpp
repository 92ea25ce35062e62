#include "engine/text/Format.h"

#include "engine/text/NumberStyle.h"
#include "engine/time/DateTime.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Engine
{

namespace
{

template<class... F>
struct Overloaded : F...
{
    using F::operator()...;
};
template<class... F>
Overloaded(F...) -> Overloaded<F...>; // For Clang before 17.

[[noreturn]] void Fail(const char* reason)
{
    throw FormatError(std::string("Input string was not in a correct format: ") + reason);
}

// ---- Numbers -------------------------------------------------------------------------------------------------------

bool IsNegative(std::string_view digits)
{
    return !digits.empty() && digits.front() == '-';
}

template<class T>
std::string ToChars(T value, auto... format)
{
    char buffer[512];
    const std::to_chars_result result = std::to_chars(buffer, buffer + sizeof buffer, value, format...);
    return {buffer, result.ptr};
}

const char* NonFinite(double value)
{
    if (std::isnan(value))
        return "NaN";
    return value > 0 ? "Infinity" : "-Infinity";
}

// "1.5e+20" as "1.5E+20".
std::string UpperExponent(std::string text)
{
    if (const std::size_t exponent = text.find('e'); exponent != std::string::npos)
        text[exponent] = 'E';
    return text;
}

// The fewest digits that read back to the same value; an exponent from 1E+15 on and below 0.0001.
template<std::floating_point T>
std::string Shortest(T value)
{
    if (!std::isfinite(value))
        return NonFinite(value);
    const T size = std::abs(value);
    if (value == 0 || (size >= T(1e-4) && size < T(1e15)))
        return ToChars(value, std::chars_format::fixed);
    return UpperExponent(ToChars(value, std::chars_format::scientific));
}

// Fixed notation with halves rounded away from zero, as people round; the digits of the shortest form decide.
template<std::floating_point T>
std::string Fixed(T value, int decimals)
{
    if (!std::isfinite(value))
        return NonFinite(value);
    std::string text = ToChars(value, std::chars_format::fixed);
    const std::size_t point = std::min(text.find('.'), text.size());
    if (point == text.size())
        text += '.';
    const std::size_t end = point + 1 + std::size_t(decimals);
    bool carry = text.size() > end && text[end] >= '5';
    text.resize(end, '0');
    for (std::size_t i = end; carry && i-- > 0;)
    {
        if (text[i] == '.' || text[i] == '-')
            continue;
        carry = text[i] == '9';
        text[i] = carry ? '0' : char(text[i] + 1);
    }
    if (carry)
        text.insert(IsNegative(text) ? 1 : 0, 1, '1');
    if (decimals == 0)
        text.pop_back();
    if (IsNegative(text) && text.find_first_not_of("-0.") == std::string::npos)
        text.erase(0, 1);
    return text;
}

std::string Fixed(std::int64_t value, int decimals)
{
    std::string text = ToChars(value);
    return decimals > 0 ? text + '.' + std::string(std::size_t(decimals), '0') : text;
}

std::string Fixed(std::uint64_t value, int decimals)
{
    std::string text = ToChars(value);
    return decimals > 0 ? text + '.' + std::string(std::size_t(decimals), '0') : text;
}

// "1234567.5" as "1,234,567.5".
void GroupThousands(std::string& text)
{
    const std::size_t first = IsNegative(text) ? 1 : 0;
    const std::size_t point = std::min(text.find('.'), text.size());
    for (std::size_t i = point; i > first + 3;)
        text.insert(i -= 3, 1, ',');
}

std::string Hexadecimal(std::uint64_t value, unsigned bits, bool upper, std::size_t digits)
{
    if (bits < 64)
        value &= (std::uint64_t(1) << bits) - 1;
    std::string text = ToChars(value, 16);
    if (upper)
        std::ranges::transform(text, text.begin(), [](char c) { return c >= 'a' ? char(c - 'a' + 'A') : c; });
    if (text.size() < digits)
        text.insert(0, digits - text.size(), '0');
    return text;
}

// A pattern of '0' (always a digit), '#' (a digit when there is one), '.', ',' between digits (groups) and '%'.
template<class T>
std::string ByPattern(T value, std::string_view pattern)
{
    const std::size_t firstDigit = pattern.find_first_of("0#.");
    if (firstDigit == std::string_view::npos)
        return std::string(pattern);
    std::size_t lastDigit = pattern.find_last_of("0#.");
    const std::string_view digits = pattern.substr(firstDigit, lastDigit - firstDigit + 1);

    const std::size_t point = std::min(digits.find('.'), digits.size());
    const std::string_view whole = digits.substr(0, point);
    const std::string_view decimals = point < digits.size() ? digits.substr(point + 1) : std::string_view();
    const bool percent = pattern.find('%') != std::string_view::npos;
    const std::size_t decimalPlaces = std::size_t(std::ranges::count_if(decimals, [](char c) { return c != ','; }));

    std::string text = percent ? Fixed(double(value) * 100, int(decimalPlaces)) : Fixed(value, int(decimalPlaces));
    if (!std::isdigit(text.back()))
        return text; // Not a finite number.

    // Optional decimals fall away from the end, and the bare zero before the point where no '0' asks for it.
    const std::size_t required = std::min(decimals.rfind('0') + 1, decimals.size());
    while (decimalPlaces > 0 && text.back() == '0' && text.size() - text.find('.') - 1 > required)
        text.pop_back();
    if (text.back() == '.')
        text.pop_back();
    const std::size_t sign = IsNegative(text) ? 1 : 0;
    std::size_t places = std::min(text.find('.'), text.size()) - sign;
    if (places == 1 && text[sign] == '0')
    {
        text.erase(sign, 1);
        places = 0;
    }
    if (const std::size_t zero = whole.find('0'); zero != std::string_view::npos)
    {
        const std::size_t least =
            std::size_t(std::ranges::count_if(whole.substr(zero), [](char c) { return c != ','; }));
        if (places < least)
            text.insert(sign, least - places, '0');
    }
    if (whole.find(',') != std::string_view::npos)
        GroupThousands(text);

    text.insert(sign, pattern.substr(0, firstDigit));
    return text.append(pattern.substr(lastDigit + 1));
}

// A letter and up to two digits, such as "X2"; anything else is a pattern.
struct StandardForm
{
    char m_letter = 0;
    int m_precision = -1;

    explicit StandardForm(std::string_view form)
    {
        if (form.empty() || form.size() > 3 || !std::isalpha(static_cast<unsigned char>(form[0])))
            return;
        const std::string_view digits = form.substr(1);
        if (!std::ranges::all_of(digits, [](unsigned char c) { return std::isdigit(c); }))
            return;
        m_letter = form[0];
        if (!digits.empty())
            std::from_chars(digits.data(), digits.data() + digits.size(), m_precision);
    }
};

template<class T>
std::string Exponential(T value, int precision, bool upper)
{
    std::string text = ToChars(double(value), std::chars_format::scientific, precision < 0 ? 6 : precision);
    const std::size_t digits = text.find('e') + 2;
    text.insert(digits, 3 - std::min<std::size_t>(3, text.size() - digits), '0');
    return upper ? UpperExponent(std::move(text)) : text;
}

template<class T>
std::string General(T value, int precision)
{
    if constexpr (std::integral<T>)
        return ToChars(value);
    else if (precision <= 0 || !std::isfinite(value))
        return Shortest(value);
    else
        return UpperExponent(ToChars(value, std::chars_format::general, precision));
}

template<class T>
std::string ByForm(T value, unsigned bits, std::string_view form)
{
    if (form.empty())
        return General(value, -1);
    const StandardForm standard(form);
    const int decimals = standard.m_precision < 0 ? 2 : standard.m_precision;
    switch (standard.m_letter)
    {
    case 0:
        return ByPattern(value, form);
    case 'D':
    case 'd':
        if constexpr (std::integral<T>)
        {
            std::string text = ToChars(value);
            const std::size_t sign = IsNegative(text) ? 1 : 0;
            const std::size_t digits = text.size() - sign;
            if (standard.m_precision > int(digits))
                text.insert(sign, std::size_t(standard.m_precision) - digits, '0');
            return text;
        }
        break;
    case 'X':
    case 'x':
        if constexpr (std::integral<T>)
            return Hexadecimal(
                std::uint64_t(value), bits, standard.m_letter == 'X', std::size_t(std::max(standard.m_precision, 0)));
        break;
    case 'F':
    case 'f':
        return Fixed(value, decimals);
    case 'N':
    case 'n':
    {
        std::string text = Fixed(value, decimals);
        GroupThousands(text);
        return text;
    }
    case 'P':
    case 'p':
    {
        std::string text = Fixed(double(value) * 100, decimals);
        GroupThousands(text);
        return text + " %";
    }
    case 'E':
    case 'e':
        return Exponential(value, standard.m_precision, standard.m_letter == 'E');
    case 'G':
    case 'g':
    case 'R':
    case 'r':
        return General(value, standard.m_precision);
    }
    Fail("the form doesn't fit the number");
}

// ---- Date-times ----------------------------------------------------------------------------------------------------

constexpr std::string_view MonthNames[] = {"January", "February", "March",     "April",   "May",      "June",
                                           "July",    "August",   "September", "October", "November", "December"};
constexpr std::string_view DayNames[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};

void AppendPadded(std::string& text, std::int64_t value, std::size_t width)
{
    const std::string digits = ToChars(value);
    text.append(width - std::min(width, digits.size()), '0').append(digits);
}

void AppendName(std::string& text, std::string_view name, std::size_t run)
{
    text += run == 3 ? name.substr(0, 3) : name;
}

void AppendFraction(std::string& text, std::int64_t ticksInSecond, std::size_t run)
{
    std::string digits;
    AppendPadded(digits, ticksInSecond, 7);
    text += digits.substr(0, run);
}

std::string ByForm(const DateTime& value, std::string_view form)
{
    if (form.empty() || form == "G")
        form = "MM/dd/yyyy HH:mm:ss";
    else if (form == "s")
        form = "yyyy-MM-ddTHH:mm:ss";
    else if (form == "o" || form == "O")
        form = value.GetKind() == DateTime::Kind::Utc ? "yyyy-MM-ddTHH:mm:ss.fffffffZ" : "yyyy-MM-ddTHH:mm:ss.fffffff";
    else if (form == "d")
        form = "MM/dd/yyyy";

    const DateTime::Parts parts = value.ToParts();
    std::string text;
    for (std::size_t i = 0; i < form.size();)
    {
        const char letter = form[i];
        if (letter == '\'' || letter == '"')
        {
            const std::size_t end = form.find(letter, i + 1);
            if (end == std::string_view::npos)
                Fail("an open quote in a date form");
            text += form.substr(i + 1, end - i - 1);
            i = end + 1;
            continue;
        }
        const std::size_t run = std::min(form.find_first_not_of(letter, i), form.size()) - i;
        i += run;
        switch (letter)
        {
        case 'y':
            AppendPadded(text, run <= 2 ? parts.m_year % 100 : parts.m_year, run);
            break;
        case 'M':
            if (run >= 3)
                AppendName(text, MonthNames[parts.m_month - 1], run);
            else
                AppendPadded(text, parts.m_month, run);
            break;
        case 'd':
            if (run >= 3) // 1 January 0001 was a Monday.
                AppendName(text, DayNames[(value.Ticks() / (DateTime::TicksPerSecond * 86'400) + 1) % 7], run);
            else
                AppendPadded(text, parts.m_day, run);
            break;
        case 'H':
            AppendPadded(text, parts.m_hour, run);
            break;
        case 'h':
            AppendPadded(text, (parts.m_hour + 11) % 12 + 1, run);
            break;
        case 'm':
            AppendPadded(text, parts.m_minute, run);
            break;
        case 's':
            AppendPadded(text, parts.m_second, run);
            break;
        case 'f':
            if (run > 7)
                Fail("more than seven digits of a second");
            AppendFraction(text, value.Ticks() % DateTime::TicksPerSecond, run);
            break;
        case 't':
            text += std::string_view(parts.m_hour < 12 ? "AM" : "PM").substr(0, run);
            break;
        default:
            text.append(run, letter);
        }
    }
    return text;
}

// ---- Placeholders --------------------------------------------------------------------------------------------------

std::string ToText(const FormatArgument& argument, std::string_view form)
{
    return std::visit(
        Overloaded{
            [](std::string_view text) { return std::string(text); },
            [](bool value) { return std::string(value ? "True" : "False"); },
            [&](const DateTime* value) { return ByForm(*value, form); },
            [&](auto number) { return ByForm(number, argument.Bits(), form); }},
        argument.Get());
}

struct Placeholder
{
    std::size_t m_index = 0;
    int m_width = 0; // Negative: padded on the right.
    std::string_view m_form;
};

template<class T>
T ReadNumber(std::string_view text)
{
    while (text.starts_with(' '))
        text.remove_prefix(1);
    while (text.ends_with(' '))
        text.remove_suffix(1);
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        Fail("a placeholder without a number");
    return value;
}

// What stands between the braces: index[,width][:form].
Placeholder ReadPlaceholder(std::string_view text)
{
    Placeholder placeholder;
    if (const std::size_t colon = text.find(':'); colon != std::string_view::npos)
    {
        placeholder.m_form = text.substr(colon + 1);
        text = text.substr(0, colon);
    }
    if (const std::size_t comma = text.find(','); comma != std::string_view::npos)
    {
        placeholder.m_width = ReadNumber<int>(text.substr(comma + 1));
        text = text.substr(0, comma);
    }
    placeholder.m_index = ReadNumber<std::size_t>(text);
    return placeholder;
}

bool IsNumber(const FormatArgument& argument)
{
    return std::visit(
        [](auto value) { return std::is_arithmetic_v<decltype(value)> && !std::is_same_v<decltype(value), bool>; },
        argument.Get());
}

void AppendPlaceholder(
    std::string& text, const Placeholder& placeholder, std::span<const FormatArgument> arguments,
    const NumberStyle* style)
{
    if (placeholder.m_index >= arguments.size())
        Fail("a placeholder without an argument");
    const FormatArgument& argument = arguments[placeholder.m_index];
    std::string value = ToText(argument, placeholder.m_form);
    if (style && IsNumber(argument))
        value = WriteNumber(value, *style);
    const std::size_t width = std::size_t(std::abs(placeholder.m_width));
    const std::size_t padding = width - std::min(width, value.size());
    if (placeholder.m_width > 0)
        text.append(padding, ' ').append(value);
    else
        text.append(value).append(padding, ' ');
}

void Append(
    std::string& text, std::string_view format, std::span<const FormatArgument> arguments, const NumberStyle* style)
{
    for (std::size_t i = 0; i < format.size();)
    {
        const std::size_t brace = std::min(format.find_first_of("{}", i), format.size());
        text += format.substr(i, brace - i);
        i = brace;
        if (i == format.size())
            return;
        if (i + 1 < format.size() && format[i + 1] == format[i])
        {
            text += format[i];
            i += 2;
            continue;
        }
        const std::size_t end = format.find('}', i);
        if (format[i] == '}' || end == std::string_view::npos)
            Fail("a single brace");
        AppendPlaceholder(text, ReadPlaceholder(format.substr(i + 1, end - i - 1)), arguments, style);
        i = end + 1;
    }
}

} // namespace

void AppendFormat(std::string& text, std::string_view format, std::span<const FormatArgument> arguments)
{
    Append(text, format, arguments, nullptr);
}

void AppendFormat(
    const NumberStyle& style, std::string& text, std::string_view format, std::span<const FormatArgument> arguments)
{
    Append(text, format, arguments, &style);
}

std::string WriteNumber(std::string_view invariant, const NumberStyle& style)
{
    std::string text(invariant);
    if (style.m_higherGroupSize != 3 && std::erase(text, ',') > 0)
    {
        const std::size_t first = text.find_first_of("0123456789");
        const std::size_t point = std::min(text.find('.'), text.size());
        const std::size_t size = std::size_t(style.m_higherGroupSize);
        if (point > first + 3)
            text.insert(point - 3, 1, ',');
        for (std::size_t i = point - 3; i > first + size;)
            text.insert(i -= size, 1, ',');
    }
    std::string written;
    for (const char c : text)
    {
        if (c == '.')
            written += style.m_decimalSeparator;
        else if (c == ',')
            written += style.m_groupSeparator;
        else
            written += c;
    }
    return written;
}

} // namespace Engine
