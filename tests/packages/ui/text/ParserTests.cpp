#include "engine/text/Utf16.h"
#include "packages/ui/text/SmartTextParser.h"

#include <gtest/gtest.h>

using namespace UI;
using Tag = SmartTextParser::Tag;
using TagMode = SmartTextParser::TagMode;
using TagType = SmartTextParser::TagType;

TEST(SmartTextParserTests, FindsTagsThatAreNestedWell)
{
    struct Found
    {
        TagType m_type;
        TagMode m_mode;
        std::string m_value;

        bool operator==(const Found&) const = default;
    };
    using enum TagType;
    using enum TagMode;
    const std::pair<std::u16string, std::vector<Found>> cases[] = {
        {u"", {}},
        {u"1 < 2", {}},
        {u"<b>a</B>", {{Bold, Opening, ""}, {Bold, Closing, ""}}},
        {u"<b><i>a</i></b>", {{Bold, Opening, ""}, {Italic, Opening, ""}, {Italic, Closing, ""}, {Bold, Closing, ""}}},
        {u"<b><i>a</b></i>", {}},
        {u"<b>a", {}},
        {u"a</b>", {}},
        {u"<b/><s = 2>", {}},
        {u"<s=1.5 >a</s>", {{Scale, Opening, "1.5"}, {Scale, Closing, ""}}},
        {u"<c= red>a</c>", {{Color, Opening, " red"}, {Color, Closing, ""}}},
        {u"<img=coin />", {{Image, SelfClosing, "coin"}}},
        {u"<img=coin>", {}},
        {u"< <lt/>", {{LessThan, SelfClosing, ""}}},
        {u"<nothing><gt/></>", {{GreaterThan, SelfClosing, ""}}},
        {u"<cs=a b>a</cs>", {{CustomStyle, Opening, "a b"}, {CustomStyle, Closing, ""}}}};
    for (const auto& [text, expected] : cases)
    {
        std::vector<Tag> tags;
        SmartTextParser::Parse(text, tags);
        std::vector<Found> found;
        for (const Tag& tag : tags)
            found.push_back({tag.m_type, tag.m_mode, SmartTextParser::GetAttributeValue(text, tag)});
        EXPECT_EQ(found, expected) << Engine::ToUtf8(text);
    }
}

TEST(SmartTextParserTests, KnowsWhereTagsAre)
{
    std::vector<Tag> tags;
    SmartTextParser::Parse(u"ab<img=x/>c", tags);
    EXPECT_EQ(tags, (std::vector<Tag>{{TagType::Image, TagMode::SelfClosing, 2, 6, 10}}));
}
