#pragma once

#include "engine/graphics/Mesh.h"
#include "packages/ui/text/BidiLineReordering.h"
#include "packages/ui/text/SmartTextLines.h"

#include <array>
#include <optional>

namespace UI
{

// Lays texts out: finds the size that fits, breaks them into lines and gives each letter its place. Asked again for the
// same, it does nothing.
class SmartTextGenerator
{
public:
    struct ImageRect
    {
        Engine::Ref<Engine::Texture> m_texture;
        std::array<Engine::Vertex, 4> m_corners;
    };

    // What an input field needs for its caret. Characters are counted as they are read, over all lines, with one for
    // each line's end.
    struct InputFieldLineData
    {
        std::size_t m_start;
        std::size_t m_end;
        float m_y1;       // From the bottom,
        float m_y2;       // to the top.
        bool m_hasMarker; // Its last character is the line's end itself.

        float Height() const { return m_y2 - m_y1; }
    };
    struct InputFieldCharData
    {
        std::size_t m_rawCharIndex;         // In the text as it is written.
        std::size_t m_renderOrderCharIndex; // Counted from left to right.
        bool m_isRTL;
        float m_x1;
        float m_x2;

        float Width() const { return m_x2 - m_x1; }
    };

    void
    Populate(const std::string& text, const SmartTextGenerationSettings& settings, const AInlineImageSet* imageSet);
    // Makes the next call do its work anew.
    void Invalidate();

    // Of the last Populate, in pixels around the pivot. Each vertex has its character's number in m_uv1.x.
    const std::vector<Engine::Vertex>& Verts() const { return m_verts; } // Four for each letter, clockwise.
    const std::vector<ImageRect>& Images() const { return m_images; }
    std::size_t CharacterCount() const { return m_charCount; }
    int FontSize() const { return m_fontSize; }
    // Of all lines together.
    Engine::Vector2 ComputedDimension() const { return m_computedDimension; }
    // Whether no line was left out and no word torn apart.
    bool IsWhole() const { return m_isWhole; }

    // At the text's own size, for a box of the settings' width.
    float GetPreferredWidth(
        const std::string& text, const SmartTextGenerationSettings& settings, const AInlineImageSet* imageSet);
    float GetPreferredHeight(
        const std::string& text, const SmartTextGenerationSettings& settings, const AInlineImageSet* imageSet);

    bool IsBaseDirectionRTL(std::size_t charIndex) const { return m_reader.IsBaseDirectionRTL(charIndex); }

    // Empty unless the settings asked for them.
    const std::vector<InputFieldLineData>& InputFieldLines() const { return m_inputFieldLines; }
    const std::vector<InputFieldCharData>& InputFieldVisibleTextOrderedChars() const { return m_inputFieldChars; }
    const std::vector<std::size_t>& InputFieldRenderToVisibleTextCharIndices() const { return m_renderToVisible; }
    // Has the text's end too. What isn't seen stands for the next character that is.
    const std::vector<std::size_t>& InputFieldRawToVisibleTextCharIndices() const { return m_rawToVisible; }

private:
    void HandleTextAndSettingsChanged(
        const std::string& text, const SmartTextGenerationSettings& settings, const AInlineImageSet* imageSet);

    float InPixels(float fontSizes) const; // Of heights.
    void CalculateDimension();
    Engine::Vector2 MeasureAt(int fontSize);
    int CalculateBestFitFontSize();
    bool FitsAt(int fontSize);
    float CalculateUnruntWidth();

    void BreakLines();
    void DrawLines();
    void DrawLine(const SmartTextLine& line, float baseline);
    void GenerateDisplayOrder(std::span<const CharData> characters);
    float StartOf(const SmartTextLine& line, std::span<const CharData> characters) const;
    void AddVerts(const CharData& character, Engine::Vector2 pen, std::size_t visibleIndex);
    void ClearOutput();

    std::string m_text;
    SmartTextGenerationSettings m_settings;
    Engine::Ref<AInlineImageSet> m_imageSet;
    bool m_geometryIsCached = false;
    std::optional<Engine::Vector2> m_preferredSize;

    SmartTextReader m_reader;
    std::span<CharData> m_characters;
    std::vector<SmartTextLine> m_lines;
    std::vector<std::int8_t> m_levels; // Of the line at hand.
    std::vector<DisplayedCharacter> m_displayOrder;

    std::vector<Engine::Vertex> m_verts;
    std::vector<ImageRect> m_images;
    Engine::Vector2 m_computedDimension;
    std::size_t m_charCount = 0;
    int m_fontSize = 0;
    bool m_isWhole = true;
    std::vector<InputFieldLineData> m_inputFieldLines;
    std::vector<InputFieldCharData> m_inputFieldChars;
    std::vector<std::size_t> m_renderToVisible;
    std::vector<std::size_t> m_rawToVisible;
};

} // namespace UI
