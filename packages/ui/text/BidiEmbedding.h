#pragma once

#include "packages/localisation/LanguageDetails.h"
#include "packages/ui/text/BidiContext.h"

#include <span>
#include <string_view>

namespace UI
{

// Finds the direction of each character of a text, by the rules of the Unicode Bidirectional Algorithm for plain text.
// It goes without embeddings, overrides and isolates, and neutral characters look no farther than to their neighbours:
// several of them in a row follow their paragraph.
class BidiEmbedding
{
public:
    // Unless the mode is Off, Arabic and Thai letters get their shapes as well.
    void ProcessRTL(std::u16string_view text, Localisation::BidiMode bidiMode, BidiContext& context);
    // Takes the text as one paragraph, which runs as its first letter does. Gives its level.
    std::int8_t ResolveParagraph(std::u16string_view text, BidiContext& context, bool arabicReformatting);

    // Whether anything in a text is written from right to left.
    static bool CheckForRTLChars(std::u16string_view text);

private:
    struct Bracket
    {
        std::size_t m_index;
        Engine::BracketData m_data;
    };
    struct BracketPair
    {
        std::size_t m_open;
        std::size_t m_close;
    };

    void ResolveParagraph(BidiContext& context, const BidiContext::Paragraph& paragraph);
    void FindBrackets(std::u16string_view text, std::span<const Engine::BidiType> types);
    void ResolveBrackets(std::span<Engine::BidiType> types, Engine::BidiType embedding) const;

    // Of the paragraph at hand.
    std::vector<Bracket> m_brackets;
    std::vector<std::size_t> m_openBrackets;
    std::vector<BracketPair> m_bracketPairs;
};

} // namespace UI
