#pragma once

#include <algorithm>
#include <string_view>

namespace Engine
{

// The text without the blanks around it.
constexpr std::string_view Trim(std::string_view text)
{
    constexpr std::string_view Blanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(Blanks), text.size()));
    return text.substr(0, text.find_last_not_of(Blanks) + 1);
}

// Everything that counts as a blank in the languages of the world.
constexpr std::u16string_view WhiteSpace =
    u"\t\n\v\f\r \u0085\u00A0\u1680\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200A\u2028\u2029"
    u"\u202F\u205F\u3000";

} // namespace Engine
