#include "apps/simulate/StateHashes.h"

#include "engine/text/Format.h"
#include "game/online/RealtimeManager.h"
#include "packages/rollback/RollbackHistory.h"
#include "packages/rollback/StateComparison.h"

using namespace Game;

// Its name is in the room before anybody else can join the session.
void StateHashes::OnSessionStarted(Rollback::Frame)
{
    using Realtime::RoomProperty::SessionName;
    if (!m_realtime.Layer().GetLocalPlayer().m_isHost)
    {
        m_session = m_realtime.Layer().GetRoomProperty(SessionName).value_or("unknown");
        return;
    }
    m_session = Engine::Format("{0}-{1}", m_realtime.m_localPlayer->Id(), ++m_sessionsStarted);
    m_realtime.Layer().SetRoomProperty(SessionName.Of(m_session));
}

void StateHashes::RecordFrames(const Rollback::RollbackHistory& history, int start, int end)
{
    // At the end of a session come those that are still open.
    for (int i = start; i < std::min(end, history.Start()); ++i)
        m_unsure.push_back({history[i].m_frameNumber, Rollback::HashOf(history[i].m_gameStateData.Bytes())});

    // Another player's input shows that they have this peer's inputs up to so many frames before it.
    for (; int(m_unsure.size()) > history.Capacity(); m_unsure.pop_front())
        m_listener(m_session, m_unsure.front().m_frame, m_unsure.front().m_hash);
}
