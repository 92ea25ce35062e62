#include "game/screens/replay/ReplayScreen.h"

#include "engine/objects/Values.h"
#include "game/followers/MatchRecorder.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/match/RIROSimulation.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/ToyRoomController.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<ReplayScreen> s_type;
} // namespace

void ReplayScreen::Describe(Engine::TypeBuilder<ReplayScreen>& type)
{
    type.Base<RIROPopup>();
    type.Fields<&ReplayScreen::m_controls>();
}

Engine::Task<> ReplayScreen::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    RIROSimulation& simulation = Game().m_simulation;
    Rollback::RollbackSession& session = *simulation.Session();
    auto file = std::make_unique<Rollback::FileReplayStreamReader>(context.GetUserData<std::filesystem::path>());
    LocalPlayer viewer;
    viewer.SignIn(MatchRecorder::FindPlayer(*file->Metadata()), "");
    m_replay.emplace(simulation, session.EventHandler(), Match::FrameLength, session.Config().m_substeps);
    m_replay->LoadReplay(std::move(file));
    if (!m_replay->Seek(m_replay->FirstFrameNumber()))
    {
        m_replay.reset();
        throw Flow::InterruptFlowException("MainMenu");
    }
    co_await Game().m_loadingScreen.ShowAsync(); // Until the level is there.
    Game().m_players.ClearPlayers();
    simulation.StartWatching(*m_replay, viewer);
    m_controls->SetRunner(&*m_replay);
}

Engine::Task<> ReplayScreen::OnPop(Flow::FlowContext& /*context*/)
{
    co_await Game().m_loadingScreen.ShowAsync();
    m_controls->SetRunner(nullptr);
    Game().m_simulation.StopWatching();
    m_replay.reset();
    Game().m_room.OnPop();
}

void ReplayScreen::OnUpdate()
{
    if (m_replay)
        Game().m_players.RecordedPlayersUpdated(Game().m_simulation.State());
}

} // namespace Game
