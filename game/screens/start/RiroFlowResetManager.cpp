#include "game/screens/start/RiroFlowResetManager.h"

#include "engine/async/FrameLoop.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/interface/RIROFlowManager.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/liveservices/RIROIAPManager.h"
#include "game/online/RealtimeManager.h"
#include "game/start/RiroGame.h"

namespace Game
{

using Engine::Task;

Task<> RiroFlowResetManager::ResetFlowCloudSave()
{
    if (!m_resetting || m_resetting->IsComplete())
        m_resetting = Reset();
    return *m_resetting;
}

Task<> RiroFlowResetManager::Reset()
{
    m_flow.m_hasStarted = false;
    m_game.Simulation().SetAbandoned(true);              // Until the managers start.
    m_game.Managers().m_economy.m_chests.ReloadChests(); // Or the former player's would be saved with the next change.
    const ScreenServices& screens = m_flow.Game();
    screens.m_live.m_analytics.OnProfileChanged();
    const Task<> cover = screens.m_loadingScreen.ShowAsync();
    co_await CloseScreens();
    co_await cover;
    if (m_game.Managers().m_orvane)
        ResetOrvane();
    co_await CloseScreens(); // A popup may have opened meanwhile.
    m_flow.Restart();
    co_await Engine::Until([this] { return !m_flow.IsTransitioning(); });
    screens.m_live.m_store.RestorePurchases(true).Forget();
}

// Up to the state in which all managers start. What is on its way comes to its end first, and may lead anywhere.
Task<> RiroFlowResetManager::CloseScreens()
{
    Flow::FlowState& boot = *m_flow.m_flowMachine->FindState("Boot");
    RealtimeManager& realtime = m_flow.Game().m_realtime;
    while (m_flow.IsTransitioning() || realtime.Layer().IsConnected() || m_flow.ActiveState() != &boot)
    {
        if (!m_flow.IsTransitioning() && realtime.Layer().IsConnected())
            realtime.Disconnect(Realtime::ErrorCode::CloudReset);
        else if (!m_flow.IsTransitioning())
            m_flow.TraverseToState(boot);
        co_await Engine::NextFrame();
    }
}

// Its services end with its object. It has to be back before it connects, for which the start waits with a limit.
void RiroFlowResetManager::ResetOrvane()
{
    Orvane::OrvaneManager& orvane = *m_game.Managers().m_orvane;
    orvane.GetService<Orvane::UserService>()->Logout();
    orvane.GetGameObject().SetActive(false);
    orvane.ForceDisconnect();
    orvane.GetGameObject().SetActive(true);
    orvane.Connect().Forget();
}

} // namespace Game
