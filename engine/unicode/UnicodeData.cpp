#include "engine/unicode/UnicodeData.h"

#include "engine/unicode/UnicodeTables.h"

#include <algorithm>

namespace Engine
{

namespace
{

const UnicodeTables::CharacterTypes& TypesOf(char16_t character)
{
    return UnicodeTables::Pages[UnicodeTables::PageIndices[character >> 8]][character & 0xFF];
}

template<class Key, class Value>
const Value* Find(std::span<const std::pair<Key, Value>> table, Key key)
{
    const auto found = std::ranges::lower_bound(table, key, {}, &std::pair<Key, Value>::first);
    return found != table.end() && found->first == key ? &found->second : nullptr;
}

} // namespace

BidiType UnicodeData::GetBidiType(char16_t character)
{
    return TypesOf(character).m_bidi;
}

JoiningType UnicodeData::GetJoiningType(char16_t character)
{
    return TypesOf(character).m_joining;
}

bool UnicodeData::IsInWords(char16_t character)
{
    return TypesOf(character).m_isInWords;
}

const BracketData* UnicodeData::GetBracketData(char16_t character)
{
    return Find(UnicodeTables::Brackets, character);
}

const ArabicLetterVariant* UnicodeData::GetVariants(char16_t character)
{
    return Find(UnicodeTables::Letters, character);
}

char32_t UnicodeData::ToUpper(char32_t character)
{
    const char32_t* upper = Find(UnicodeTables::UpperCase, character);
    return upper ? *upper : character;
}

} // namespace Engine
