#pragma once

#include <cstdint>
#include <vector>

namespace Engine
{

// Finds positions in a list by the hash of what stands there. The list itself is the caller's.
class HashIndex
{
public:
    static constexpr std::size_t None = ~std::size_t(0);

    void Add(std::size_t hash, std::size_t position);

    // The position with this hash for which `matches` answers true, or None.
    template<class Matches>
    std::size_t Find(std::size_t hash, Matches matches) const
    {
        for (std::size_t i = hash & Mask(); m_slots[i].m_position != Free; i = (i + 1) & Mask())
        {
            if (m_slots[i].m_hash == std::uint32_t(hash) && matches(m_slots[i].m_position))
                return m_slots[i].m_position;
        }
        return None;
    }

private:
    static constexpr std::uint32_t Free = ~std::uint32_t(0);

    struct Slot
    {
        std::uint32_t m_hash = 0;
        std::uint32_t m_position = Free;
    };

    std::size_t Mask() const { return m_slots.size() - 1; }
    void Place(Slot slot);

    std::vector<Slot> m_slots = std::vector<Slot>(64); // A power of two, at most half in use.
    std::size_t m_count = 0;
};

} // namespace Engine
