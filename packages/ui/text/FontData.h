#pragma once

#include "engine/fonts/Font.h"
#include "engine/ui/graphics/UIText.h"

#include <string>

namespace UI
{

// What becomes of lines that are longer than their box is wide.
enum class HorizontalWrapMode
{
    Wrap,
    Overflow,
    Clip,    // What doesn't fit is left out.
    Ellipsis // The same, with "…" in its place.
};
constexpr auto EnumNames(HorizontalWrapMode)
{
    return Engine::NamesBetween<HorizontalWrapMode::Wrap, HorizontalWrapMode::Ellipsis>();
}

using VerticalWrapMode = Engine::UIText::VerticalOverflow;

// How a text is set, as scenes say it.
struct FontData
{
    std::string m_globalFont;         // A key of the GlobalFontList.
    Engine::Ref<Engine::Font> m_font; // Without such a key.
    int m_fontSize = 14;
    Engine::FontStyle m_fontStyle = Engine::FontStyle::Normal;
    bool m_bestFit = false; // The largest size between these two that fits.
    int m_minSize = 10;
    int m_maxSize = 40;
    bool m_alignByGeometry = false; // By what is seen, not by the room that letters take.
    Engine::TextAnchor m_alignment = Engine::TextAnchor::UpperLeft;
    bool m_richText = true;
    HorizontalWrapMode m_horizontalOverflow = HorizontalWrapMode::Wrap;
    VerticalWrapMode m_verticalOverflow = VerticalWrapMode::Truncate;
    float m_lineSpacing = 1;
    float m_characterSpacing = 0; // A fraction of the size.
    // Wraps narrower rather than to leave a last line shorter than this fraction of the box.
    bool m_unruntWordFit = false;
    float m_unruntRatio = 0.2F;

    bool operator==(const FontData&) const = default;
    void Visit(Engine::Archive& archive);
};

} // namespace UI
