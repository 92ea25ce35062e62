#include "packages/ui/text/ThaiReformatting.h"

#include <string_view>

namespace UI
{

namespace
{

constexpr char16_t SaraAm = 0x0E33;

constexpr bool IsIn(char16_t character, std::u16string_view set)
{
    return set.find(character) != std::u16string_view::npos;
}
constexpr bool IsBetween(char16_t character, char16_t first, char16_t last)
{
    return character >= first && character <= last;
}

constexpr bool IsUpTail(char16_t c)
{
    return IsIn(c, u"\u0E1B\u0E1D\u0E1F\u0E2C");
}
constexpr bool IsUpperLevel1(char16_t c)
{
    return IsIn(c, u"\u0E31\u0E34\u0E35\u0E36\u0E37\u0E47\u0E4D");
}
constexpr bool IsToneMark(char16_t c)
{
    return IsBetween(c, 0x0E48, 0x0E4C);
}
constexpr bool IsLowerLevel(char16_t c)
{
    return IsBetween(c, 0x0E38, 0x0E3A);
}
constexpr bool IsPullDown(char16_t c)
{
    return IsBetween(c, 0xF70A, 0xF70E) || IsBetween(c, 0xF718, 0xF71A);
}
constexpr bool IsLeftShiftUpperLevel1(char16_t c)
{
    return IsBetween(c, 0xF701, 0xF704) || IsBetween(c, 0xF710, 0xF712);
}

// The character at the same place in the other list; itself when it is in none.
constexpr char16_t Replace(char16_t character, std::u16string_view from, std::u16string_view to)
{
    const std::size_t place = from.find(character);
    return place == std::u16string_view::npos ? character : to[place];
}

constexpr std::u16string_view Normal = u"\u0E38\u0E39\u0E3A\u0E48\u0E49\u0E4A\u0E4B\u0E4C";
constexpr std::u16string_view PulledDown = u"\uF718\uF719\uF71A\uF70A\uF70B\uF70C\uF70D\uF70E";

char16_t PullDown(char16_t c)
{
    return Replace(c, Normal, PulledDown);
}
char16_t PullUp(char16_t c)
{
    return Replace(c, PulledDown, Normal);
}
char16_t ShiftLeft(char16_t c)
{
    return Replace(
        c, u"\u0E31\u0E34\u0E35\u0E36\u0E37\u0E47\u0E48\u0E49\u0E4A\u0E4B\u0E4D",
        u"\uF710\uF701\uF702\uF703\uF704\uF712\uF713\uF714\uF715\uF716\uF711");
}
char16_t PullDownAndShiftLeft(char16_t c)
{
    return Replace(c, u"\u0E48\u0E49\u0E4A\u0E4B\u0E4C", u"\uF705\uF706\uF707\uF708\uF709");
}
char16_t CutTail(char16_t c)
{
    return Replace(c, u"\u0E0D\u0E10", u"\uF70F\uF700");
}

// By the consonant or vowel that it stands on.
char16_t PlaceToneMark(char16_t mark, char16_t base)
{
    if (IsUpperLevel1(base))
        return mark;
    if (IsUpTail(base))
        return PullDownAndShiftLeft(mark);
    return IsLeftShiftUpperLevel1(base) ? ShiftLeft(mark) : PullDown(mark);
}

} // namespace

void ThaiReformatting::Process(std::span<char16_t> paragraph)
{
    for (std::size_t i = 1; i < paragraph.size(); ++i)
    {
        char16_t& current = paragraph[i];
        char16_t& previous = paragraph[i - 1];
        if (IsUpperLevel1(current) && IsUpTail(previous))
            current = ShiftLeft(current);
        else if (IsToneMark(current))
            current = PlaceToneMark(current, !IsLowerLevel(previous) ? previous : i > 1 ? paragraph[i - 2] : u'\0');
        else if (IsLowerLevel(current) && IsIn(previous, u"\u0E0E\u0E0F\u0E24\u0E26"))
            current = PullDown(current);
        else if (IsLowerLevel(current))
            previous = CutTail(previous);
        else if (current == SaraAm && IsPullDown(previous))
            previous = PullUp(previous);
    }
}

} // namespace UI
