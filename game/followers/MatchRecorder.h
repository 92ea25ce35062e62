#pragma once

#include "game/utils/PlayerId.h"
#include "packages/rollback/replay/FileReplayStreamWriter.h"
#include "packages/rollback/replay/ReplayRecorder.h"

#include <optional>

namespace Game
{

class RIROSimulation;

// Keeps the last match as a replay, while it is on.
class MatchRecorder
{
public:
    explicit MatchRecorder(RIROSimulation& simulation) : m_simulation(simulation) {}
    ~MatchRecorder() { Stop(); }

    bool IsRecording() const { return m_recorder.has_value(); }
    // From now on, also in the middle of a match. The file is complete once the match has ended, or with Stop.
    void Start(std::filesystem::path file);
    void Stop();

    // Who recorded a replay.
    static PlayerId FindPlayer(const Core::KVSDictionary& metadata);

private:
    RIROSimulation& m_simulation;
    Rollback::FileReplayStreamWriter m_writer{Rollback::Frame(10)};
    std::optional<Rollback::ReplayRecorder> m_recorder;
};

} // namespace Game
