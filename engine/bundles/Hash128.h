#pragma once

#include "engine/objects/Archive.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace Engine
{

// Names one version of a file by its content. In text, 32 hexadecimal digits.
struct Hash128
{
    std::uint64_t m_high = 0;
    std::uint64_t m_low = 0;

    // The invalid hash for any other text.
    static Hash128 Parse(std::string_view text);

    bool IsValid() const { return m_high != 0 || m_low != 0; }
    bool operator==(const Hash128&) const = default;

    void Visit(Archive& archive);
};

std::string ToText(const Hash128& hash);

} // namespace Engine
