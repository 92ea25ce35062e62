#include "game/screens/start/RiroFlowResetManager.h"

#include "engine/diagnostics/Console.h"
#include "engine/diagnostics/CrashReporter.h"
#include "game/online/RealtimeManager.h"
#include "game/screens/flow/RIROFlowManager.h"
#include "game/start/RiroGame.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Engine::Task;

Task<> RiroFlowResetManager::ResetFlowCloudSave()
{
    const ScreenServices& screens = m_flow.Game();
    co_await screens.m_loadingScreen.ShowAsync();
    bool isReset = false;
    try
    {
        co_await Reset();
        isReset = true;
    }
    catch (...)
    {
        Core::Log::Exception(LogID::CORE, Engine::Describe(std::current_exception()));
        Engine::CrashReporter::Current().Exception(std::current_exception());
    }
    co_await screens.m_loadingScreen.HideAsync();
    if (!isReset)
        co_return;
    m_flow.Restart();
    screens.m_live.m_store.RestorePurchases(true).Forget();
}

Task<> RiroFlowResetManager::Reset()
{
    if (m_game.BackEnd())
        co_await ResetOrvane();
    m_flow.Game().m_realtime.Disconnect(Realtime::ErrorCode::CloudReset);
    if (!m_game.BackEnd())
        co_return;
    Core::SingletonDependencyInitialiser initialiser;
    initialiser.AddSingleton(*m_game.BackEnd());
    initialiser.AddSingleton(*m_game.Account());
    const Task<bool> signIn = initialiser.Run();
    co_await signIn;
}

// Its services end with its object. It has to be back before it connects.
Task<> RiroFlowResetManager::ResetOrvane()
{
    Orvane::OrvaneManager& orvane = *m_game.BackEnd();
    orvane.GetService<Orvane::UserService>()->Logout();
    orvane.GetGameObject().SetActive(false);
    orvane.ForceDisconnect();
    orvane.GetGameObject().SetActive(true);
    return orvane.Connect();
}

} // namespace Game
