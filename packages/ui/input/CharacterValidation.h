#pragma once

#include "engine/text/EnumNames.h"

#include <string_view>

namespace UI
{

// Which characters an input field takes.
enum class CharacterValidation
{
    None,
    Integer,
    Decimal,
    Alphanumeric,
    Name, // Words begin with a capital.
    EmailAddress
};
constexpr auto EnumNames(CharacterValidation)
{
    return Engine::NamesBetween<CharacterValidation::None, CharacterValidation::EmailAddress>();
}

// What to insert into a text at a position when somebody types a character; 0 for nothing.
char16_t Validate(CharacterValidation validation, std::u16string_view text, std::size_t position, char16_t added);

} // namespace UI
