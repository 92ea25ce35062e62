#pragma once

#include "engine/fonts/Font.h"
#include "packages/ui/colours/MasterColourList.h"

namespace UI
{

// Styles that texts name by their keys: "<cs=warning>".
class CustomStylesList : public Engine::Asset
{
public:
    struct CustomStyle
    {
        std::string m_key;
        Engine::FontStyle m_fontStyle = Engine::FontStyle::Normal;
        float m_fontScale = 1;
        std::string m_colour; // "#F80", or a key of the palette.

        void Visit(Engine::Archive& archive);
    };

    struct ResolvedStyle
    {
        Engine::FontStyle m_fontStyle = Engine::FontStyle::Normal;
        float m_fontScale = 1;
        Engine::Colour m_colour;
        bool m_overrideAlpha = false; // Otherwise the text stays as opaque as it is.
    };

    // The one among the settings; none without.
    static CustomStylesList* Instance();

    // With the palette's colours of the moment. An unknown key gives a magenta that nobody overlooks.
    ResolvedStyle GetStyle(std::string_view key) const;

    std::vector<CustomStyle> m_customStyles;

    static void Describe(Engine::TypeBuilder<CustomStylesList>& type);
};

} // namespace UI
