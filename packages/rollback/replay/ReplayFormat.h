#pragma once

#include "packages/rollback/RollbackFrame.h"

namespace Rollback
{

class IReplayStreamReader;

// A replay is a sequence of frame records. Some hold the full state, from which playback can start; the others hold
// only the joins, leaves and inputs that are new in their frame. Frames without any have no record.
//
//     int32 frame number, then either
//     byte FullState, game state, slots, player events, the inputs of all slots; or
//     [byte PlayerEvents, player events] [byte InputEvents, slot mask, the changed inputs] byte End
struct ReplayConfig
{
    static constexpr int MaxSupportedPlayerSlots = 16;                              // The bits of the slot mask.
    static constexpr std::string_view FullStateIntervalKey = "full_state_interval"; // In a file's metadata.
    static constexpr Frame LongestFullStateInterval{6000};                          // A seek simulates up to so many.

    std::uint8_t m_maxPlayerSlots = 0;
    std::uint16_t m_maxGameStateBufferCapacity = 0;
    std::uint16_t m_maxInputStateBufferCapacity = 0;
};

enum class ChunkToken : std::uint8_t
{
    FullState,
    PlayerEvents,
    InputEvents,
    End
};

void WriteFullFrameState(Rollback::ByteWriter& writer, const RollbackFrame& frame);
void WritePlayerEvents(Rollback::ByteWriter& writer, const RollbackFrame& frame);
void WriteInputEvents(Rollback::ByteWriter& writer, std::uint32_t slotMask, const RollbackFrame& frame);

void ReadFullFrameState(IReplayStreamReader& reader, RollbackFrame& frame);
void ReadPlayerEvents(IReplayStreamReader& reader, RollbackFrame& frame);
void ReadInputEvents(IReplayStreamReader& reader, RollbackFrame& frame);

} // namespace Rollback
