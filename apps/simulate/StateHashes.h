#pragma once

#include "packages/rollback/IFrameRecorder.h"

#include <cstdint>
#include <deque>
#include <functional>
#include <string>

namespace Game
{
class RealtimeManager;
} // namespace Game

// Hears the hash of each frame's state once no late input can change it any more, for anybody. Peers that play one
// session have the same. A session goes on as long as anybody plays it; a match that is restored later is another one.
class StateHashes : public Rollback::IFrameRecorder
{
public:
    using Listener = std::function<void(const std::string& session, Rollback::Frame frame, std::uint64_t hash)>;

    StateHashes(Game::RealtimeManager& realtime, Listener listener)
        : m_realtime(realtime),
          m_listener(std::move(listener))
    {
    }

    void OnSessionStarted(Rollback::Frame) override;
    void RecordFrames(const Rollback::RollbackHistory& history, int start, int end) override;
    void OnSessionEnded() override { m_unsure.clear(); }

private:
    struct State
    {
        Rollback::Frame m_frame;
        std::uint64_t m_hash;
    };

    Game::RealtimeManager& m_realtime;
    Listener m_listener;
    int m_sessionsStarted = 0;
    std::string m_session;
    std::deque<State> m_unsure; // The others may leave this peer behind before they have its inputs for these.
};
