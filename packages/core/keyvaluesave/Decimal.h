#pragma once

#include <string>
#include <string_view>

namespace Core
{

// A decimal number as it is written: up to 96 bits of digits, at most 28 of them after the point. It is kept and
// compared, not calculated with.
class Decimal
{
public:
    Decimal() = default;
    // Reads "-12.50". Anything else, or a number out of range, is a std::invalid_argument.
    explicit Decimal(std::string_view text);

    const std::string& Text() const { return m_text; }

    // By value: 1.0 equals 1.00.
    bool operator==(const Decimal& other) const;

private:
    std::string m_text = "0";
};

} // namespace Core
