#include "game/start/RiroGame.h"

#include "engine/audio/Audio.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/http/CurlTransport.h"
#include "engine/objects/Instantiate.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "game/audio/AudioManager.h"
#include "game/bots/BotController.h"
#include "game/customization/VisualDataManager.h"
#include "game/data/BalancingManager.h"
#include "game/followers/GameManager.h"
#include "game/followers/LeaderboardManager.h"
#include "game/liveservices/RIROAdvertising.h"
#include "game/liveservices/RIROIAPManager.h"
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
#include "packages/core/logging/AutoEngineLogInitializer.h"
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

// Moved by the program, in steps that a slow back-end must not change.
bool IsVirtual(const std::shared_ptr<const Engine::ClockSource>& clock)
{
    return std::dynamic_pointer_cast<const Engine::VirtualClockSource>(clock) != nullptr;
}

// The account of the match has the standard output for itself.
void PrintErrors(Engine::MessageType type, std::string_view text, const Engine::Object*)
{
    if (type == Engine::MessageType::Error || type == Engine::MessageType::Exception)
        std::fprintf(stderr, "%.*s\n", int(text.size()), text.data());
}

// The same secret in the next run: the game may be ended while the player has a place in a room.
std::string ProveIdentity()
{
    std::string secret = RIROSave::RoomSecret.Get();
    if (secret.empty())
    {
        secret = Rooms::Client::MakeSecret();
        RIROSave::RoomSecret.Set(secret);
    }
    return secret;
}

} // namespace

RiroGame::RiroGame(RiroPlatform platform, Rooms::Connector connector)
    : m_platform(std::move(platform)),
      m_account(m_player, m_platform.m_connectionScreens, m_platform.m_alias),
      m_onlineServices{
          m_platform.m_backEnd ? static_cast<const IBackEnd&>(m_account) : Absent<NoBackEnd>(),
          m_platform.m_connectionScreens, m_platform.m_live.m_advertising, m_platform.m_live.m_errorReports},
      m_links(m_platform.m_live.m_sharing),
      m_localGame(
          m_player, {m_platform.m_stage ? *m_platform.m_stage : m_scenes, m_platform.m_live.m_advertising,
                     m_platform.m_live.m_matchReports, m_seasons}),
      m_application(
          {.m_clock = m_platform.m_clock,
           .m_assets = Engine::OpenContent(),
           .m_audio = m_platform.m_audio,
           .m_fonts = m_platform.m_fonts,
           .m_persistentFolder = m_platform.m_dataFolder,
           .m_randomSeed = m_platform.m_randomSeed,
           .m_repeatable = IsVirtual(m_platform.m_clock)})
{
    m_player.SignIn(m_platform.m_userId, m_platform.m_alias);
    m_application.Do(
        [&]
        {
            if (!m_platform.m_hasLog)
                Engine::Console::Current().SetSink(PrintErrors);
            Engine::Device::Current().m_systemLanguage = m_platform.m_language;
            Engine::Device::Current().m_country = m_platform.m_country;
            Engine::Device::Current().m_streamingAssetsFolder = Engine::BuiltFolder() / "streaming_assets";
            if (m_platform.m_audio)
                Engine::Audio::Current().LoadBank(Engine::Device::Current().m_streamingAssetsFolder / "Sounds.bank");
            Engine::GameObject::Create("Log").AddComponent<Core::AutoEngineLogInitializer>(); // Before anybody logs.
            PrepareProfile();
            if (m_platform.m_isReturning && !NUFManager::GetNUFCompleted())
                NUFManager::Instance()->SetNUFPart(NUFManager::NUF_PART_COUNT);
            if (m_platform.m_backEnd)
                PrepareBackEnd();
            PrepareRooms(std::move(connector));
            m_managers.emplace(CollectManagers());
        });
}

void RiroGame::PrepareProfile()
{
    RIROSave::Instance(); // From now on it writes the profile's changes.
    m_economy.emplace(
        *BalancingManager::Instance(), *BoostManager::Instance(),
        EconomyServices{m_platform.m_popups, m_platform.m_live.m_economyReports});
    NUFManager& flow = *NUFManager::Instance();
    flow.m_balancing = BalancingManager::Instance();
    flow.m_course = CourseManager::Instance();
    flow.m_wallet = &m_economy->m_rewards;
}

GameManagers RiroGame::CollectManagers()
{
    return {
        .m_simulation = *m_simulation,
        .m_realtime = *RealtimeManager::Instance(),
        .m_room = ToyRoomController::Instance(),
        .m_game = *GameManager::Instance(),
        .m_rules = *GameModeManager::Instance(),
        .m_players = *RIROPlayerManager::Instance(),
        .m_leaderboard = *LeaderboardManager::Instance(),
        .m_bots = *BotController::Instance(),
        .m_boosts = *BoostManager::Instance(),
        .m_course = *CourseManager::Instance(),
        .m_newUsers = *NUFManager::Instance(),
        .m_economy = *m_economy,
        .m_audio = *AudioManager::Instance(),
        .m_balancing = *BalancingManager::Instance(),
        .m_visuals = *VisualDataManager::Instance(),
        .m_seasons = m_seasons,
        .m_links = m_links,
        .m_live = m_platform.m_live,
        .m_orvane = m_orvane,
        .m_account = m_orvane ? &m_account : nullptr,
        .m_inbox = m_inbox ? &*m_inbox : nullptr,
        .m_offers = m_offers ? &*m_offers : nullptr};
}

void RiroGame::PrepareBackEnd()
{
    if (IsVirtual(m_platform.m_clock))
        Engine::IHttpTransport::SetCurrent(
            std::make_shared<Engine::CurlTransport>(Engine::CurlTransport::Waiting::InTheNextFrame));
    auto& config = Engine::Asset::Create<Orvane::ConnectionConfig>();
    config.m_deployment = *m_platform.m_backEnd;
    Core::ConfigManager::Instance().SetConfig(config);
    auto& orvane = Engine::GameObject::Create("Orvane").AddComponent<Orvane::OrvaneManager>();
    orvane.m_languageAcceptHeader = []
    { return Localisation::LocalisationManager::Instance()->CurrentLanguageDetails().m_acceptHeader; };
    RemoteConfigManager::Instance().OnConfigsLoaded().Add([this](const RemoteConfigManager::Resources& resources)
                                                          { m_seasons.LoadFromRemoteConfig(resources); });
    m_offers.emplace(m_seasons, m_platform.m_live.m_catalogue, m_platform.m_popups);
    m_messages.emplace(orvane);
    m_inbox.emplace(*m_messages, m_economy->m_rewards);
    m_orvane = &orvane;
}

void RiroGame::PrepareRooms(Rooms::Connector connector)
{
    m_simulation.emplace(m_content, *GameModeManager::Instance(), *BotController::Instance(), m_localGame, Config);
    Engine::GameObject& object = Engine::GameObject::CreateDetached("Realtime");
    auto& layer = object.AddComponent<Realtime::RoomServiceRealtimeLayer>();
    layer.m_applicationId = Engine::Device::BuiltName();
    const Realtime::RoomServers& given = m_platform.m_roomServers;
    const Realtime::RoomServers servers = given.empty() ? Realtime::RoomServers{{RoomRegion, ""}} : given;
    for (const auto& [region, address] : servers)
        layer.m_servers.push_back({region, address});
    layer.m_userSecret = ProveIdentity;
    layer.SetConnector(std::move(connector));
    auto& realtime = object.AddComponent<RealtimeManager>();
    realtime.m_config =
        &Engine::Instantiate(*Engine::LoadResource<Realtime::RealtimeConfig>("Realtime/RealtimeConfig"));
    for (const auto& [region, address] : servers)
        if (!realtime.m_config->GetRegionDataFromToken(region))
            throw std::runtime_error("There is no region " + region);
    realtime.m_config->m_version = Engine::Device::Current().m_applicationVersion;
    realtime.m_simulator = &*m_simulation;
    realtime.m_localPlayer = &m_player;
    realtime.m_services = &m_onlineServices;
    realtime.m_players = RIROPlayerManager::Instance();
    realtime.m_players->m_visuals = VisualDataManager::Instance();
    realtime.m_latency = LatencyTracker::Instance();
    object.Place(Engine::SceneList::Current().Active());
    if (!m_simulation->FramePacer()) // What is wrong stands in the log.
        throw std::runtime_error("The game can't play in rooms");
    ToyRoomController::Instance().Follow(realtime);
    m_localGame.Follow(*m_simulation, realtime, *m_economy);
}

Engine::Task<bool> RiroGame::StartManagers(OnProgress onProgress)
{
    RiroSingletonInitialiser initialiser;
    initialiser.m_managers = &*m_managers;
    if (!co_await initialiser.Run(std::move(onProgress)))
        co_return false;
    m_simulation->GetMatch().LeaveLevel();
    m_simulation->SetAbandoned(false);
    m_content = MatchContent::Load(*BalancingManager::Instance());
    m_managers->m_realtime.m_config->m_matchRules =
        Engine::Format("{0:X16}{1:X8}", m_content.m_hash, m_managers->m_bots.RecordingsCrc());
    m_platform.m_live.m_store.Start(m_economy->m_rewards, m_orvane, m_offers ? &*m_offers : nullptr);
    co_return true;
}

void RiroGame::Start()
{
    const Engine::Task<bool> start = m_application.Do([this] { return StartManagers(); });
    while (!start.IsComplete())
    {
        m_application.Step();
        if (m_orvane)
            std::this_thread::sleep_for(std::chrono::microseconds(100)); // It answers in its own time.
    }
    if (!start.Result())
        throw std::runtime_error("The game can't start");
}

Engine::Task<bool> RiroGame::JoinRoom(GameMode mode)
{
    if (m_content.m_levels.empty())
        throw std::logic_error("The game has to be started before it joins a room");
    return m_application.Do([mode] { return ToyRoomController::Instance().JoinRoom({.m_gameMode = mode}); });
}

} // namespace Game
