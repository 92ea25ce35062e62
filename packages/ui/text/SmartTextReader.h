#pragma once

#include "packages/ui/text/BidiEmbedding.h"
#include "packages/ui/text/InlineImageSet.h"
#include "packages/ui/text/SmartTextGenerationSettings.h"
#include "packages/ui/text/SmartTextParser.h"

#include <optional>
#include <span>

namespace UI
{

// A character or picture with its look and measures.
struct CharData
{
    static constexpr char16_t Image = 0xFFFC;
    static constexpr char32_t EndOfText = 0x2029;

    std::size_t m_charIndex; // In the text as it is written, in 16-bit units.
    char32_t m_code;
    int m_size; // Of the font; lines are as high as it asks.
    Engine::Colour32 m_colour;
    Engine::Glyph m_glyph;                     // An image's has the image's place and texture coordinates.
    Engine::Texture* m_imageTexture = nullptr; // None for letters.
    std::int8_t m_level = 0;                   // Odd ones run from right to left.

    bool EndsParagraph() const { return m_code == U'\n' || m_code == EndOfText; }
    // Where a line may end. The character itself goes then.
    bool IsBreak() const { return m_code == U'\t' || m_code == U' ' || m_code == U'\u200B'; }
};

// Reads a text with its tags. What isn't seen and what no font has is left out; the last character is EndOfText.
class SmartTextReader
{
public:
    void SetText(std::string_view text, const SmartTextGenerationSettings& settings, const AInlineImageSet* imageSet);

    // Asks the font for the letters. They are valid until the next call, or until the font's texture is rebuilt.
    std::span<CharData> Read(int baseFontSize);
    // How large they are, without a place in the font's texture.
    std::span<CharData> Measure(int baseFontSize);
    // At the size that was read last, if the settings ask for one and the font has it.
    const std::optional<CharData>& Ellipsis() const { return m_ellipsis; }

    std::size_t TextLength() const { return m_text.size(); }
    bool IsBaseDirectionRTL(std::size_t charIndex) const;

private:
    struct Style
    {
        Engine::FontStyle m_fontStyle;
        int m_fontSize;
        Engine::Colour32 m_colour;
    };

    void RemoveTags();
    void ReadOnce(int baseFontSize);
    void UpdateStyle(const SmartTextParser::Tag& tag, int baseFontSize);
    // By their places in the plain text.
    std::optional<Engine::Glyph> GetGlyph(char32_t code, const Style& style) const;
    void AddGlyph(std::size_t index, char32_t code);
    void AddImage(std::size_t index, std::string_view key);
    CharData& Add(std::size_t index, char32_t code);
    void ReadEllipsis(int baseFontSize);

    SmartTextGenerationSettings m_settings;
    Engine::Ref<AInlineImageSet> m_imageSet;
    std::u16string m_text;
    std::vector<SmartTextParser::Tag> m_tags;
    std::u16string m_plainText;        // Without them,
    std::vector<std::size_t> m_places; // and where its characters stand in the text.
    BidiEmbedding m_bidiEmbedding;
    BidiContext m_bidiContext;
    std::vector<Style> m_styles; // The last one counts; each opening tag adds one.
    bool m_isMeasuring = false;
    std::vector<CharData> m_characters;
    std::optional<CharData> m_ellipsis;
};

} // namespace UI
