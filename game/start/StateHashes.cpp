#include "game/start/StateHashes.h"

#include "packages/rollback/RollbackHistory.h"

namespace Game
{

namespace
{

std::uint64_t Hash(std::span<const std::uint8_t> bytes)
{
    std::uint64_t hash = 0xCBF29CE484222325;
    for (const std::uint8_t byte : bytes)
        hash = (hash ^ byte) * 0x100000001B3;
    return hash;
}

} // namespace

void StateHashes::RecordFrames(const Rollback::RollbackHistory& history, int start, int end)
{
    // At the end of a session come those that are still open.
    for (int i = start; i < std::min(end, history.Start()); ++i)
        m_listener(history[i].m_frameNumber, Hash(history[i].m_gameStateData.Bytes()));
}

} // namespace Game
