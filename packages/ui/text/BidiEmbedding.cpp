#include "packages/ui/text/BidiEmbedding.h"

#include "engine/text/Utf16.h"
#include "packages/ui/text/ArabicReformatting.h"
#include "packages/ui/text/ThaiReformatting.h"

#include <algorithm>

namespace UI
{

using Engine::BidiType;
using Engine::UnicodeData;
using Localisation::BidiMode;

namespace
{

bool IsRightToLeft(BidiType type)
{
    return type == BidiType::R || type == BidiType::AL;
}

bool IsStrong(BidiType type)
{
    return type == BidiType::L || IsRightToLeft(type);
}

bool IsNeutral(BidiType type)
{
    return type >= BidiType::B && type <= BidiType::ON;
}

bool IsIsolate(BidiType type)
{
    return type >= BidiType::LRI;
}

bool IsRemoved(BidiType type)
{
    return type == BidiType::BN || (type >= BidiType::LRE && type <= BidiType::PDF);
}

std::int8_t ChooseParagraphLevel(std::span<const BidiType> types, BidiMode mode)
{
    if (mode == BidiMode::DetectFromText)
        return std::ranges::any_of(types, IsRightToLeft);
    return mode == BidiMode::RightToLeft;
}

void FindTypes(std::u16string_view text, BidiContext& context)
{
    context.m_embeddingLevels.resize(text.size());
    context.m_bidiTypes.resize(text.size());
    std::ranges::transform(text, context.m_bidiTypes.begin(), UnicodeData::GetBidiType);
}

// Marks follow what they stand on, and European digits behind Arabic letters are Arabic ones.
void ResolveMarksAndArabic(std::span<BidiType> types, BidiType embedding)
{
    BidiType previous = embedding;
    BidiType strong = embedding;
    for (BidiType& type : types)
    {
        if (type == BidiType::NSM)
            type = IsIsolate(previous) ? BidiType::ON : previous;
        else if (type == BidiType::EN && strong == BidiType::AL)
            type = BidiType::AN;
        if (IsStrong(type))
            strong = type;
        previous = type;
    }
    std::ranges::replace(types, BidiType::AL, BidiType::R);
}

// What stands beside digits belongs to them: 1,234.5 and -20%.
void ResolveNumberParts(std::span<BidiType> types)
{
    const auto isNumber = [](BidiType type) { return type == BidiType::EN || type == BidiType::AN; };
    BidiType lastNumber = BidiType::Unknown;
    auto nextNumber = types.begin();
    for (auto type = types.begin(); type != types.end(); ++type)
    {
        const bool isBetween = type != types.begin() && type + 1 != types.end() && type[-1] == type[1];
        switch (*type)
        {
        case BidiType::ES:
            *type = isBetween && type[1] == BidiType::EN ? BidiType::EN : BidiType::ON;
            break;
        case BidiType::CS:
            *type = isBetween && isNumber(type[1]) ? type[1] : BidiType::ON;
            break;
        case BidiType::ET:
            nextNumber = std::find_if(std::max(type, nextNumber), types.end(), isNumber);
            *type = lastNumber == BidiType::EN || (nextNumber != types.end() && *nextNumber == BidiType::EN)
                        ? BidiType::EN
                        : BidiType::ON;
            break;
        default:
            break;
        }
        if (isNumber(*type))
            lastNumber = *type;
    }
}

void ResolveNumbersInLatin(std::span<BidiType> types, BidiType embedding)
{
    BidiType strong = embedding;
    for (BidiType& type : types)
    {
        if (IsStrong(type))
            strong = type;
        else if (type == BidiType::EN && strong == BidiType::L)
            type = BidiType::L;
    }
}

void ResolveNeutrals(std::span<BidiType> types, BidiType embedding)
{
    BidiType previous = embedding;
    for (std::size_t i = 0; i < types.size(); ++i)
    {
        if (IsNeutral(types[i]))
        {
            const BidiType next = i + 1 < types.size() ? types[i + 1] : embedding;
            const bool hasDirection = IsStrong(next) || next == BidiType::EN || next == BidiType::AN;
            types[i] = previous == next && hasDirection ? next : embedding;
        }
        previous = types[i];
    }
}

std::int8_t LevelOf(BidiType type, std::int8_t paragraphLevel)
{
    const bool isNumber = type == BidiType::EN || type == BidiType::AN;
    if (paragraphLevel == 1)
        return type == BidiType::L || isNumber ? 2 : 1;
    return isNumber ? 2 : type == BidiType::R ? 1 : 0;
}

} // namespace

std::int8_t BidiContext::GetParagraphLevel(std::size_t characterIndex) const
{
    if (!m_isBidi || m_paragraphs.empty())
        return 0;
    const auto found = std::ranges::upper_bound(m_paragraphs, characterIndex, {}, &Paragraph::m_end);
    return found != m_paragraphs.end() ? found->m_paragraphLevel : m_paragraphs.back().m_paragraphLevel;
}

void BidiEmbedding::ProcessRTL(std::u16string_view text, BidiMode bidiMode, BidiContext& context)
{
    context.m_text = text;
    context.m_paragraphs.clear();
    context.m_isBidi = bidiMode != BidiMode::Off;
    if (!context.m_isBidi)
        return;

    FindTypes(text, context);
    for (std::size_t start = 0; start < text.size();)
    {
        const auto separator =
            std::find(context.m_bidiTypes.begin() + std::ptrdiff_t(start), context.m_bidiTypes.end(), BidiType::B);
        const std::size_t end =
            std::min(std::size_t(separator - context.m_bidiTypes.begin()) + 1, context.m_bidiTypes.size());

        const auto characters = std::span(context.m_text).subspan(start, end - start);
        ArabicReformatting::Process(characters);
        ThaiReformatting::Process(characters);
        const auto types = std::span(context.m_bidiTypes).subspan(start, end - start);
        context.m_paragraphs.push_back({start, end, ChooseParagraphLevel(types, bidiMode)});
        ResolveParagraph(context, context.m_paragraphs.back());
        start = end;
    }
}

std::int8_t BidiEmbedding::ResolveParagraph(std::u16string_view text, BidiContext& context, bool arabicReformatting)
{
    context.m_text = text;
    context.m_isBidi = true;
    FindTypes(text, context);
    // An emoji's halves have a letter's type, but say nothing of the direction.
    const auto isLetter = [](char16_t unit)
    { return !Engine::IsSurrogate(unit) && IsStrong(UnicodeData::GetBidiType(unit)); };
    const auto letter = std::ranges::find_if(text, isLetter);
    const std::int8_t level = letter != text.end() && IsRightToLeft(UnicodeData::GetBidiType(*letter));
    if (arabicReformatting)
        ArabicReformatting::Process(context.m_text);
    context.m_paragraphs = {{0, text.size(), level}};
    ResolveParagraph(context, context.m_paragraphs.back());
    return level;
}

bool BidiEmbedding::CheckForRTLChars(std::u16string_view text)
{
    return std::ranges::any_of(text, IsRightToLeft, UnicodeData::GetBidiType);
}

void BidiEmbedding::ResolveParagraph(BidiContext& context, const BidiContext::Paragraph& paragraph)
{
    const std::size_t length = paragraph.m_end - paragraph.m_start;
    const auto text = std::span(context.m_text).subspan(paragraph.m_start, length);
    const auto types = std::span(context.m_bidiTypes).subspan(paragraph.m_start, length);
    const auto levels = std::span(context.m_embeddingLevels).subspan(paragraph.m_start, length);
    const BidiType embedding = paragraph.m_paragraphLevel == 1 ? BidiType::R : BidiType::L;

    ResolveMarksAndArabic(types, embedding);
    ResolveNumberParts(types);
    ResolveNumbersInLatin(types, embedding);
    FindBrackets({text.data(), text.size()}, types);
    ResolveBrackets(types, embedding);
    ResolveNeutrals(types, embedding);

    std::int8_t previous = paragraph.m_paragraphLevel;
    for (std::size_t i = 0; i < length; ++i)
        previous = levels[i] = IsRemoved(types[i]) ? previous : LevelOf(types[i], paragraph.m_paragraphLevel);
    for (const Bracket& bracket : m_brackets)
        if (levels[bracket.m_index] % 2 == 1)
            text[bracket.m_index] = bracket.m_data.m_matchingBracket;
}

// ---- Brackets ------------------------------------------------------------------------------------------------------

void BidiEmbedding::FindBrackets(std::u16string_view text, std::span<const BidiType> types)
{
    m_brackets.clear();
    m_openBrackets.clear();
    m_bracketPairs.clear();
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        const Engine::BracketData* data = types[i] == BidiType::ON ? UnicodeData::GetBracketData(text[i]) : nullptr;
        if (!data)
            continue;
        m_brackets.push_back({i, *data});
        if (data->m_opening)
        {
            m_openBrackets.push_back(i);
            continue;
        }
        const auto isPartner = [&](std::size_t open) { return text[open] == data->m_matchingBracket; };
        const auto open = std::find_if(m_openBrackets.rbegin(), m_openBrackets.rend(), isPartner);
        if (open == m_openBrackets.rend())
            continue;
        m_bracketPairs.push_back({*open, i});
        m_openBrackets.erase(open.base() - 1, m_openBrackets.end());
    }
    std::ranges::sort(m_bracketPairs, {}, &BracketPair::m_open);
}

// A pair goes with the paragraph if something inside does, else with what is inside if the text before does too.
void BidiEmbedding::ResolveBrackets(std::span<BidiType> types, BidiType embedding) const
{
    for (const BracketPair& pair : m_bracketPairs)
    {
        const auto inside = types.subspan(pair.m_open + 1, pair.m_close - pair.m_open - 1);
        const auto before = types.first(pair.m_open);
        if (std::ranges::none_of(inside, IsStrong))
            continue;
        BidiType direction = embedding;
        if (std::ranges::find(inside, embedding) == inside.end())
        {
            const auto strong = std::find_if(before.rbegin(), before.rend(), IsStrong);
            direction = strong != before.rend() ? *strong : embedding;
        }
        types[pair.m_open] = types[pair.m_close] = direction;
    }
}

} // namespace UI
