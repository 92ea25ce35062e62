/*
 * Lays out text and makes a quad for each visible glyph. Characters strips the tags and gives
 * every character its own style, size and colour; RequestGlyphs has the font prepare them; Lines
 * breaks them into rows; AddLine places the quads. All of this is measured in screen pixels, and
 * only the end of OnPopulateMesh and the preferred sizes return to units. The font's texture can
 * be rebuilt for other users too, so an enabled text listens for that and has its mesh made anew.
 */
#include "engine/ui/graphics/UIText.h"

#include "engine/objects/Values.h"
#include "engine/text/HtmlColour.h"
#include "engine/text/ParseInteger.h"
#include "engine/text/Utf16.h"
#include "engine/ui/canvas/Canvas.h"

#include <algorithm>

namespace Engine
{

namespace
{
const RegisteredType<UIText> s_type;
} // namespace

void UIText::Describe(TypeBuilder<UIText>& type)
{
    type.Base<MaskableGraphic>();
    type.Fields<
        &UIText::m_text, &UIText::m_font, &UIText::m_fontSize, &UIText::m_fontStyle, &UIText::m_alignment,
        &UIText::m_horizontalOverflow, &UIText::m_verticalOverflow, &UIText::m_lineSpacing, &UIText::m_richText>();
    type.Method<&UIText::SetText>("SetText");
}

void UIText::SetText(std::string text)
{
    Set(m_text, std::move(text));
}

void UIText::SetFont(Font* font)
{
    if (m_font.Get() == font)
        return;
    m_font = font;
    // The old font's subscription has to go, or its rebuilds would go on marking this text.
    TrackFont();
    SetAllDirty();
}

// ---- The font ------------------------------------------------------------------------------------------------------

Texture* UIText::MainTexture()
{
    return m_font ? &m_font->GetTexture() : MaskableGraphic::MainTexture();
}

// Drops the former subscription first, so it can be called again at any time without listening
// twice. A disabled text doesn't listen; OnEnable catches up.
void UIText::TrackFont()
{
    m_textureRebuilt.Reset();
    if (m_font && IsActiveAndEnabled())
        m_textureRebuilt = {
            m_font->m_textureRebuilt, [this]
            {
                // A rebuild caused by this text's own request needs no new mesh, since the UVs are
                // read only after the requests are done.
                if (!m_isRequesting)
                    SetVerticesDirty();
            }};
}

void UIText::OnEnable()
{
    // The base comes first, because TrackFont subscribes only if the component counts as active
    // and enabled.
    MaskableGraphic::OnEnable();
    TrackFont();
}

void UIText::OnDisable()
{
    m_textureRebuilt.Reset();
    MaskableGraphic::OnDisable();
}

float UIText::PixelsPerUnit() const
{
    const Canvas* canvas = GetCanvas();
    return canvas && canvas->ScaleFactor() > 0 ? canvas->ScaleFactor() : 1;
}

// ---- Characters ----------------------------------------------------------------------------------------------------

std::vector<UIText::Character> UIText::Characters() const
{
    const float scale = PixelsPerUnit();
    // Cuts off fractions: size 15 at a scale of 1.5 is 22.5 and becomes 22.
    const auto inPixels = [scale](int size) { return int(float(size) * scale); };
    struct Tag
    {
        std::string_view m_name;
        Character m_before;
    };
    // The names are views into m_text, which doesn't change while this runs.
    std::vector<Tag> open;
    Character current{0, m_fontStyle, inPixels(m_fontSize), ToColour32(GetColour())};

    // Applies the tag that the text begins with. What is none, or closes what isn't open, stays text.
    const auto takeTag = [&](std::string_view& text)
    {
        const std::size_t end = text.find('>');
        if (!m_richText || text[0] != '<' || end == std::string_view::npos)
            return false;
        std::string_view tag = text.substr(1, end - 1);
        if (tag.starts_with('/'))
        {
            // Only the innermost open tag can be closed. In "<b><i>x</b>" the last tag stays
            // visible as text, because "i" is still open.
            if (open.empty() || open.back().m_name != tag.substr(1))
                return false;
            // Brings back everything from before the tag, so nested sizes and colours need no
            // undoing of their own.
            current = open.back().m_before;
            open.pop_back();
            text.remove_prefix(end + 1);
            return true;
        }

        const Character before = current;
        const std::string_view name = tag.substr(0, tag.find('='));
        // A tag without "=" has no value; the minimum keeps the start within the tag, which gives
        // an empty view.
        const std::string_view value = tag.substr(std::min(tag.size(), name.size() + 1));
        const auto size = ParseInteger<int>(value);
        const auto colour = ParseHtmlColour(value);
        // Styles add up, so italic within bold is both. A size or colour whose value can't be
        // parsed falls through to the end and stays text.
        if (name == "b" || name == "i")
            current.m_style = FontStyle(int(current.m_style) | int(name == "b" ? FontStyle::Bold : FontStyle::Italic));
        else if (name == "size" && size)
            current.m_size = inPixels(*size);
        else if (name == "color" && colour)
            current.m_colour = ToColour32(*colour);
        else
            return false;
        open.push_back({name, before});
        text.remove_prefix(end + 1);
        return true;
    };

    std::vector<Character> characters;
    // Enough for the longest case, as a character takes at least one byte.
    characters.reserve(m_text.size());
    for (std::string_view text = m_text; !text.empty();)
    {
        // When this fails on a "<", that character alone is taken as text, and the search for tags
        // goes on right behind it.
        if (takeTag(text))
            continue;
        current.m_character = TakeCodePoint(text);
        // Dropped so that "\r\n" counts as one line break.
        if (current.m_character != U'\r')
            characters.push_back(current);
    }
    return characters;
}

// Asks for runs of equal size and style, as one request covers only one of each. "ab" in 14 and
// "c" in 20 make two requests; a change of colour makes none.
void UIText::RequestGlyphs(const std::vector<Character>& characters)
{
    m_isRequesting = true;
    std::u16string run;
    for (std::size_t i = 0; i < characters.size(); ++i)
    {
        const Character& character = characters[i];
        // The font takes UTF-16, where characters above 0xFFFF need two units: U+1F600 becomes
        // D83D DE00.
        if (character.m_character > 0xFFFF)
            run += HighSurrogate(character.m_character);
        run += character.m_character > 0xFFFF ? LowSurrogate(character.m_character) : char16_t(character.m_character);
        const bool ends = i + 1 == characters.size() || characters[i + 1].m_size != character.m_size ||
                          characters[i + 1].m_style != character.m_style;
        if (ends)
        {
            m_font->RequestCharacters(run, character.m_size, character.m_style);
            run.clear();
        }
    }
    m_isRequesting = false;
}

// ---- Lines ---------------------------------------------------------------------------------------------------------

std::vector<UIText::Line> UIText::Lines(const std::vector<Character>& characters, float width)
{
    // Line height for a character size of 1: a font with lines of 18 at size 16 gives 1.125, so
    // characters of 32 pixels need 36.
    const float lineHeight = m_font->LineHeight() / float(m_font->FontSize());
    // Begins with the height of the text's own size, so that an empty line takes up room as well.
    const Line empty{0, 0, 0, lineHeight * float(m_fontSize) * PixelsPerUnit()};
    std::vector<Line> lines;
    Line line = empty;
    Line upToSpace; // Where the line may break, and where the next one begins then; 0 for nowhere.
    std::size_t behindSpace = 0;
    // Closes a line and returns the index to go on from, which may lie before the current one.
    const auto end = [&](const Line& ended, std::size_t next)
    {
        lines.push_back(ended);
        line = empty;
        line.m_begin = line.m_end = next;
        behindSpace = 0;
        return next;
    };

    for (std::size_t i = 0; i < characters.size();)
    {
        const Character& character = characters[i];
        if (character.m_character == U'\n')
        {
            i = end(line, i + 1);
            continue;
        }
        const Glyph* glyph = m_font->GetGlyph(character.m_character, character.m_size, character.m_style);
        const float advance = glyph ? glyph->m_advance : 0;
        if (character.m_character == U' ')
        {
            // Saved before the space is added, so a break here leaves it out of the line and its
            // width.
            upToSpace = line;
            behindSpace = i + 1;
        }
        else if (width > 0 && line.m_width + advance > width && line.m_end > line.m_begin)
        {
            // Goes back to the last space, or cuts a word that has none before it. With a width of
            // 50 and advances of 10, "abc def" overflows at "e", keeps "abc" with 30 and measures
            // again from "d". A line holds at least one character before it is cut, so a very
            // narrow width can't loop forever.
            i = behindSpace > 0 ? end(upToSpace, behindSpace) : end(line, i);
            continue;
        }
        line.m_end = ++i;
        line.m_width += advance;
        line.m_height = std::max(line.m_height, lineHeight * float(character.m_size));
    }
    // Added even when empty, so the result has at least one line, which HeightOf and
    // PreferredWidth rely on.
    lines.push_back(line);
    return lines;
}

// The spacing applies to every line but the first: three lines of 20 with a spacing of 1.5 need 20
// + 30 + 30 = 80. There must be a line.
float UIText::HeightOf(const std::vector<Line>& lines) const
{
    float height = lines.front().m_height;
    for (const Line& line : std::span(lines).subspan(1))
        height += line.m_height * m_lineSpacing;
    return height;
}

float UIText::PreferredWidth()
{
    if (!m_font)
        return 0;
    const std::vector<Line> lines = Lines(Characters(), 0);
    // Rounded up so that the text doesn't wrap for lack of a fraction: 101 pixels at a scale of 2
    // are 50.5 units and become 51.
    return std::ceil(std::ranges::max(lines, {}, &Line::m_width).m_width / PixelsPerUnit());
}

float UIText::PreferredHeight()
{
    if (!m_font)
        return 0;
    const float scale = PixelsPerUnit();
    // Wraps at the width the rectangle has now, so the height is only right once the width is
    // settled.
    const float width = m_horizontalOverflow == HorizontalOverflow::Wrap ? GetRectTransform().Size().x * scale : 0;
    return HeightOf(Lines(Characters(), width)) / scale;
}

void UIText::OnPopulateMesh(Mesh& mesh)
{
    if (!m_font)
        return;
    const float scale = PixelsPerUnit();
    const Rect rect = GetRectTransform().GetRect();
    const std::vector<Character> characters = Characters();
    // Has to come before Lines and AddLine, which look up the glyphs' advances and UVs.
    RequestGlyphs(characters);
    std::vector<Line> lines =
        Lines(characters, m_horizontalOverflow == HorizontalOverflow::Wrap ? rect.width * scale : 0);
    if (m_verticalOverflow == VerticalOverflow::Truncate)
        while (!lines.empty() && HeightOf(lines) > rect.height * scale + 0.01F)
            lines.pop_back();
    if (lines.empty())
        return;

    const float ascent = m_font->Ascent() / m_font->LineHeight();
    const float spare = rect.height * scale - HeightOf(lines);
    // Whole pixels keep glyphs sharp. With a top at 100, 60 to spare, a fraction of 0.5, and an
    // ascent of 0.8 in a first line of 20, the baseline is 100 - 30 - 16 = 54.
    float baseline = rect.YMax() * scale - std::floor(spare * FractionOf(m_alignment, 1)) - ascent * lines[0].m_height;
    for (std::size_t i = 0; i < lines.size(); ++i)
    {
        const Line& line = lines[i];
        if (i > 0)
            baseline -= line.m_height * m_lineSpacing;
        const float left =
            rect.x * scale + std::floor((rect.width * scale - line.m_width) * FractionOf(m_alignment, 0));
        AddLine(mesh, std::span(characters).subspan(line.m_begin, line.m_end - line.m_begin), {left, baseline});
    }
    const Vector2 corner{rect.x, rect.y};
    const Vector2 toPixels = PixelAdjustPoint(corner) - corner;
    // Takes every vertex in the mesh to be in pixels, so nothing in units may be added before. The
    // shift moves the whole text by as much as its corner moves when it is aligned to pixels.
    for (Vertex& vertex : mesh.m_vertices)
        vertex.m_position = {vertex.m_position.x / scale + toPixels.x, vertex.m_position.y / scale + toPixels.y, 0};
}

void UIText::AddLine(Mesh& mesh, std::span<const Character> characters, Vector2 pen) const
{
    for (const Character& character : characters)
    {
        const Glyph* glyph = m_font->GetGlyph(character.m_character, character.m_size, character.m_style);
        // Lines counts no advance for a missing glyph either, so measured and drawn widths agree.
        if (!glyph)
            continue;
        const Rect place{
            pen.x + glyph->m_minX, pen.y + glyph->m_minY, glyph->m_maxX - glyph->m_minX, glyph->m_maxY - glyph->m_minY};
        // Glyphs without a width, such as spaces, draw nothing but still move the pen.
        if (place.width > 0)
            AddQuad(
                mesh, place, {glyph->m_uvMin.x, glyph->m_uvMin.y, glyph->m_uvMax.x, glyph->m_uvMax.y},
                character.m_colour);
        pen.x += glyph->m_advance;
    }
}

} // namespace Engine
