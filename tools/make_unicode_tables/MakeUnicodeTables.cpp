// Writes the characters' properties as the source of engine/unicode, out of ICU, which isn't needed at run time then.

#include "engine/unicode/UnicodeData.h"

#include <fstream>
#include <iostream>
#include <map>
#include <sstream>

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>

using Engine::BidiType;
using Engine::JoiningType;

namespace
{

// WriteTypes prints the engine's own number for the type, so the directions are matched by name
// and ICU's numbering may differ from BidiType's.
BidiType BidiTypeOf(UChar32 character)
{
    switch (u_charDirection(character))
    {
    case U_LEFT_TO_RIGHT:
        return BidiType::L;
    case U_RIGHT_TO_LEFT:
        return BidiType::R;
    case U_RIGHT_TO_LEFT_ARABIC:
        return BidiType::AL;
    case U_EUROPEAN_NUMBER:
        return BidiType::EN;
    case U_EUROPEAN_NUMBER_SEPARATOR:
        return BidiType::ES;
    case U_EUROPEAN_NUMBER_TERMINATOR:
        return BidiType::ET;
    case U_ARABIC_NUMBER:
        return BidiType::AN;
    case U_COMMON_NUMBER_SEPARATOR:
        return BidiType::CS;
    case U_DIR_NON_SPACING_MARK:
        return BidiType::NSM;
    case U_BOUNDARY_NEUTRAL:
        return BidiType::BN;
    case U_BLOCK_SEPARATOR:
        return BidiType::B;
    case U_SEGMENT_SEPARATOR:
        return BidiType::S;
    case U_WHITE_SPACE_NEUTRAL:
        return BidiType::WS;
    case U_OTHER_NEUTRAL:
        return BidiType::ON;
    case U_LEFT_TO_RIGHT_EMBEDDING:
        return BidiType::LRE;
    case U_LEFT_TO_RIGHT_OVERRIDE:
        return BidiType::LRO;
    case U_RIGHT_TO_LEFT_EMBEDDING:
        return BidiType::RLE;
    case U_RIGHT_TO_LEFT_OVERRIDE:
        return BidiType::RLO;
    case U_POP_DIRECTIONAL_FORMAT:
        return BidiType::PDF;
    case U_LEFT_TO_RIGHT_ISOLATE:
        return BidiType::LRI;
    case U_RIGHT_TO_LEFT_ISOLATE:
        return BidiType::RLI;
    case U_FIRST_STRONG_ISOLATE:
        return BidiType::FSI;
    case U_POP_DIRECTIONAL_ISOLATE:
        return BidiType::PDI;
    // A direction without a case above counts as left to right.
    default:
        return BidiType::L;
    }
}

JoiningType JoiningTypeOf(UChar32 character)
{
    // This has to come before the lookup, as Unicode gives these presentation forms no joining
    // behaviour of their own and they would end up as None. Lam joins the letter before it, but
    // alef joins nothing after it, hence Right.
    if (character >= 0xFEF5 && character <= 0xFEFC)
        return JoiningType::Right; // The ligatures of lam and alef, which shaping puts in before it joins.
    switch (u_getIntPropertyValue(character, UCHAR_JOINING_TYPE))
    {
    case U_JT_JOIN_CAUSING:
        return JoiningType::Causing;
    case U_JT_DUAL_JOINING:
        return JoiningType::Dual;
    case U_JT_LEFT_JOINING:
        return JoiningType::Left;
    case U_JT_RIGHT_JOINING:
        return JoiningType::Right;
    case U_JT_TRANSPARENT:
        return JoiningType::Transparent;
    default:
        return JoiningType::None;
    }
}

// Letters, digits and the marks that go with them count, unless they are ignorable by default. The
// variation selector U+FE00, for instance, is a nonspacing mark, yet the last condition turns it
// down.
bool IsInWords(UChar32 character)
{
    constexpr uint32_t Marks = U_GC_MN_MASK | U_GC_MC_MASK;
    return (u_isalnum(character) || (U_GET_GC_MASK(character) & Marks) != 0) &&
           !u_hasBinaryProperty(character, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}

// Writes a table in two steps, since many pages of 256 characters are alike and need to be stored
// once. U+0641 is found through PageIndices[0x06], which gives the page, and there at entry 0x41.
// Characters from U+10000 on aren't covered.
void WriteTypes(std::ostream& out)
{
    std::map<std::string, std::size_t> pages;
    // Collected apart, because the pages themselves are still going to out while their numbers
    // become known.
    std::ostringstream indices;
    out << "constexpr Page AllPages[] = {\n";
    for (UChar32 first = 0; first < 0x10000; first += 0x100)
    {
        std::ostringstream page;
        for (UChar32 character = first; character < first + 0x100; ++character)
            page << "{BidiType(" << int(BidiTypeOf(character)) << "), JoiningType(" << int(JoiningTypeOf(character))
                 << ")," << IsInWords(character) << "},";
        // The page's text is the key. A new page gets the count of those before it, which is its
        // place in AllPages; for a known one emplace changes nothing and hands back the earlier
        // number.
        const auto [known, isNew] = pages.emplace(page.str(), pages.size());
        if (isNew)
            out << "{{" << page.str() << "}},\n";
        // There are at most 256 pages, so the highest number is 255 and fits the std::uint8_t of
        // PageIndices.
        indices << known->second << ',';
    }
    out << "};\nconst std::span<const Page> Pages = AllPages;\n"
        << "const std::array<std::uint8_t, 256> PageIndices = {" << indices.str() << "};\n";
}

// Entries in braces.
void WriteTable(std::ostream& out, const char* type, const char* name, const std::string& entries)
{
    // The entries must not be empty, since C++ has no arrays without elements.
    out << "constexpr " << type << " All" << name << "[] = {" << entries << "};\n"
        << "const std::span<const " << type << "> " << name << " = All" << name << ";\n";
}

// Goes through the characters upwards, so the entries are sorted by character. The opening
// parenthesis becomes {40,{41,true}} and the closing one {41,{40,false}}.
void WriteBrackets(std::ostream& out)
{
    std::ostringstream entries;
    for (UChar32 character = 0; character < 0x10000; ++character)
    {
        const int type = u_getIntPropertyValue(character, UCHAR_BIDI_PAIRED_BRACKET_TYPE);
        if (type != U_BPT_NONE)
            entries << '{' << character << ",{" << u_getBidiPairedBracket(character) << ','
                    << (type == U_BPT_OPEN ? "true" : "false") << "}},";
    }
    WriteTable(out, "std::pair<char16_t, BracketData>", "Brackets", entries.str());
}

// Turns ICU's decompositions round: from the presentation forms that stand for a letter to the
// letter with its forms. Beh, U+0628, gets U+FE8F isolated, U+FE91 initial, U+FE92 medial and
// U+FE90 final, in this order.
void WriteLetters(std::ostream& out)
{
    UErrorCode error = U_ZERO_ERROR;
    const icu::Normalizer2* normalizer = icu::Normalizer2::getNFKCInstance(error);
    std::map<icu::UnicodeString, std::map<int, UChar32>> forms; // By what they stand for, then by their kind.
    for (UChar32 form = 0xFB50; form < 0xFEFF; ++form)
    {
        // The raw decomposition goes a single step: U+FE81 gives U+0622, where the full one would
        // split that into alef and a mark. Longer results belong to ligatures, which are dropped
        // except for those of lam and alef at the end of the range.
        icu::UnicodeString letters;
        if (normalizer->getRawDecomposition(form, letters) && (letters.length() == 1 || form >= 0xFEF5))
            forms[letters].emplace(u_getIntPropertyValue(form, UCHAR_DECOMPOSITION_TYPE), form);
    }

    // Sorts anew by the key that is written. A ligature stands under lam, U+0644, in forms, but
    // its key is its isolated form, such as U+FEFB.
    std::map<UChar32, std::string> entries;
    for (const auto& [letters, kinds] : forms)
    {
        const auto get = [&kinds = kinds](int kind, UChar32 otherwise)
        { return kinds.contains(kind) ? kinds.at(kind) : otherwise; };
        // Leaves out what else lies in the range, such as the small comma U+FE50, whose kind is
        // "small".
        if (!kinds.contains(U_DT_ISOLATED))
            continue;
        const UChar32 isolated = kinds.at(U_DT_ISOLATED);
        // Letters that don't join the next one have two forms. For alef, U+FE8D then serves as
        // initial too, and the final U+FE8E as medial.
        const UChar32 final = get(U_DT_FINAL, isolated);
        const UChar32 letter = letters.length() == 1 ? letters.char32At(0) : isolated;
        std::ostringstream entry;
        entry << '{' << letter << ",{" << isolated << ',' << get(U_DT_INITIAL, isolated) << ','
              << get(U_DT_MEDIAL, final) << ',' << final << "}},";
        entries[letter] = entry.str();
    }
    std::string all;
    for (const auto& [letter, entry] : entries)
        all += entry;
    WriteTable(out, "std::pair<char16_t, ArabicLetterVariant>", "Letters", all);
}

// Covers all of Unicode, hence char32_t here. Characters that are their own upper case get no
// entry, and neither does U+00DF, because u_toupper maps one character to one and can't give "SS".
void WriteUpperCase(std::ostream& out)
{
    std::ostringstream entries;
    for (UChar32 character = 0; character <= UCHAR_MAX_VALUE; ++character)
        if (const UChar32 upper = u_toupper(character); upper != character)
            entries << '{' << character << ',' << upper << "},";
    WriteTable(out, "std::pair<char32_t, char32_t>", "UpperCase", entries.str());
}

} // namespace

int main(int count, char** arguments)
{
    if (count != 2)
    {
        std::cerr << "Usage: make_unicode_tables SOURCE_FILE\n";
        return 1;
    }
    std::ofstream out(arguments[1]);
    out << "#include \"engine/unicode/UnicodeTables.h\"\n\nnamespace Engine::UnicodeTables\n{\n";
    WriteTypes(out);
    WriteBrackets(out);
    WriteLetters(out);
    WriteUpperCase(out);
    out << "} // namespace Engine::UnicodeTables\n";
    // A stream that has failed stays so, so this also tells of a file that couldn't be opened and
    // of earlier failed writes.
    return out.flush() ? 0 : 1;
}
