#include "packages/rollback/MessageGate.h"

#include "packages/core/logging/Log.h"
#include "packages/rollback/LogID.h"

#include <algorithm>

namespace Rollback
{

namespace
{

enum Speaker
{
    Host,
    Player
};

enum Audience
{
    One,
    All,
    Anybody
};

struct MessageRule
{
    MessageType m_type;
    Speaker m_from;
    Audience m_to;
    std::size_t m_maxSize; // Bytes, with the type.
    double m_perSecond;    // In the long run.
};

// All that honest peers say.
constexpr MessageRule Rules[] = {
    {MessageType::Handshake, Host, One, 1025, 5},
    {MessageType::HandshakeRespond, Player, One, 1025, 5}, // One for each handshake.
    {MessageType::SyncFullGameState, Host, One, 65535, 5}, // One for each response.
    {MessageType::PlayerEvent, Host, All, 4096, 25},
    {MessageType::InputUpdate, Player, All, 69, 25},
    {MessageType::FramePacingSync, Host, Anybody, 17, 25},
    {MessageType::HostEvent, Host, All, 519, 25},
    {MessageType::StateHash, Player, All, 13, 5},
    {MessageType::LastFrame, Player, One, 5, 5},
    {MessageType::Packet, Player, Anybody, 256, 25}};

// In seconds. After a phone or a network stood still, all messages since then arrive at once.
constexpr double LongestPause = 12;

} // namespace

bool MessageGate::Admits(
    const Sender& sender, bool isBroadcast, MessageType type, std::size_t size, std::chrono::nanoseconds now)
{
    const auto rule = std::ranges::find(Rules, type, &MessageRule::m_type);
    if (rule != std::end(Rules) && rule->m_from == Host && !sender.m_isHost)
    {
        // An old host may not have heard of the new one yet.
        Core::Log::Warning(LogID::ROLLBACK, "Sent from non-host! {0}", sender.m_playerId);
        return false;
    }
    const auto audience = isBroadcast ? All : One;
    const char* lie = rule == std::end(Rules)                           ? "an unknown message"
                      : size > rule->m_maxSize                          ? "a message that is too long"
                      : rule->m_to != Anybody && rule->m_to != audience ? "a message for others"
                                                                        : nullptr;
    if (lie)
    {
        Blame(sender.m_playerId, lie);
        return false;
    }

    // One message too many still counts: other peers heard it at another moment, when it may have been in order.
    auto& allowances = m_allowances[sender.m_playerId];
    const double atOnce = LongestPause * rule->m_perSecond;
    if (!allowances.try_emplace(type, rule->m_perSecond, atOnce).first->second.Take(1, now))
        Blame(sender.m_playerId, "too many messages");
    return true;
}

void MessageGate::Blame(const std::string& playerId, std::string_view lie)
{
    if (m_liars.insert(playerId).second)
        Core::Log::Error(LogID::ROLLBACK, "{0} sent what no honest game does: {1}", playerId, lie);
}

} // namespace Rollback
