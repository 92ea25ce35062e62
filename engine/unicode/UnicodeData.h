#pragma once

#include <cstdint>

namespace Engine
{

// Which way a character is written, as the Unicode Bidirectional Algorithm names it.
enum class BidiType : std::uint8_t
{
    Unknown,
    L,
    R,
    AL,
    EN,
    ES,
    ET,
    AN,
    CS,
    NSM,
    BN,
    B,
    S,
    WS,
    ON,
    LRE,
    LRO,
    RLE,
    RLO,
    PDF,
    LRI,
    RLI,
    FSI,
    PDI
};

// How a letter of a joined script meets its neighbours. Left is the side of the letter that follows.
enum class JoiningType : std::uint8_t
{
    None,
    Causing, // Lets its neighbours join without a shape of its own.
    Dual,
    Left,
    Right,
    Transparent // Doesn't count between two letters.
};

// The shapes that fonts have for an Arabic letter. Where a letter has no such shape, the nearest one stands in.
struct ArabicLetterVariant
{
    char16_t m_isolated;
    char16_t m_initial;
    char16_t m_medial;
    char16_t m_final;
};

struct BracketData
{
    char16_t m_matchingBracket;
    bool m_opening;
};

// What the Unicode Character Database says about characters. All but upper case looks at 16-bit units.
class UnicodeData
{
public:
    UnicodeData() = delete;

    static constexpr char16_t ZWNJ = 0x200C;
    static constexpr char16_t ZWJ = 0x200D;
    static constexpr char16_t LRM = 0x200E;
    static constexpr char16_t RLM = 0x200F;
    static constexpr char16_t ALM = 0x061C;
    static constexpr char16_t NonChar = 0xFFFF;

    static BidiType GetBidiType(char16_t character);
    static JoiningType GetJoiningType(char16_t character);
    // A letter or digit of any script that can be seen, or a mark that belongs to one.
    static bool IsInWords(char16_t character);
    // None for other characters. A ligature of lam and alef has its variants under its isolated form.
    static const BracketData* GetBracketData(char16_t character);
    static const ArabicLetterVariant* GetVariants(char16_t character);

    // One character for one; those that would become several stay.
    static char32_t ToUpper(char32_t character);
};

} // namespace Engine
