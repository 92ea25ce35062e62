#include "packages/ui/text/SmartTextParser.h"

#include "engine/text/Utf16.h"

#include <algorithm>
#include <array>
#include <optional>

namespace UI
{

namespace
{

using Tag = SmartTextParser::Tag;
using TagMode = SmartTextParser::TagMode;
using TagType = SmartTextParser::TagType;

constexpr std::array<std::u16string_view, 10> TagString{u"b",  u"i",  u"s",  u"c",    u"img",
                                                        u"cs", u"lt", u"gt", u"zwsp", u"nbsp"};
constexpr std::u16string_view Delimiter = u" />=\n\r\t";
constexpr std::u16string_view WhiteSpaceDelimiter = u" \n\r\t";

constexpr bool IsStyle(TagType type)
{
    return type <= TagType::Color || type == TagType::CustomStyle;
}

std::optional<TagType> FindType(std::u16string_view name)
{
    const auto isSame = [name](std::u16string_view other)
    {
        return std::ranges::equal(
            name, other, [](char16_t a, char16_t b) { return a == b || (a >= u'A' && a <= u'Z' && a + 32 == b); });
    };
    const auto found = std::ranges::find_if(TagString, isSame);
    return found != TagString.end() ? std::optional(TagType(found - TagString.begin())) : std::nullopt;
}

bool AreNested(const std::vector<Tag>& tags)
{
    std::vector<TagType> open;
    for (const Tag& tag : tags)
    {
        if (tag.m_mode == TagMode::Opening)
            open.push_back(tag.m_type);
        if (tag.m_mode != TagMode::Closing)
            continue;
        if (open.empty() || open.back() != tag.m_type)
            return false;
        open.pop_back();
    }
    return open.empty();
}

} // namespace

void SmartTextParser::Parse(std::u16string_view text, std::vector<Tag>& result)
{
    result.clear();
    for (std::size_t position = 0;;)
    {
        const std::size_t start = text.find(u'<', position);
        const std::size_t end = start != text.npos ? text.find(u'>', start) : text.npos;
        if (end == text.npos)
            break;
        const TagMode mode = text[end - 1] == u'/'     ? TagMode::SelfClosing
                             : text[start + 1] == u'/' ? TagMode::Closing
                                                       : TagMode::Opening;
        const std::size_t nameStart = start + (mode == TagMode::Closing ? 2 : 1);
        const std::size_t nameEnd = text.find_first_of(Delimiter, nameStart);
        const auto type = FindType(text.substr(nameStart, nameEnd - nameStart));
        if (type && (IsStyle(*type) || mode == TagMode::SelfClosing))
        {
            result.push_back({*type, mode, start, nameEnd, end + 1});
            position = end + 1;
        }
        else
            position = nameStart;
    }
    if (!AreNested(result))
        result.clear();
}

std::string SmartTextParser::GetAttributeValue(std::u16string_view text, const Tag& tag)
{
    if (text[tag.m_attributeStart] != u'=')
        return {};
    const std::size_t start = tag.m_attributeStart + 1;
    const std::size_t end = tag.m_contentStart - (tag.m_mode == TagMode::SelfClosing ? 2 : 1);
    const std::u16string_view value = text.substr(start, end - start);
    return Engine::ToUtf8(value.substr(0, value.find_last_not_of(WhiteSpaceDelimiter) + 1));
}

std::string SmartTextParser::Escape(std::string_view text)
{
    std::string escaped;
    for (const char character : text)
    {
        if (character == '<')
            escaped += "<lt/>";
        else if (character == '>')
            escaped += "<gt/>";
        else
            escaped += character;
    }
    return escaped;
}

} // namespace UI
