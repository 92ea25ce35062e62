#pragma once

#include "packages/rollback/ByteReader.h"
#include "packages/rollback/RollbackTime.h"

#include <optional>
#include <string_view>

namespace Rollback
{

class ARollbackNetwork;
class RollbackSession;
enum class AdvanceFrameResult;

// Keeps the peers' simulations abreast of each other, by the server's time, which all of them read alike: the host says
// at what time a certain sub-step began, and everything else follows from that. Time that was spent waiting for a
// player is not caught up. Also the session's clock.
class RollbackFramePacer : public RollbackTime
{
public:
    // The interval is that of one sub-step, in milliseconds.
    RollbackFramePacer(RollbackSession& session, int frameStepInterval);

    // Once an engine frame: as many ticks as are due, and answers the last one's result.
    AdvanceFrameResult Update();

    // The session waits for somebody's inputs.
    bool Stalled() const { return m_stalled; }

    void Reset();

    // Tells one peer, or with an empty id all of them, the host's time.
    void SendFramePacingSync(std::string_view to);
    void OnFramePacingSync(Rollback::ByteReader& reader);

private:
    struct Anchor
    {
        std::int64_t m_substep;
        std::int64_t m_serverTime; // When the sub-step began.
    };

    void SetAnchor(std::int64_t serverTime);

    RollbackSession& m_session;
    ARollbackNetwork& m_network;
    std::optional<Anchor> m_anchor;
    bool m_stalled = false;
};

} // namespace Rollback
