#include "packages/rollback/RollbackPlayerSlots.h"

#include "engine/diagnostics/CrashReporter.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/LogID.h"

#include <limits>

namespace Rollback
{

using Core::Log;
using Rollback::LogID::ROLLBACK;

namespace
{
constexpr Frame Occupied(std::numeric_limits<std::int32_t>::max());
} // namespace

int RollbackPlayerSlots::Count() const
{
    return int(std::ranges::count_if(m_slots, [](const Slot& slot) { return !slot.m_player.empty(); }));
}

int RollbackPlayerSlots::IndexOf(std::string_view playerId) const
{
    const auto slot = std::ranges::find(m_slots, playerId, &Slot::m_player);
    return slot == m_slots.end() ? -1 : int(slot - m_slots.begin());
}

std::pair<RollbackPlayerSlots::State, std::string_view> RollbackPlayerSlots::GetPlayerSlotState(int index) const
{
    const Slot& slot = m_slots[std::size_t(index)];
    if (slot.m_previousPlayer.empty())
        return {slot.m_player.empty() ? State::Empty : State::New, slot.m_player};
    return {slot.m_player.empty() ? State::Retained : State::Rejoined, slot.m_previousPlayer};
}

bool RollbackPlayerSlots::AreOfDifferentPlayers() const
{
    return std::ranges::all_of(
        m_slots, [this](const Slot& slot)
        { return slot.m_player.empty() || std::ranges::count(m_slots, slot.m_player, &Slot::m_player) == 1; });
}

int RollbackPlayerSlots::AddPlayer(const std::string& playerId)
{
    if (IndexOf(playerId) >= 0)
    {
        Log::Error(ROLLBACK, "{0} has a slot already", playerId);
        return -1;
    }
    Engine::CrashReporter::Current().Log(
        Engine::Format("PlayerSlot Length is {0} and capacity is {1}", Capacity(), Capacity()));

    auto slot = std::ranges::find(m_slots, playerId, &Slot::m_previousPlayer);
    if (slot != m_slots.end())
    {
        slot->m_player = playerId;
        slot->m_emptyFrameNumber = Occupied;
        Log::Info(ROLLBACK, "Restored Player {0} from slot {1}", playerId, slot - m_slots.begin());
        Log::Info(ROLLBACK, "PlayerSlots: {0}", *this);
        return int(slot - m_slots.begin());
    }

    // Never-used slots first, then the one that has been held for its leaver the longest.
    slot = std::ranges::min_element(m_slots, {}, &Slot::m_emptyFrameNumber);
    const int index = int(slot - m_slots.begin());
    if (!slot->m_player.empty())
    {
        Log::Error(ROLLBACK, "Could not add player {0}. All slots are taken!", playerId);
        return -1;
    }
    Engine::CrashReporter::Current().Log(Engine::Format("Oldest Empty Player Slot is index {0}", index));
    *slot = {{}, playerId, Occupied};
    Log::Info(ROLLBACK, "Added {0} from slot {1} and total players {2}", playerId, index, Count());
    return index;
}

int RollbackPlayerSlots::RemovePlayer(const std::string& playerId, Frame frameNumber)
{
    const int index = IndexOf(playerId);
    if (index < 0)
    {
        Log::Warning(ROLLBACK, "Could not remove player from slots. Do not exist! {0}", playerId);
        return -1;
    }
    m_slots[std::size_t(index)] = {playerId, {}, frameNumber};
    Log::Info(ROLLBACK, "Removed {0} from slot {1}", playerId, index);
    Log::Info(ROLLBACK, "PlayerSlots: {0}", *this);
    return index;
}

int RollbackPlayerSlots::SwapPlayerSlot(std::string_view playerId, int targetSlot)
{
    const int index = IndexOf(playerId);
    if (index < 0 || targetSlot < 0 || targetSlot >= Capacity())
        return -1;
    if (index == targetSlot)
        return index;
    std::swap(m_slots[std::size_t(index)], m_slots[std::size_t(targetSlot)]);
    Log::Info(ROLLBACK, "Swapped {0} from slot {1} to slot {2}", playerId, index, targetSlot);
    Log::Info(ROLLBACK, "PlayerSlots: {0}", *this);
    return index;
}

void RollbackPlayerSlots::Clear(bool retainPlayers, Frame frameNumber)
{
    for (Slot& slot : m_slots)
        if (retainPlayers && !slot.m_player.empty())
            slot = {slot.m_player, {}, frameNumber};
        else if (!retainPlayers || slot.m_previousPlayer.empty())
            slot = {};
}

void RollbackPlayerSlots::Serialise(Rollback::ByteWriter& writer) const
{
    for (const Slot& slot : m_slots)
    {
        writer.WriteText(slot.m_previousPlayer, Rollback::TextForm::OneByte);
        writer.WriteText(slot.m_player, Rollback::TextForm::OneByte);
        writer.Write(slot.m_emptyFrameNumber);
    }
}

void RollbackPlayerSlots::Deserialise(Rollback::ByteReader& reader)
{
    constexpr std::size_t LongestId = 128; // A host who tells of longer ones would be taken for a liar.

    for (Slot& slot : m_slots)
    {
        reader.ReadText(slot.m_previousPlayer, Rollback::TextForm::OneByte);
        reader.ReadText(slot.m_player, Rollback::TextForm::OneByte);
        slot.m_emptyFrameNumber = reader.Read<Frame>();
        if (std::max(slot.m_previousPlayer.size(), slot.m_player.size()) > LongestId)
            throw std::out_of_range("No player has such an id");
    }
    if (!AreOfDifferentPlayers())
        throw std::out_of_range("Somebody has two slots");
}

std::string ToText(const RollbackPlayerSlots& slots)
{
    static constexpr const char* Names[] = {"Empty", "Retained", "Rejoined", "New"};
    std::string list;
    for (int i = 0; i < slots.Capacity(); ++i)
    {
        const auto [state, player] = slots.GetPlayerSlotState(i);
        Engine::AppendFormat(list, "{0}({1}, {2})", i > 0 ? ", " : "", Names[int(state)], player);
    }
    return Engine::Format("players:{0}, slots:[{1}], maxSlots:{2}", slots.Count(), list, slots.Capacity());
}

} // namespace Rollback
