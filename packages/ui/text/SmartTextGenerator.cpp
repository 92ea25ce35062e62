#include "packages/ui/text/SmartTextGenerator.h"

#include <algorithm>
#include <limits>

namespace UI
{

using Engine::Vector2;

namespace
{

// Carets stand there at a line's end.
constexpr float MarkerWidth = 2;

} // namespace

// ---- What is known already -----------------------------------------------------------------------------------------

void SmartTextGenerator::HandleTextAndSettingsChanged(
    const std::string& text, const SmartTextGenerationSettings& settings, const AInlineImageSet* imageSet)
{
    if (text == m_text && settings == m_settings && imageSet == m_imageSet.Get())
        return;
    Invalidate();
    m_text = text;
    m_settings = settings;
    m_imageSet = imageSet;
    m_reader.SetText(text, settings, imageSet);
}

void SmartTextGenerator::Invalidate()
{
    m_geometryIsCached = false;
    m_preferredSize.reset();
}

// ---- Measuring -----------------------------------------------------------------------------------------------------

float SmartTextGenerator::InPixels(float fontSizes) const
{
    return fontSizes * m_settings.m_font->LineHeight() / float(m_settings.m_font->FontSize());
}

float SmartTextGenerator::GetPreferredWidth(
    const std::string& text, const SmartTextGenerationSettings& settings, const AInlineImageSet* imageSet)
{
    HandleTextAndSettingsChanged(text, settings, imageSet);
    CalculateDimension();
    return m_preferredSize->x;
}

float SmartTextGenerator::GetPreferredHeight(
    const std::string& text, const SmartTextGenerationSettings& settings, const AInlineImageSet* imageSet)
{
    HandleTextAndSettingsChanged(text, settings, imageSet);
    CalculateDimension();
    return m_preferredSize->y;
}

void SmartTextGenerator::CalculateDimension()
{
    if (!m_preferredSize)
        m_preferredSize = m_settings.m_font ? MeasureAt(m_settings.m_fontSize) : Vector2();
}

Vector2 SmartTextGenerator::MeasureAt(int fontSize)
{
    m_characters = m_reader.Measure(fontSize);
    SmartTextLines::Split(m_characters, m_lines);
    const float width = std::ranges::max(m_lines, {}, &SmartTextLine::m_width).m_width;
    if (m_settings.m_horizontalOverflow == HorizontalWrapMode::Wrap)
        SmartTextLines::Wrap(m_characters, m_settings.m_generationExtents.x, m_lines);
    return {width, InPixels(SmartTextLines::HeightOf(m_lines, m_settings.m_lineSpacing))};
}

// ---- Fitting -------------------------------------------------------------------------------------------------------

int SmartTextGenerator::CalculateBestFitFontSize()
{
    const int smallest = m_settings.m_resizeTextMinSize;
    const int largest = m_settings.m_resizeTextMaxSize;
    if (m_settings.m_horizontalOverflow == HorizontalWrapMode::Overflow)
    {
        const int middle = (smallest + largest + 1) / 2;
        const Vector2 size = MeasureAt(middle);
        const Vector2 box = m_settings.m_generationExtents;
        if (size.x <= 0 || size.y <= 0)
            return largest;
        return int(std::min(float(largest), std::min(box.x / size.x, box.y / size.y) * float(middle)));
    }

    // Most texts fit, and each size that is tried has its letters drawn, if not kept.
    if (FitsAt(largest))
        return largest;
    int best = smallest;
    for (int low = smallest, high = largest - 1; low <= high;)
    {
        const int middle = (low + high) / 2;
        if (FitsAt(middle))
        {
            best = middle;
            low = middle + 1;
        }
        else
            high = middle - 1;
    }
    return best;
}

bool SmartTextGenerator::FitsAt(int fontSize)
{
    m_characters = m_reader.Measure(fontSize);
    return SmartTextLines::Wrap(m_characters, m_settings.m_generationExtents.x, m_lines) &&
           SmartTextLines::Fits(
               InPixels(SmartTextLines::HeightOf(m_lines, m_settings.m_lineSpacing)), m_settings.m_generationExtents.y);
}

// The widest one, down by the smallest letter, at which no paragraph's last line is too short.
float SmartTextGenerator::CalculateUnruntWidth()
{
    const float box = m_settings.m_generationExtents.x;
    int step = std::numeric_limits<int>::max();
    for (const CharData& character : m_characters)
        if (character.m_glyph.m_advance >= 1)
            step = std::min(step, int(character.m_glyph.m_advance));
    const float narrowest = std::floor(box * (1 - m_settings.m_unruntRatio));
    if (step == std::numeric_limits<int>::max() || !std::isfinite(box) || narrowest >= std::floor(box))
        return box;

    for (float width = std::floor(box);; width -= float(step))
    {
        SmartTextLines::Wrap(m_characters, width, m_lines);
        float shortest = box;
        for (std::size_t i = 0; i < m_lines.size(); ++i)
        {
            const bool isLast = i + 1 == m_lines.size() || m_lines[i + 1].m_width == 0;
            if (isLast && m_lines[i].m_width > 0)
                shortest = std::min(shortest, m_lines[i].m_width);
        }
        if (shortest > box * m_settings.m_unruntRatio || width - float(step) <= narrowest)
            return width;
    }
}

// ---- Drawing -------------------------------------------------------------------------------------------------------

void SmartTextGenerator::Populate(
    const std::string& text, const SmartTextGenerationSettings& settings, const AInlineImageSet* imageSet)
{
    HandleTextAndSettingsChanged(text, settings, imageSet);
    if (std::exchange(m_geometryIsCached, true))
        return;
    ClearOutput();
    if (!m_settings.m_font)
        return;
    m_fontSize = m_settings.m_resizeTextForBestFit ? CalculateBestFitFontSize() : m_settings.m_fontSize;
    BreakLines();
    DrawLines();
}

void SmartTextGenerator::ClearOutput()
{
    m_computedDimension = {};
    m_verts.clear();
    m_images.clear();
    m_charCount = 0;
    m_inputFieldLines.clear();
    m_inputFieldChars.clear();
    m_renderToVisible.clear();
    m_rawToVisible.clear();
}

void SmartTextGenerator::BreakLines()
{
    m_characters = m_reader.Read(m_fontSize);
    m_isWhole = true;
    const float width = m_settings.m_generationExtents.x;
    switch (m_settings.m_horizontalOverflow)
    {
    case HorizontalWrapMode::Wrap:
    {
        const bool isUnrunt = m_settings.m_unruntWordFit && !m_settings.m_resizeTextForBestFit;
        m_isWhole = SmartTextLines::Wrap(m_characters, isUnrunt ? CalculateUnruntWidth() : width, m_lines);
        break;
    }
    case HorizontalWrapMode::Overflow:
        SmartTextLines::Split(m_characters, m_lines);
        break;
    case HorizontalWrapMode::Clip:
    case HorizontalWrapMode::Ellipsis:
        SmartTextLines::Cut(m_characters, width, m_reader.Ellipsis(), m_lines);
        break;
    }

    const auto height = [this] { return InPixels(SmartTextLines::HeightOf(m_lines, m_settings.m_lineSpacing)); };
    if (m_settings.m_verticalOverflow == VerticalWrapMode::Truncate)
        while (!m_lines.empty() && !SmartTextLines::Fits(height(), m_settings.m_generationExtents.y))
        {
            m_lines.pop_back();
            m_isWhole = false;
        }
}

void SmartTextGenerator::DrawLines()
{
    Engine::Font& font = *m_settings.m_font;
    const Vector2 box = m_settings.m_generationExtents;
    const float scale = float(m_fontSize) / float(font.FontSize());
    const float ascent = scale * font.Ascent();
    const float descent = scale * font.LineHeight() - ascent;
    m_computedDimension.y = InPixels(SmartTextLines::HeightOf(m_lines, m_settings.m_lineSpacing));
    const float spare = box.y - m_computedDimension.y;
    float baseline = box.y * (1 - m_settings.m_pivot.y) - ascent -
                     std::floor(spare * Engine::FractionOf(m_settings.m_textAnchor, 1));
    for (const SmartTextLine& line : m_lines)
    {
        const float height = InPixels(line.m_height);
        if (&line != &m_lines.front())
            baseline -= height * m_settings.m_lineSpacing;
        m_computedDimension.x = std::max(m_computedDimension.x, line.m_width);
        const std::size_t start = m_charCount;
        DrawLine(line, baseline);
        if (m_settings.m_cacheForInputField)
            m_inputFieldLines.push_back(
                {start, m_charCount, baseline - descent, baseline - descent + height, line.m_hasMarker});
    }
    if (m_settings.m_cacheForInputField)
        m_rawToVisible.resize(m_reader.TextLength() + 1, m_charCount > 0 ? m_charCount - 1 : 0);
}

void SmartTextGenerator::DrawLine(const SmartTextLine& line, float baseline)
{
    const std::size_t count = line.m_end - line.m_begin + (line.m_hasMarker ? 1 : 0);
    const std::span<CharData> characters = m_characters.subspan(line.m_begin, count);
    if (line.m_hasMarker)
    {
        characters.back().m_glyph = {};
        characters.back().m_glyph.m_advance = MarkerWidth;
    }
    GenerateDisplayOrder(characters);

    const bool isForInputField = m_settings.m_cacheForInputField;
    if (isForInputField)
        m_inputFieldChars.resize(m_charCount + count);
    float x = StartOf(line, characters);
    for (const auto [index, isRTL] : m_displayOrder)
    {
        const CharData& character = characters[index];
        const Engine::Glyph& glyph = character.m_glyph;
        const float next = x + glyph.m_advance;
        // A picture has its room behind it, which is on the left then.
        const float room = isRTL && character.m_imageTexture ? glyph.m_advance - glyph.m_maxX - glyph.m_minX : 0;
        AddVerts(character, {x + room, std::round(baseline)}, m_charCount + index);
        if (isForInputField)
        {
            m_inputFieldChars[m_charCount + index] = {character.m_charIndex, m_renderToVisible.size(), isRTL, x, next};
            m_renderToVisible.push_back(m_charCount + index);
        }
        x = next;
    }
    for (std::size_t i = 0; isForInputField && i < count; ++i)
        m_rawToVisible.resize(characters[i].m_charIndex + 1, m_charCount + i);
    m_charCount += count;
}

void SmartTextGenerator::GenerateDisplayOrder(std::span<const CharData> characters)
{
    m_levels.clear();
    for (const CharData& character : characters)
        m_levels.push_back(character.m_level);
    // Blanks at the line's end go with the paragraph.
    const bool isRTL = !characters.empty() && m_reader.IsBaseDirectionRTL(characters.front().m_charIndex);
    for (std::size_t i = characters.size(); i > 0; --i)
    {
        if (!characters[i - 1].IsBreak() && !characters[i - 1].EndsParagraph())
            break;
        m_levels[i - 1] = isRTL ? 1 : 0;
    }
    BidiLineReordering::ResolveDisplayOrder(m_levels, m_displayOrder);
}

// The pen's first place.
float SmartTextGenerator::StartOf(const SmartTextLine& line, std::span<const CharData> characters) const
{
    const float box = m_settings.m_generationExtents.x;
    const float left = -m_settings.m_pivot.x * box;
    const float fraction = Engine::FractionOf(m_settings.m_textAnchor, 0);
    if (line.m_begin == line.m_end)
        return std::floor(left + box * fraction);

    // From right to left the marker comes first, and has its room before the letters.
    const std::size_t marker = line.m_hasMarker ? characters.size() - 1 : characters.size();
    const bool startsWithMarker = m_displayOrder.front().m_index == marker;
    const float before = startsWithMarker ? MarkerWidth : 0;
    if (!m_settings.m_alignByGeometry)
        return std::floor(left + (box - line.m_width) * fraction) - before;
    const bool endsWithMarker = m_displayOrder.back().m_index == marker;
    const Engine::Glyph& first = characters[m_displayOrder[startsWithMarker ? 1 : 0].m_index].m_glyph;
    const Engine::Glyph& last =
        characters[m_displayOrder[m_displayOrder.size() - (endsWithMarker ? 2 : 1)].m_index].m_glyph;
    const float seen = line.m_width - first.m_minX - (last.m_advance - last.m_maxX);
    return std::floor(left + (box - seen) * fraction) - first.m_minX - before;
}

void SmartTextGenerator::AddVerts(const CharData& character, Vector2 pen, std::size_t visibleIndex)
{
    const Engine::Glyph& glyph = character.m_glyph;
    if (glyph.m_minX == glyph.m_maxX)
        return;
    const auto corner = [&](float x, float y, float u, float v)
    {
        Engine::Vertex vertex;
        vertex.m_position = {pen.x + x, pen.y + y, 0};
        vertex.m_colour = character.m_colour;
        vertex.m_uv = {u, v};
        vertex.m_uv1 = {float(visibleIndex), 0};
        return vertex;
    };
    const std::array corners{
        corner(glyph.m_minX, glyph.m_maxY, glyph.m_uvMin.x, glyph.m_uvMax.y),
        corner(glyph.m_maxX, glyph.m_maxY, glyph.m_uvMax.x, glyph.m_uvMax.y),
        corner(glyph.m_maxX, glyph.m_minY, glyph.m_uvMax.x, glyph.m_uvMin.y),
        corner(glyph.m_minX, glyph.m_minY, glyph.m_uvMin.x, glyph.m_uvMin.y)};
    if (character.m_imageTexture)
        m_images.push_back({character.m_imageTexture, corners});
    else
        m_verts.insert(m_verts.end(), corners.begin(), corners.end());
}

} // namespace UI
