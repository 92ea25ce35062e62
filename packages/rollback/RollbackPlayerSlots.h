#pragma once

#include "packages/rollback/ByteReader.h"
#include "packages/rollback/ByteWriter.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Rollback
{

// Who plays in which slot during one frame. A player who leaves finds their slot again when they return, unless a
// newcomer needed it meanwhile.
class RollbackPlayerSlots
{
public:
    enum class State
    {
        Empty,
        Retained, // Held for the player who left it.
        Rejoined,
        New
    };

    struct Slot
    {
        std::string m_previousPlayer; // Who last left the slot, or came back to it.
        std::string m_player;         // Empty for a free slot.
        Frame m_emptyFrameNumber{0};  // Since when the slot is free.

        bool operator==(const Slot&) const = default;
    };

    explicit RollbackPlayerSlots(std::size_t maxPlayerSlots) : m_slots(maxPlayerSlots) {}

    int Count() const; // Occupied slots.
    int Capacity() const { return int(m_slots.size()); }
    const std::string& operator[](int slot) const { return m_slots[std::size_t(slot)].m_player; }
    int IndexOf(std::string_view playerId) const; // -1 for a player without a slot.
    std::pair<State, std::string_view> GetPlayerSlotState(int slot) const;

    bool AreOfDifferentPlayers() const;

    // These return the slot, or -1 for none. A player who has one already gets no other.
    int AddPlayer(const std::string& playerId);
    int RemovePlayer(const std::string& playerId, Frame frameNumber);

    // Swaps the player with whoever holds the target slot. Returns the player's old slot, or -1 for none.
    int SwapPlayerSlot(std::string_view playerId, int targetSlot);

    // Frees all slots. With `retainPlayers`, each is held for the player who had it.
    void Clear(bool retainPlayers, Frame frameNumber);

    std::vector<Slot>& Slots() { return m_slots; }
    const std::vector<Slot>& Slots() const { return m_slots; }
    bool operator==(const RollbackPlayerSlots&) const = default;

    void Serialise(Rollback::ByteWriter& writer) const;
    void Deserialise(Rollback::ByteReader& reader);

private:
    std::vector<Slot> m_slots;
};

std::string ToText(const RollbackPlayerSlots& slots);

} // namespace Rollback
