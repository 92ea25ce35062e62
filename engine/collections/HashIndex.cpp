/*
 * Fills a hash table in which an entry whose slot is taken goes to the next free one, wrapping at
 * the end.
 */
#include "engine/collections/HashIndex.h"

#include <utility>

namespace Engine
{

void HashIndex::Add(std::size_t hash, std::size_t position)
{
    // The 33rd entry makes 66 > 64, so 64 slots become 128. Free slots are what ends the loops in
    // Place and Find.
    if (++m_count * 2 > m_slots.size())
    {
        const std::vector<Slot> old = std::exchange(m_slots, std::vector<Slot>(m_slots.size() * 2));
        for (const Slot& slot : old)
        {
            if (slot.m_position != Free)
                Place(slot);
        }
    }
    Place({std::uint32_t(hash), std::uint32_t(position)});
}

void HashIndex::Place(Slot slot)
{
    std::size_t i = slot.m_hash & Mask();
    while (m_slots[i].m_position != Free)
        i = (i + 1) & Mask();
    m_slots[i] = slot;
}

} // namespace Engine
