#include "packages/rollback/StateComparison.h"

#include "packages/rollback/RollbackFrame.h"

#include <algorithm>
#include <utility>

namespace Rollback
{

namespace
{

constexpr int FramesBetween = 32;

} // namespace

std::uint64_t HashOf(std::span<const std::uint8_t> state)
{
    std::uint64_t hash = 0xCBF29CE484222325; // FNV-1a
    for (const std::uint8_t byte : state)
        hash = (hash ^ byte) * 0x100000001B3;
    return hash;
}

std::optional<StateComparison::Hash>
StateComparison::TakeFinalFrame(const RollbackFrame& frame, int unsureFrames, bool isHost)
{
    if (int(frame.m_frameNumber) % FramesBetween == 0)
        m_next = {frame.m_frameNumber, HashOf(frame.m_gameStateData.Bytes())};
    if (!m_next || frame.m_frameNumber < m_next->m_frame + Frame(unsureFrames))
        return std::nullopt;

    if (m_told)
        m_differs |= Differs(*m_told, isHost);
    m_told = std::exchange(m_next, std::nullopt);
    m_heard.erase(m_heard.begin(), m_heard.lower_bound(m_told->m_frame));
    return m_told;
}

void StateComparison::Hear(const std::string& playerId, bool isFromHost, const Hash& hash)
{
    if (int(hash.m_frame) % FramesBetween != 0 || hash.m_frame.IsNone() || (m_told && hash.m_frame < m_told->m_frame))
        return;
    std::vector<Heard>& heard = m_heard[hash.m_frame];
    if (std::ranges::find(heard, playerId, &Heard::m_playerId) == heard.end())
        heard.push_back({playerId, isFromHost, hash.m_hash});
}

bool StateComparison::Differs(const Hash& own, bool isHost) const
{
    const auto others = m_heard.find(own.m_frame);
    if (others == m_heard.end())
        return false;
    const auto votes = [&](std::uint64_t hash)
    {
        int count = hash == own.m_hash;
        bool hasHost = isHost && count > 0;
        for (const Heard& heard : others->second)
            if (heard.m_hash == hash)
            {
                ++count;
                hasHost |= heard.m_isFromHost;
            }
        return std::pair(count, hasHost);
    };
    return std::ranges::any_of(
        others->second, [&](const Heard& heard) { return votes(heard.m_hash) > votes(own.m_hash); });
}

} // namespace Rollback
