#pragma once

#include "engine/text/ParseInteger.h"

#include <compare>
#include <cstdint>
#include <string>

namespace Game
{

// Who somebody is, on every device: the id of their Orvane account. A bot has the number of its slot, or the id of
// whom it plays on for.
class PlayerId
{
public:
    using Number = std::int64_t;

    constexpr PlayerId() = default; // Nobody.
    constexpr explicit PlayerId(Number number) : m_number(number) {}
    constexpr explicit operator Number() const { return m_number; }
    constexpr bool IsNone() const { return m_number < 0; }

    constexpr auto operator<=>(const PlayerId&) const = default;

    // In plain decimal, which is also the player's user id in the room service.
    friend std::string ToText(PlayerId id) { return std::to_string(id.m_number); }
    // Nothing else, and nobody: each player has one text.
    static std::optional<PlayerId> Parse(std::string_view text)
    {
        const PlayerId id(Engine::ParseInteger<Number>(text).value_or(-1));
        return !id.IsNone() && ToText(id) == text ? std::optional(id) : std::nullopt;
    }

    void Visit(auto& archive) { archive.Value(m_number); }

private:
    Number m_number = -1;
};

inline constexpr PlayerId NoPlayer;

} // namespace Game
