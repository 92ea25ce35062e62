#include "game/start/RiroGame.h"

#include "engine/audio/Audio.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/diagnostics/CrashReporter.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "game/bots/BotController.h"
#include "game/customization/VisualDataManager.h"
#include "game/data/BalancingManager.h"
#include "game/match/GameModeManager.h"
#include "game/online/LatencyTracker.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/RealtimeManager.h"
#include "game/online/ToyRoomController.h"
#include "game/player/BoostManager.h"
#include "game/player/CourseManager.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "game/rooms/RoomServiceRealtimeLayer.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/localisation/LocalisationManager.h"

#include <cstdio>
#include <thread>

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

RiroGame::RiroGame(RiroPlatform platform, Rooms::Connector connector)
    : m_account(m_player, platform.m_connectionScreens ? *platform.m_connectionScreens : m_noScreens, platform.m_alias),
      m_popups(platform.m_popups ? *platform.m_popups : m_noPopups),
      m_onlineServices{
          platform.m_backEnd ? static_cast<const IBackEnd&>(m_account) : m_backEnd,
          platform.m_connectionScreens ? *platform.m_connectionScreens : m_noScreens, m_live.m_advertising,
          m_errorReports},
      m_localGame(m_player, {platform.m_stage ? *platform.m_stage : m_scenes, m_live.m_advertising, m_reports}),
      m_application(
          {.m_clock = platform.m_clock,
           .m_assets = Engine::OpenContent(),
           .m_audio = platform.m_audio,
           .m_fonts = std::move(platform.m_fonts),
           .m_persistentFolder = std::move(platform.m_dataFolder),
           .m_randomSeed = platform.m_randomSeed,
           .m_repeatable = std::dynamic_pointer_cast<const Engine::VirtualClockSource>(platform.m_clock) != nullptr})
{
    m_player.SignIn(platform.m_userId, platform.m_alias);
    m_application.Do(
        [&]
        {
            Engine::Console::Current().SetSink(PrintErrors);
            Engine::Device::Current().m_systemLanguage = platform.m_language;
            Engine::Device::Current().m_streamingAssetsFolder = Engine::BuiltFolder() / "streaming_assets";
            if (platform.m_audio)
                Engine::Audio::Current().LoadBank(Engine::Device::Current().m_streamingAssetsFolder / "Sounds.bank");
            PrepareProfile();
            if (platform.m_isReturning && !NUFManager::GetNUFCompleted())
                NUFManager::Instance()->SetNUFPart(NUFManager::NUF_PART_COUNT);
            if (platform.m_backEnd)
                PrepareBackEnd(*std::move(platform.m_backEnd));
            PrepareRooms(std::move(connector));
        });
}

void RiroGame::PrepareProfile()
{
    RIROSave::Instance(); // From now on it writes the profile's changes.
    m_economy.emplace(
        *BalancingManager::Instance(), *BoostManager::Instance(), EconomyServices{m_popups, m_economyReports});
    NUFManager& flow = *NUFManager::Instance();
    flow.m_balancing = BalancingManager::Instance();
    flow.m_course = CourseManager::Instance();
    flow.m_wallet = &m_economy->m_currency;
    m_managers.emplace(StartedManagers{m_live.Services(), *m_economy, m_links});
}

void RiroGame::LoadProfile()
{
    m_economy->LoadProfile();
    BoostManager::Instance()->LoadCachedValues();
    if (m_inbox)
        m_inbox->Load();
    if (m_offers)
        m_offers->Load();
}

void RiroGame::PrepareBackEnd(Orvane::Deployment backEnd)
{
    auto& config = Engine::Asset::Create<Orvane::ConnectionConfig>();
    config.m_deployment = std::move(backEnd);
    Core::ConfigManager::Instance().SetConfig(config);
    auto& orvane = Engine::GameObject::Create("Orvane").AddComponent<Orvane::OrvaneManager>();
    orvane.m_languageAcceptHeader = []
    { return Localisation::LocalisationManager::Instance()->CurrentLanguageDetails().m_acceptHeader; };
    RemoteConfigManager::Instance().OnConfigsLoaded().Add([this](const RemoteConfigManager::Resources& resources)
                                                          { m_seasons.LoadFromRemoteConfig(resources); });
    m_offers.emplace(m_seasons, m_store, m_popups);
    m_messages.emplace(orvane);
    m_inbox.emplace(*m_messages, m_economy->m_rewards);
    m_managers->m_orvane = &orvane;
    m_managers->m_account = &m_account;
    m_managers->m_inbox = &*m_inbox;
}

void RiroGame::PrepareRooms(Rooms::Connector connector)
{
    m_simulation.emplace(m_content, *GameModeManager::Instance(), *BotController::Instance(), m_localGame, Config);
    Engine::GameObject& object = Engine::GameObject::CreateDetached("Realtime");
    auto& layer = object.AddComponent<Realtime::RoomServiceRealtimeLayer>();
    layer.m_applicationId = Engine::Device::BuiltName();
    layer.m_servers = {{RoomRegion, RoomRegion}};
    layer.SetConnector(std::move(connector));
    auto& realtime = object.AddComponent<RealtimeManager>();
    realtime.m_config = Engine::LoadResource<Realtime::RealtimeConfig>("Realtime/RealtimeConfig");
    realtime.m_simulator = &*m_simulation;
    realtime.m_localPlayer = &m_player;
    realtime.m_services = &m_onlineServices;
    realtime.m_players = RIROPlayerManager::Instance();
    realtime.m_players->m_visuals = VisualDataManager::Instance();
    realtime.m_latency = LatencyTracker::Instance();
    object.Place(Engine::SceneList::Current().Active());
    ToyRoomController::Instance().m_realtime = &realtime;
    m_localGame.Follow(*m_simulation, realtime, *m_economy);
}

Engine::Task<bool> RiroGame::StartManagers(OnProgress onProgress)
{
    RiroSingletonInitialiser initialiser;
    initialiser.m_managers = &*m_managers;
    const Engine::Task<bool> start = initialiser.Run(std::move(onProgress));
    if (!co_await start)
        co_return false;
    m_simulation->GetMatch().LeaveLevel();
    m_content = MatchContent::Load(*BalancingManager::Instance());
    if (m_offers)
        m_offers->Load();
    if (const std::string session = m_live.m_analytics.SessionID(); !session.empty())
        Engine::CrashReporter::Current().SetKey("Session ID", session);
    co_return true;
}

void RiroGame::Start()
{
    const Engine::Task<bool> start = m_application.Do([this] { return StartManagers(); });
    while (!start.IsComplete())
    {
        m_application.Step();
        if (BackEnd())
            std::this_thread::sleep_for(std::chrono::microseconds(100)); // It answers in its own time.
    }
    if (!start.Result())
        throw std::runtime_error("The game can't start");
}

Engine::Task<bool> RiroGame::JoinRoom(GameMode mode)
{
    return m_application.Do([mode] { return ToyRoomController::Instance().JoinRoom({.m_gameMode = mode}); });
}

} // namespace Game
