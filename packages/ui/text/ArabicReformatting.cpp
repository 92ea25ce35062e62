#include "packages/ui/text/ArabicReformatting.h"

#include "engine/unicode/UnicodeData.h"

using Engine::ArabicLetterVariant;
using Engine::JoiningType;
using Engine::UnicodeData;

namespace UI
{

namespace
{

constexpr char16_t Lam = 0x0644;

// Takes no part in the joining of its neighbours.
bool IsPassedOver(char16_t character)
{
    return character == UnicodeData::NonChar || UnicodeData::GetJoiningType(character) == JoiningType::Transparent;
}

// Of lam with that letter; none when it isn't an alef.
char16_t LigatureWith(char16_t alef)
{
    switch (alef)
    {
    case 0x0622:
        return 0xFEF5;
    case 0x0623:
        return 0xFEF7;
    case 0x0625:
        return 0xFEF9;
    case 0x0627:
        return 0xFEFB;
    default:
        return 0;
    }
}

// Also with a mark between them, which stays.
void JoinLamWithAlef(std::span<char16_t> text)
{
    for (std::size_t i = 0; i + 1 < text.size(); ++i)
    {
        const std::size_t alef = i + 2 < text.size() && IsPassedOver(text[i + 1]) ? i + 2 : i + 1;
        const char16_t ligature = text[i] == Lam ? LigatureWith(text[alef]) : u'\0';
        if (ligature == 0)
            continue;
        text[i] = ligature;
        text[alef] = UnicodeData::NonChar;
    }
}

bool JoinsNext(JoiningType type)
{
    return type == JoiningType::Causing || type == JoiningType::Dual || type == JoiningType::Left;
}

bool JoinsPrevious(JoiningType type)
{
    return type == JoiningType::Causing || type == JoiningType::Dual || type == JoiningType::Right;
}

char16_t ChooseForm(const ArabicLetterVariant& letter, bool joinsPrevious, bool joinsNext)
{
    if (joinsPrevious)
        return joinsNext ? letter.m_medial : letter.m_final;
    return joinsNext ? letter.m_initial : letter.m_isolated;
}

} // namespace

void ArabicReformatting::Process(std::span<char16_t> paragraph)
{
    JoinLamWithAlef(paragraph);
    JoiningType previous = JoiningType::None;
    for (std::size_t i = 0; i < paragraph.size(); ++i)
    {
        if (IsPassedOver(paragraph[i]))
            continue;
        const JoiningType type = UnicodeData::GetJoiningType(paragraph[i]);
        if (const ArabicLetterVariant* letter = UnicodeData::GetVariants(paragraph[i]))
        {
            std::size_t next = i + 1;
            while (next < paragraph.size() && IsPassedOver(paragraph[next]))
                ++next;
            const bool joinsNext = JoinsNext(type) && next < paragraph.size() &&
                                   JoinsPrevious(UnicodeData::GetJoiningType(paragraph[next]));
            paragraph[i] = ChooseForm(*letter, JoinsPrevious(type) && JoinsNext(previous), joinsNext);
        }
        previous = type;
    }
}

} // namespace UI
