#pragma once

#include "packages/rollback/IFrameRecorder.h"

#include <cstdint>
#include <functional>

namespace Game
{

// Hears the hash of each frame's state once no late input can change it any more. Peers that play one match have the
// same.
class StateHashes : public Rollback::IFrameRecorder
{
public:
    using Listener = std::function<void(Rollback::Frame frame, std::uint64_t hash)>;
    explicit StateHashes(Listener listener) : m_listener(std::move(listener)) {}

    void OnSessionStarted(Rollback::Frame) override {}
    void RecordFrames(const Rollback::RollbackHistory& history, int start, int end) override;
    void OnSessionEnded() override {}

private:
    Listener m_listener;
};

} // namespace Game
