#include "game/screens/match/ToyRoomPopup.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"
#include "game/audio/AudioManager.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/interface/RateGameManager.h"
#include "game/liveservices/RIROAdvertising.h"
#include "game/online/RealtimeManager.h"
#include "game/player/NUFManager.h"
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
    m_loadMatch = {room.OnLoadMatch(), [this](GameMode mode) { LoadMatchAsync(mode).Forget(); }};
    Game().m_audio.StartMusic(AudioManager::MusicType::Toy);
    room.OnPush();
    const Realtime::IRealtimeLayer& layer = Game().m_realtime.Layer();
    if (layer.IsConnected()) // Still, after it didn't get into another room.
    {
        room.SilentDisconnect();
        co_await Engine::NextFrame(); // The end is told then, and isn't the next connection's.
    }

    const auto& wish = context.GetUserData<ToyRoomController::JoinRoomContext>();
    m_isGuided = wish.m_gameMode == GameMode::NUF;
    if (!co_await room.JoinRoom(wish))
        throw Flow::InterruptFlowException("MainMenu");
}

Engine::Task<> ToyRoomPopup::OnPop(Flow::FlowContext& /*context*/)
{
    StopListening();
    co_await Game().m_loadingScreen.ShowAsync();
    Game().m_room.OnPop();
}

void ToyRoomPopup::StopListening()
{
    m_loadMenu.Reset();
    m_loadMatch.Reset();
}

Engine::Task<> ToyRoomPopup::LoadMenuAsync(bool manualDisconnect)
{
    Core::Log::Info(LogID::GAME, "Loading Menu, manualDisconnect = {0}", manualDisconnect);
    if (manualDisconnect && !m_isGuided && NUFManager::GetNUFCompleted() && !Game().m_rating.CanShowRateGame())
        co_await PlayInterstitial();
    co_await Game().m_loadingScreen.ShowAsync();
    Flow().ReliableTriggerWithContext("MainMenu", ReturnToMenuContext(manualDisconnect));
}

// The lobby may be open, and has to close first.
Engine::Task<> ToyRoomPopup::LoadMatchAsync(GameMode mode) const
{
    RIROFlowManager& flow = Flow(); // It stays.
    co_await Game().m_loadingScreen.ShowAsync();
    while (flow.IsTransitioning())
        co_await Engine::NextFrame();
    flow.TraverseToState(*flow.m_flowMachine->FindState("Boot"));
    flow.CreatePublicRoom(mode).Forget();
}

Engine::Task<> ToyRoomPopup::PlayInterstitial() const
{
    constexpr std::string_view INTERSTITIAL_PLACEMENT_ID = "Back_to_menu";
    Core::Log::Info(LogID::CORE, "Playing interstitial...");
    co_await Game().m_live.m_advertising.Play("ToMenu", INTERSTITIAL_PLACEMENT_ID);
    Core::Log::Info(LogID::CORE, "Finished interstitial...");
}

} // namespace Game
