#include "game/screens/match/ToyRoomPopup.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"
#include "game/audio/AudioManager.h"
#include "game/online/RealtimeManager.h"
#include "game/player/BoostManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<ToyRoomPopup> s_type;
} // namespace

Engine::Task<> ToyRoomPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    ToyRoomController& room = Game().m_room;
    m_loadMenu = {room.OnLoadMenu(), [this](bool manualDisconnect) { LoadMenuAsync(manualDisconnect).Forget(); }};
    Game().m_boosts.LoadCachedValues();
    room.OnPush();
    const Realtime::IRealtimeLayer& layer = Game().m_realtime.Layer();
    if (layer.IsConnected())
        room.SilentDisconnect();
    while (layer.IsConnected())
        co_await Engine::NextFrame();

    const Engine::Task<bool> joining = room.JoinRoom(context.GetUserData<ToyRoomController::JoinRoomContext>());
    if (!co_await joining)
        throw Flow::InterruptFlowException("MainMenu");
    Game().m_audio.StartMusic(AudioManager::MusicType::Toy);
}

Engine::Task<> ToyRoomPopup::OnPop(Flow::FlowContext& /*context*/)
{
    m_loadMenu.Reset();
    co_await Game().m_loadingScreen.ShowAsync();
    Game().m_room.OnPop();
}

Engine::Task<> ToyRoomPopup::LoadMenuAsync(bool manualDisconnect)
{
    Core::Log::Info(LogID::GAME, "Loading Menu, manualDisconnect = {0}", manualDisconnect);
    co_await Game().m_loadingScreen.ShowAsync();
    Flow().ReliableTrigger("MainMenu");
}

} // namespace Game
