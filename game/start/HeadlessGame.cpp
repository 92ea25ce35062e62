#include "game/start/HeadlessGame.h"

#include "engine/diagnostics/Console.h"
#include "engine/scenes/Assets.h"
#include "game/bots/BotController.h"
#include "game/data/BalancingManager.h"
#include "game/match/GameModeManager.h"
#include "game/online/OnlineServices.h"
#include "game/online/RealtimeManager.h"
#include "game/online/ToyRoomController.h"
#include "game/player/BoostManager.h"
#include "game/profile/RIROSave.h"
#include "game/rooms/RoomServiceRealtimeLayer.h"

#include <cstdio>

namespace Game
{

namespace
{

constexpr Rollback::RollbackConfig Config{
    .m_maxPredictionFrames = 8,
    .m_maxPlayerSlots = 8,
    .m_maxGameStateBufferCapacity = 4096,
    .m_maxInputStateBufferCapacity = 512,
    .m_substeps = 6};

constexpr const char* RoomRegion = "EU";

// The account of the match has the standard output for itself.
void PrintErrors(Engine::MessageType type, std::string_view text, const Engine::Object*)
{
    if (type == Engine::MessageType::Error || type == Engine::MessageType::Exception)
        std::fprintf(stderr, "%.*s\n", int(text.size()), text.data());
}

} // namespace

HeadlessGame::HeadlessGame(HeadlessGameSettings settings)
    : m_application(
          {.m_clock = std::move(settings.m_clock),
           .m_assets = std::make_shared<Engine::FolderSource>("content"),
           .m_randomSeed = settings.m_randomSeed,
           .m_repeatable = true})
{
    const Engine::Context::Scope current(m_application.GetContext());
    Engine::Console::Current().SetSink(PrintErrors);
    OnlineServices::Current().m_currentUser = {settings.m_userId, std::move(settings.m_alias)};

    RIROSave::Instance(); // From now on it writes the profile's changes.
    const BalancingManager& balancing = *BalancingManager::Instance();
    BoostManager::Instance()->LoadCachedValues();
    BotController& bots = *BotController::Instance();
    bots.SetRecordings(
        std::make_shared<Engine::FolderSource>("content/Bundles/bots"), balancing.GetSettings<BotBalancingSettings>());

    m_content = MatchContent::Load(balancing);
    m_simulation.emplace(m_content, *GameModeManager::Instance(), bots, m_localGame, Config);
    m_localGame.Follow(*m_simulation);

    Engine::GameObject& object = Engine::GameObject::CreateDetached("Realtime");
    auto& layer = object.AddComponent<Realtime::RoomServiceRealtimeLayer>();
    layer.m_applicationId = "riro";
    layer.m_servers = {{RoomRegion, RoomRegion}};
    layer.SetConnector(std::move(settings.m_connector));
    auto& realtime = object.AddComponent<RealtimeManager>();
    realtime.m_config = Engine::LoadResource<Realtime::RealtimeConfig>("Realtime/RealtimeConfig");
    realtime.m_simulator = &*m_simulation;
    object.Place(Engine::SceneList::Current().Active());
}

Engine::Task<bool> HeadlessGame::JoinRoom(GameMode mode)
{
    return m_application.Do([mode] { return ToyRoomController::Instance().JoinRoom({.m_gameMode = mode}); });
}

} // namespace Game
