#pragma once

#include "engine/unicode/UnicodeData.h"

#include <array>
#include <span>
#include <utility>

// Written by tools/make_unicode_tables when the program is built. Lists are in the order of their characters.
namespace Engine::UnicodeTables
{

struct CharacterTypes
{
    BidiType m_bidi;
    JoiningType m_joining;
    bool m_isInWords;
};

// All 16-bit units in pages of 256, many of which are the same.
using Page = std::array<CharacterTypes, 256>;
extern const std::array<std::uint8_t, 256> PageIndices;
extern const std::span<const Page> Pages;

extern const std::span<const std::pair<char16_t, BracketData>> Brackets;
extern const std::span<const std::pair<char16_t, ArabicLetterVariant>> Letters;
extern const std::span<const std::pair<char32_t, char32_t>> UpperCase;

} // namespace Engine::UnicodeTables
