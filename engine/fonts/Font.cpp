#include "engine/fonts/Font.h"

#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/Values.h"
#include "engine/text/Utf16.h"
#include "engine/time/Clock.h"

namespace Engine
{

namespace
{

constexpr int LargestTextureSize = 2048;
constexpr int Gap = 1; // Between glyphs, so that none shows a part of its neighbour.

const RegisteredType<Font> s_type;
const ApplicationState<std::shared_ptr<const FontSource>> s_source;

std::uint64_t KeyOf(char32_t character, int size, FontStyle style)
{
    return std::uint64_t(character) << 32 | std::uint64_t(std::uint32_t(size)) << 2 | std::uint64_t(style);
}

Glyph BoxOf(const DrawnGlyph& drawn)
{
    return {
        .m_advance = drawn.m_advance,
        .m_minX = float(drawn.m_left),
        .m_maxX = float(drawn.m_left + drawn.m_width),
        .m_minY = float(drawn.m_bottom),
        .m_maxY = float(drawn.m_bottom + drawn.m_height),
        .m_uvMin = {},
        .m_uvMax = {}};
}

char32_t TakeCodePoint(std::u16string_view& text)
{
    const char32_t unit = text[0];
    const bool isPair = IsHighSurrogate(unit) && text.size() > 1 && IsLowSurrogate(text[1]);
    const char32_t character = isPair ? JoinSurrogates(unit, text[1]) : unit;
    text.remove_prefix(isPair ? 2 : 1);
    return character;
}

} // namespace

void SetFontSource(std::shared_ptr<const FontSource> source)
{
    *s_source = std::move(source);
}

void Font::Describe(TypeBuilder<Font>& type)
{
    type.Base<Asset>();
    type.Field<&Font::m_faceNames>("m_faces");
    type.Fields<&Font::m_fontSize, &Font::m_isDynamic, &Font::m_firstTextureSize>();
}

// ---- Faces ---------------------------------------------------------------------------------------------------------

const std::vector<std::unique_ptr<FontFace>>& Font::Faces()
{
    if (!m_faces.empty())
        return m_faces;
    if (!*s_source)
        *s_source = std::make_shared<FontSource>();
    for (const std::string& name : m_faceNames)
    {
        if (auto face = (*s_source)->Open(name))
            m_faces.push_back(std::move(face));
        else
            Console::Current().Write(MessageType::Warning, "There is no font " + name, this);
    }
    if (m_faces.empty())
        m_faces.push_back(FontSource().Open(""));
    return m_faces;
}

const FontFace* Font::FaceOf(char32_t character)
{
    for (const auto& face : Faces())
        if (face->HasCharacter(character))
            return face.get();
    return nullptr;
}

float Font::Ascent()
{
    return Faces().front()->Ascent() * float(m_fontSize);
}

float Font::LineHeight()
{
    return Faces().front()->LineHeight() * float(m_fontSize);
}

bool Font::HasCharacter(char32_t character)
{
    return FaceOf(character) != nullptr;
}

// ---- Glyphs --------------------------------------------------------------------------------------------------------

void Font::RequestCharacters(std::u16string_view text, int size, FontStyle style)
{
    unsigned before;
    do // When the texture starts anew on the way, the first ones have to come back.
    {
        before = m_timesRebuilt;
        for (std::u16string_view rest = text; !rest.empty();)
            GetGlyph(TakeCodePoint(rest), size, style);
    } while (m_timesRebuilt != before);
}

const Glyph* Font::GetGlyph(char32_t character, int size, FontStyle style)
{
    FixStyle(size, style);
    const std::uint64_t key = KeyOf(character, size, style);
    if (const auto known = m_glyphs.find(key); known != m_glyphs.end())
        return &known->second;
    if (!Draw(character, size, style))
        return nullptr;
    const Glyph glyph = Place(m_drawn.extract(key).mapped());
    return &m_glyphs.emplace(key, glyph).first->second;
}

std::optional<Glyph> Font::Measure(char32_t character, int size, FontStyle style)
{
    FixStyle(size, style);
    if (const auto known = m_glyphs.find(KeyOf(character, size, style)); known != m_glyphs.end())
        return known->second;
    const DrawnGlyph* drawn = Draw(character, size, style);
    return drawn ? std::optional(BoxOf(*drawn)) : std::nullopt;
}

void Font::FixStyle(int& size, FontStyle& style) const
{
    if (m_isDynamic)
        return;
    size = m_fontSize;
    style = FontStyle::Normal;
}

const DrawnGlyph* Font::Draw(char32_t character, int size, FontStyle style)
{
    constexpr std::size_t MostDrawn = 1000; // Most that were only measured are never seen.

    const std::uint64_t key = KeyOf(character, size, style);
    if (const auto known = m_drawn.find(key); known != m_drawn.end())
        return &known->second;
    const FontFace* face = FaceOf(character);
    if (!face || size <= 0)
        return nullptr;
    if (m_drawn.size() == MostDrawn)
        m_drawn.clear();
    return &m_drawn.emplace(key, face->Draw(character, size, style)).first->second;
}

Glyph Font::Place(const DrawnGlyph& drawn)
{
    Glyph glyph = BoxOf(drawn);
    if (drawn.m_coverage.empty())
        return glyph; // Nothing to see.

    int left = 0;
    int bottom = 0;
    while (!FindRoom(drawn.m_width, drawn.m_height, left, bottom))
        if (std::max(drawn.m_width, drawn.m_height) > LargestTextureSize || !Grow())
            return {.m_advance = drawn.m_advance}; // It isn't shown.
    Image& pixels = GetTexture().ChangePixels(left, bottom, drawn.m_width, drawn.m_height);
    for (int y = 0; y < drawn.m_height; ++y)
        for (int x = 0; x < drawn.m_width; ++x)
            pixels.Pixel(left + x, bottom + y).a = drawn.m_coverage[std::size_t(y * drawn.m_width + x)];
    const auto toUV = [&](int x, int y) {
        return Vector2{float(x) / float(pixels.Width()), float(y) / float(pixels.Height())};
    };
    glyph.m_uvMin = toUV(left, bottom);
    glyph.m_uvMax = toUV(left + drawn.m_width, bottom + drawn.m_height);
    return glyph;
}

// ---- The texture ---------------------------------------------------------------------------------------------------

Texture& Font::GetTexture()
{
    if (!m_texture)
        m_texture = &Texture::Create(Image(m_firstTextureSize, m_firstTextureSize, {255, 255, 255, 0}));
    return *m_texture;
}

bool Font::FindRoom(int width, int height, int& left, int& bottom)
{
    const Texture& texture = GetTexture();
    if (m_rowLeft + width > texture.Width())
    {
        m_rowBottom += m_rowHeight + Gap;
        m_rowLeft = 0;
        m_rowHeight = 0;
    }
    if (m_rowBottom + height > texture.Height())
        return false;
    left = m_rowLeft;
    bottom = m_rowBottom;
    m_rowLeft += width + Gap;
    m_rowHeight = std::max(m_rowHeight, height);
    return true;
}

// A larger texture, and then an empty one. Either way all characters come anew. The largest starts anew once a frame:
// texts that together have no room in it would go on without an end.
bool Font::Grow()
{
    const int size = std::min(GetTexture().Width() * 2, LargestTextureSize);
    const int frame = Clock::Current().FrameCount();
    if (size == GetTexture().Width() && std::exchange(m_lastStart, frame) == frame)
    {
        if (!std::exchange(m_isTooSmall, true))
            Console::Current().Write(MessageType::Warning, "Not all letters have room in the font's texture", this);
        return false;
    }
    m_texture->SetPixels(Image(size, size, {255, 255, 255, 0}));
    m_glyphs.clear();
    m_rowLeft = m_rowBottom = m_rowHeight = 0;
    ++m_timesRebuilt;
    m_textureRebuilt.Raise();
    return true;
}

} // namespace Engine
