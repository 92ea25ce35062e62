#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace UI
{

// Finds the tags of a text:
//
//     <b>bold</b> <i>italic</i> <s=1.5>larger</s> <c=#05F>blue</c> <c=title>a colour of the palette</c>
//     <cs=warning>one of the CustomStylesList</cs> <img=coin/> <lt/> <gt/> <zwsp/> <nbsp/>
//
// When they aren't nested well, there are none: the text shows as it is written. Texts that other people wrote show so
// always, by way of Escape:
//
//     label.SetText("<b>" + SmartTextParser::Escape(playerName) + "</b> has joined");
class SmartTextParser
{
public:
    SmartTextParser() = delete;

    enum class TagType
    {
        Bold,
        Italic,
        Scale,
        Color,
        Image,
        CustomStyle,
        LessThan,
        GreaterThan,
        ZeroWidthSpace,
        NonBreakingSpace
    };
    enum class TagMode
    {
        Opening,
        Closing,
        SelfClosing
    };
    struct Tag
    {
        TagType m_type;
        TagMode m_mode;
        std::size_t m_tagStart;       // Of its '<'.
        std::size_t m_attributeStart; // Behind its name.
        std::size_t m_contentStart;   // Behind its '>'.

        bool operator==(const Tag&) const = default;
    };

    // In the text's order.
    static void Parse(std::u16string_view text, std::vector<Tag>& result);
    // What stands behind the '='.
    static std::string GetAttributeValue(std::u16string_view text, const Tag& tag);

    static std::string Escape(std::string_view text);
};

} // namespace UI
