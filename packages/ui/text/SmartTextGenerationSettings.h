#pragma once

#include "packages/localisation/LanguageDetails.h"
#include "packages/ui/text/FontData.h"

namespace UI
{

// All that decides how a text looks, in pixels.
struct SmartTextGenerationSettings
{
    Engine::Font* m_font = nullptr;
    int m_fontSize = 0;
    Engine::FontStyle m_fontStyle = Engine::FontStyle::Normal;
    Engine::Colour32 m_colour;
    bool m_richText = true;
    Localisation::BidiMode m_bidiMode = Localisation::BidiMode::Off;
    float m_characterSpacing = 0;
    float m_lineSpacing = 1;

    // The box, and the place in it that is the origin.
    Engine::Vector2 m_generationExtents;
    Engine::Vector2 m_pivot;
    Engine::TextAnchor m_textAnchor = Engine::TextAnchor::UpperLeft;
    bool m_alignByGeometry = false;
    HorizontalWrapMode m_horizontalOverflow = HorizontalWrapMode::Wrap;
    VerticalWrapMode m_verticalOverflow = VerticalWrapMode::Truncate;

    bool m_resizeTextForBestFit = false;
    int m_resizeTextMinSize = 0;
    int m_resizeTextMaxSize = 0;
    bool m_unruntWordFit = false;
    float m_unruntRatio = 0;

    bool m_cacheForInputField = false; // Keeps where each character stands.

    bool operator==(const SmartTextGenerationSettings&) const = default;
};

} // namespace UI
