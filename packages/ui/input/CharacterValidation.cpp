#include "packages/ui/input/CharacterValidation.h"

#include "engine/unicode/UnicodeData.h"

namespace UI
{

using Engine::UnicodeData;

namespace
{

constexpr std::u16string_view EmailSpecialCharacters = u"!#$%&'*+-/=?^_`{|}~";

bool IsDigit(char16_t c)
{
    return c >= '0' && c <= '9';
}

bool IsLatinLetterOrDigit(char16_t c)
{
    return IsDigit(c) || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

bool IsLetter(char16_t c)
{
    const Engine::BidiType type = UnicodeData::GetBidiType(c);
    return type == Engine::BidiType::L || type == Engine::BidiType::R || type == Engine::BidiType::AL;
}

// In alphabets the small letter stands at one of these distances.
char16_t ToLower(char16_t c)
{
    for (const char16_t distance : {32, 1, 80, 48})
        if (const auto lower = char16_t(c + distance); lower > c && UnicodeData::ToUpper(lower) == c)
            return lower;
    return c;
}

char16_t ValidateNumber(std::u16string_view text, std::size_t position, char16_t added, bool isDecimal)
{
    if (position == 0 && text.starts_with(u'-'))
        return 0;
    const bool isPoint = isDecimal && (added == '.' || added == ',') && text.find_first_of(u".,") == text.npos;
    return IsDigit(added) || isPoint || (added == '-' && position == 0) ? added : 0;
}

char16_t ValidateName(std::u16string_view text, std::size_t position, char16_t added)
{
    const char16_t previous = position > 0 ? text[position - 1] : u'\0';
    const char16_t next = position < text.size() ? text[position] : u'\0';
    if (IsLetter(added))
    {
        if (position == 0 || previous == ' ' || previous == '-')
            return char16_t(UnicodeData::ToUpper(added));
        return previous == '\'' ? added : ToLower(added);
    }
    const auto separates = [](char16_t c) { return c == ' ' || c == '\'' || c == '-'; };
    const bool isAllowed = added == '\'' ? text.find(u'\'') == text.npos : separates(added) && position > 0;
    return isAllowed && !separates(previous) && !separates(next) ? added : 0;
}

char16_t ValidateEmailAddress(std::u16string_view text, std::size_t position, char16_t added)
{
    if (added == '@')
        return text.find(u'@') == text.npos ? added : 0;
    if (added == '.')
    {
        const auto isPoint = [text](std::size_t place)
        { return !text.empty() && text[std::min(place, text.size() - 1)] == '.'; };
        return isPoint(position) || isPoint(position + 1) ? 0 : added;
    }
    return IsLatinLetterOrDigit(added) || EmailSpecialCharacters.find(added) != EmailSpecialCharacters.npos ? added : 0;
}

} // namespace

char16_t Validate(CharacterValidation validation, std::u16string_view text, std::size_t position, char16_t added)
{
    switch (validation)
    {
    case CharacterValidation::Integer:
    case CharacterValidation::Decimal:
        return ValidateNumber(text, position, added, validation == CharacterValidation::Decimal);
    case CharacterValidation::Alphanumeric:
        return IsLatinLetterOrDigit(added) ? added : 0;
    case CharacterValidation::Name:
        return ValidateName(text, position, added);
    case CharacterValidation::EmailAddress:
        return ValidateEmailAddress(text, position, added);
    default:
        return added;
    }
}

} // namespace UI
