#include "packages/ui/text/SmartTextReader.h"

#include "engine/text/HtmlColour.h"
#include "engine/text/Trim.h"
#include "engine/text/Utf16.h"
#include "packages/ui/text/CustomStylesList.h"

#include <charconv>

namespace UI
{

using Engine::Colour;
using Engine::FontStyle;
using Engine::Glyph;
using Engine::UnicodeData;
using Tag = SmartTextParser::Tag;
using TagMode = SmartTextParser::TagMode;
using TagType = SmartTextParser::TagType;

namespace
{

constexpr float LargestSize = 2048; // No larger letter has a place in a font's texture.

int ScaleSize(float scale, int baseFontSize)
{
    return int(std::clamp(scale * float(baseFontSize), 0.0F, LargestSize));
}

// The character that a tag stands for; none for styles.
char16_t SubstituteOf(TagType type)
{
    switch (type)
    {
    case TagType::Image:
        return CharData::Image;
    case TagType::LessThan:
        return u'<';
    case TagType::GreaterThan:
        return u'>';
    case TagType::ZeroWidthSpace:
        return u'\u200B';
    case TagType::NonBreakingSpace:
        return u'\u00A0';
    default:
        return 0;
    }
}

bool IsHidden(char16_t character)
{
    switch (character)
    {
    case u'\0':
    case u'\r':
    case UnicodeData::ZWNJ:
    case UnicodeData::ZWJ:
    case UnicodeData::LRM:
    case UnicodeData::RLM:
    case UnicodeData::ALM:
    case UnicodeData::NonChar:
        return true;
    default:
        return false;
    }
}

std::optional<float> ParseFactor(std::string_view text)
{
    text = Engine::Trim(text);
    float factor = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), factor);
    const bool isNumber = error == std::errc() && end == text.data() + text.size() && std::isfinite(factor);
    return isNumber ? std::optional(factor) : std::nullopt;
}

Engine::Colour32 Recolour(Engine::Colour32 before, const Colour& colour, bool overrideAlpha)
{
    Engine::Colour32 after = Engine::ToColour32(colour);
    if (!overrideAlpha)
        after.a = before.a;
    return after;
}

} // namespace

void SmartTextReader::SetText(
    std::string_view text, const SmartTextGenerationSettings& settings, const AInlineImageSet* imageSet)
{
    m_settings = settings;
    m_imageSet = imageSet;
    m_text = Engine::ToUtf16(text);
    m_tags.clear();
    if (settings.m_richText)
        SmartTextParser::Parse(m_text, m_tags);
    RemoveTags();
    m_bidiEmbedding.ProcessRTL(m_plainText, settings.m_bidiMode, m_bidiContext);
}

// Letters join, and words find their order, as if the tags weren't there.
void SmartTextReader::RemoveTags()
{
    m_plainText.clear();
    m_places.clear();
    std::size_t position = 0;
    const auto takeUpTo = [&](std::size_t end)
    {
        m_plainText.append(m_text, position, end - position);
        for (; position < end; ++position)
            m_places.push_back(position);
    };
    for (const Tag& tag : m_tags)
    {
        takeUpTo(tag.m_tagStart);
        position = tag.m_contentStart;
        if (const char16_t substitute = SubstituteOf(tag.m_type))
        {
            m_plainText += substitute;
            m_places.push_back(position - 1); // That of its '>'.
        }
    }
    takeUpTo(m_text.size());
}

bool SmartTextReader::IsBaseDirectionRTL(std::size_t charIndex) const
{
    const auto place = std::ranges::lower_bound(m_places, charIndex);
    return m_bidiContext.GetParagraphLevel(std::size_t(place - m_places.begin())) == 1;
}

std::span<CharData> SmartTextReader::Measure(int baseFontSize)
{
    m_isMeasuring = true;
    ReadOnce(baseFontSize);
    ReadEllipsis(baseFontSize);
    return m_characters;
}

std::span<CharData> SmartTextReader::Read(int baseFontSize)
{
    m_isMeasuring = false;
    unsigned before;
    do // When the font's texture starts anew on the way, the first letters have to come back.
    {
        before = m_settings.m_font->TimesRebuilt();
        ReadOnce(baseFontSize);
        ReadEllipsis(baseFontSize);
    } while (m_settings.m_font->TimesRebuilt() != before);
    return m_characters;
}

void SmartTextReader::ReadOnce(int baseFontSize)
{
    m_characters.clear();
    m_styles.assign(1, {m_settings.m_fontStyle, baseFontSize, m_settings.m_colour});
    const std::u16string_view text = m_bidiContext.m_text;
    auto tag = m_tags.begin();
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        for (; tag != m_tags.end() && tag->m_tagStart < m_places[i]; ++tag)
            UpdateStyle(*tag, baseFontSize);
        const bool isPair =
            Engine::IsHighSurrogate(text[i]) && i + 1 < text.size() && Engine::IsLowSurrogate(text[i + 1]);
        if (text[i] == u'\n')
            Add(i, U'\n');
        else if (text[i] == CharData::Image && tag != m_tags.begin() && tag[-1].m_contentStart == m_places[i] + 1)
            AddImage(i, SmartTextParser::GetAttributeValue(m_text, tag[-1]));
        else if (!IsHidden(text[i]))
            AddGlyph(i, isPair ? Engine::JoinSurrogates(text[i], text[i + 1]) : text[i]);
        i += isPair ? 1 : 0;
    }
    m_styles.resize(1);
    Add(text.size(), CharData::EndOfText);
}

void SmartTextReader::ReadEllipsis(int baseFontSize)
{
    m_ellipsis.reset();
    if (m_settings.m_horizontalOverflow != HorizontalWrapMode::Ellipsis)
        return;
    if (const auto glyph = GetGlyph(U'…', {m_settings.m_fontStyle, baseFontSize, m_settings.m_colour}))
        m_ellipsis = {0, U'…', baseFontSize, m_settings.m_colour, *glyph};
}

// ---- Tags ----------------------------------------------------------------------------------------------------------

void SmartTextReader::UpdateStyle(const Tag& tag, int baseFontSize)
{
    if (tag.m_mode == TagMode::Closing)
        m_styles.pop_back();
    if (tag.m_mode != TagMode::Opening)
        return;

    Style style = m_styles.back();
    const std::string value = SmartTextParser::GetAttributeValue(m_text, tag);
    switch (tag.m_type)
    {
    case TagType::Bold:
        style.m_fontStyle = FontStyle(int(style.m_fontStyle) | int(FontStyle::Bold));
        break;
    case TagType::Italic:
        style.m_fontStyle = FontStyle(int(style.m_fontStyle) | int(FontStyle::Italic));
        break;
    case TagType::Scale:
        if (const auto factor = ParseFactor(value))
            style.m_fontSize = ScaleSize(*factor, baseFontSize);
        break;
    case TagType::Color:
        if (const auto colour = Engine::ParseHtmlColour(value))
            style.m_colour = Engine::ToColour32(*colour);
        else if (const MasterColourList* palette = MasterColourList::Instance())
        {
            const MasterColour colourOfPalette = palette->GetColour(value);
            style.m_colour = Recolour(style.m_colour, colourOfPalette.m_colour, colourOfPalette.m_overrideAlpha);
        }
        break;
    case TagType::CustomStyle:
        if (const CustomStylesList* styles = CustomStylesList::Instance())
        {
            const CustomStylesList::ResolvedStyle custom = styles->GetStyle(value);
            style = {
                custom.m_fontStyle, ScaleSize(custom.m_fontScale, baseFontSize),
                Recolour(style.m_colour, custom.m_colour, custom.m_overrideAlpha)};
        }
        break;
    default:
        break;
    }
    m_styles.push_back(style);
}

// ---- Characters ----------------------------------------------------------------------------------------------------

CharData& SmartTextReader::Add(std::size_t index, char32_t code)
{
    const Style& style = m_styles.back();
    const bool isEnd = index == m_places.size();
    CharData& character = m_characters.emplace_back(
        CharData{isEnd ? m_text.size() : m_places[index], code, style.m_fontSize, style.m_colour, {}});
    if (m_bidiContext.m_isBidi && !isEnd)
        character.m_level = m_bidiContext.m_embeddingLevels[index];
    return character;
}

std::optional<Glyph> SmartTextReader::GetGlyph(char32_t code, const Style& style) const
{
    if (m_isMeasuring)
        return m_settings.m_font->Measure(code, style.m_fontSize, style.m_fontStyle);
    const Glyph* glyph = m_settings.m_font->GetGlyph(code, style.m_fontSize, style.m_fontStyle);
    return glyph ? std::optional(*glyph) : std::nullopt;
}

void SmartTextReader::AddGlyph(std::size_t index, char32_t code)
{
    if (code == U'\u200B')
    {
        Add(index, code); // Lines may end there whether the font knows it or not.
        return;
    }
    const Style& style = m_styles.back();
    const std::optional<Glyph> glyph = GetGlyph(code == U'\t' ? U' ' : code, style);
    if (!glyph)
        return;
    CharData& character = Add(index, code);
    character.m_glyph = *glyph;
    character.m_glyph.m_advance += float(int(float(style.m_fontSize) * m_settings.m_characterSpacing));
}

void SmartTextReader::AddImage(std::size_t index, std::string_view key)
{
    const AInlineImageSet::InlineImageInfo* image = m_imageSet ? m_imageSet->GetByKey(key) : nullptr;
    if (!image)
        return;
    CharData& character = Add(index, CharData::Image);
    const Engine::Sprite& sprite = *image->m_image;
    const float scale = image->ScaleAt(character.m_size);
    const Engine::Vector2 size = sprite.Size();
    const Engine::Vector4 uv = sprite.OuterUV();
    Glyph& glyph = character.m_glyph;
    glyph.m_minX = scale * (sprite.m_padding.x - size.x * image->m_pivot.x);
    glyph.m_minY = scale * (sprite.m_padding.y - size.y * image->m_pivot.y);
    glyph.m_maxX = glyph.m_minX + scale * sprite.m_textureRect.width;
    glyph.m_maxY = glyph.m_minY + scale * sprite.m_textureRect.height;
    glyph.m_uvMin = {uv.x, uv.y};
    glyph.m_uvMax = {uv.z, uv.w};
    glyph.m_advance = float(
        int(image->GetSpriteWidth(character.m_size)) + int(float(character.m_size) * m_settings.m_characterSpacing));
    character.m_imageTexture = sprite.m_texture ? sprite.m_texture.Get() : &Engine::Texture::White();
    if (!image->m_inheritColour)
        character.m_colour = {255, 255, 255, 255};
}

} // namespace UI
