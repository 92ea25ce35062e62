/*
 * Declares a text graphic that lays itself out from a font, with its size, alignment and overflow
 * as settings. Setters go through Set, except for the font, which also has to move its
 * subscription. Nothing laid out is stored: characters and lines are made afresh for each mesh and
 * each preferred size. Sizes are set in units and laid out in pixels, with PixelsPerUnit between
 * them.
 */
#pragma once

#include "engine/events/Event.h"
#include "engine/fonts/Font.h"
#include "engine/ui/graphics/MaskableGraphic.h"
#include "engine/ui/layout/ILayoutElement.h"
#include "engine/ui/layout/TextAnchor.h"

namespace Engine
{

// Plain text, for what needs neither other scripts' rules nor pictures. It may carry tags:
//
//     <b>bold</b> <i>italic</i> <size=20>larger</size> <color=#05F>blue</color>
class UIText : public MaskableGraphic, public ILayoutElement
{
public:
    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);
    Font* GetFont() const { return m_font.Get(); }
    void SetFont(Font* font);
    int FontSize() const { return m_fontSize; }
    void SetFontSize(int size) { Set(m_fontSize, size); }
    TextAnchor Alignment() const { return m_alignment; }
    void SetAlignment(TextAnchor alignment) { Set(m_alignment, alignment); }

    enum class HorizontalOverflow
    {
        Wrap,
        Overflow
    };
    enum class VerticalOverflow
    {
        Truncate, // Lines that don't fit are left out.
        Overflow
    };

    Texture* MainTexture() override;

    float MinWidth() override { return 0; }
    float PreferredWidth() override;
    float MinHeight() override { return 0; }
    float PreferredHeight() override;

    void OnEnable() override;
    void OnDisable() override;
    static void Describe(TypeBuilder<UIText>& type);

protected:
    void OnPopulateMesh(Mesh& mesh) override;

private:
    // One character of the text with its tags already applied, so later steps need not know about
    // tags.
    struct Character
    {
        char32_t m_character;
        FontStyle m_style;
        int m_size; // In pixels.
        Colour32 m_colour;
    };
    // A range of indices into the characters, with m_end just behind the last one. Both are equal
    // for an empty line.
    struct Line
    {
        std::size_t m_begin;
        std::size_t m_end;
        float m_width = 0;
        float m_height = 0;
    };

    // An equal value changes nothing, so setting the same text each frame costs no new mesh or
    // layout.
    template<class T>
    void Set(T& field, T value)
    {
        if (field == value)
            return;
        field = value;
        SetVerticesDirty();
        SetLayoutDirty();
    }

    float PixelsPerUnit() const;
    std::vector<Character> Characters() const;
    void RequestGlyphs(const std::vector<Character>& characters);
    // In pixels; without a width nothing wraps.
    std::vector<Line> Lines(const std::vector<Character>& characters, float width);
    float HeightOf(const std::vector<Line>& lines) const;
    void AddLine(Mesh& mesh, std::span<const Character> characters, Vector2 pen) const;
    void TrackFont();

    std::string m_text;
    Ref<Font> m_font;
    int m_fontSize = 14;
    FontStyle m_fontStyle = FontStyle::Normal;
    TextAnchor m_alignment = TextAnchor::UpperLeft;
    HorizontalOverflow m_horizontalOverflow = HorizontalOverflow::Wrap;
    VerticalOverflow m_verticalOverflow = VerticalOverflow::Truncate;
    float m_lineSpacing = 1;
    bool m_richText = true;

    // Held only while the text is enabled and has a font, since its callback uses this object.
    Subscription<> m_textureRebuilt;
    // True while RequestGlyphs runs, so that rebuilds it causes itself are ignored.
    bool m_isRequesting = false;
};
constexpr auto EnumNames(UIText::HorizontalOverflow)
{
    return NamesBetween<UIText::HorizontalOverflow::Wrap, UIText::HorizontalOverflow::Overflow>();
}
constexpr auto EnumNames(UIText::VerticalOverflow)
{
    return NamesBetween<UIText::VerticalOverflow::Truncate, UIText::VerticalOverflow::Overflow>();
}

} // namespace Engine
