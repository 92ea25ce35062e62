/*
 * Turns hashes into text and back, which is also the form they take in an archive.
 */
#include "engine/bundles/Hash128.h"

#include "engine/text/Format.h"

#include <charconv>

namespace Engine
{

Hash128 Hash128::Parse(std::string_view text)
{
    const auto read = [](std::string_view digits, std::uint64_t& value)
    {
        const char* end = digits.data() + digits.size();
        // All 16 digits must be used up, so a sign or a stray letter makes the text invalid.
        return std::from_chars(digits.data(), end, value, 16).ptr == end;
    };
    Hash128 hash;
    if (text.size() == 32 && read(text.substr(0, 16), hash.m_high) && read(text.substr(16), hash.m_low))
        return hash;
    // A new one, since the first half may already be filled in when the second fails.
    return {};
}

void Hash128::Visit(Archive& archive)
{
    std::string text = ToText(*this);
    archive.Value(text);
    if (archive.IsReading())
        *this = Parse(text);
}

std::string ToText(const Hash128& hash)
{
    return Format("{0:x16}{1:x16}", hash.m_high, hash.m_low);
}

} // namespace Engine
