#pragma once

#include <span>

namespace UI
{

// Keeps Thai vowels and tone marks clear of tall and tailed consonants, and of each other, with the moved and shortened
// glyphs that Thai fonts have from U+F700 on.
class ThaiReformatting
{
public:
    ThaiReformatting() = delete;

    static void Process(std::span<char16_t> paragraph);
};

} // namespace UI
