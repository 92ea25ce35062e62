#include "game/followers/MatchRecorder.h"

#include "game/match/RIROSimulation.h"

namespace Game
{

namespace
{
constexpr std::string_view PlayerKey = "player";
} // namespace

void MatchRecorder::Start(std::filesystem::path file)
{
    Stop();
    Rollback::RollbackSession& session = *m_simulation.Session();
    m_writer.m_filePath = std::move(file);
    m_writer.MetaData().SetLong(PlayerKey, PlayerId::Number(m_simulation.GetMatch().LocalPlayerId()));
    session.StartRecordingSession(m_recorder.emplace(session.Config(), m_writer));
}

void MatchRecorder::Stop()
{
    if (!IsRecording())
        return;
    m_simulation.Session()->StopRecordingSession(*m_recorder);
    m_recorder.reset();
}

PlayerId MatchRecorder::FindPlayer(const Core::KVSDictionary& metadata)
{
    return PlayerId(metadata.GetLong(PlayerKey, PlayerId::Number(NoPlayer)));
}

} // namespace Game
