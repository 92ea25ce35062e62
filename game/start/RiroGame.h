#pragma once

#include "engine/application/Application.h"
#include "game/economy/Economy.h"
#include "game/inbox/OrvaneMessageSource.h"
#include "game/offers/OfferManager.h"
#include "game/online/OnlineServiceManager.h"
#include "game/remoteconfig/SeasonConfig.h"
#include "game/start/GameManagers.h"
#include "game/start/LocalGame.h"
#include "game/start/RIROLinkManager.h"
#include "game/start/RiroPlatform.h"
#include "game/start/RiroSingletonInitialiser.h"
#include "services/rooms/transport/Link.h"

namespace Game
{

// The whole game on one device. All programs start it in this way, with or without a window:
//
//     RiroGame game({.m_userId = PlayerId(100), .m_alias = "Ann"}, connector);
//     game.Start();
//     const Engine::Task<bool> joining = game.JoinRoom(GameMode::BestOf);
//     while (...)
//         game.Application().Step();
//
// Any number play side by side in one process. The same platform and the same steps on a virtual clock give the same
// match, to the bit.
class RiroGame
{
public:
    // The connector leads to the rooms.
    RiroGame(RiroPlatform platform, Rooms::Connector connector);

    // Signs the player in, and brings up all managers. Ends with whether that has succeeded; a fault in one of them is
    // an error. Once more, it begins anew: with another profile, say.
    using OnProgress = Core::SingletonDependencyInitialiser::ProgressChangedDelegate;
    Engine::Task<bool> StartManagers(OnProgress onProgress = {});
    // The same for those who have nothing to show meanwhile. Without success it is an error.
    void Start();

    Engine::Application& Application() { return m_application; }
    const GameManagers& Managers() const { return *m_managers; }
    RIROSimulation& Simulation() { return *m_simulation; }
    const GameState& State() const { return m_simulation->State(); }
    const LocalPlayer& Player() const { return m_player; }

    // Into a room with others, or a new one, once the managers have started. Ends with whether that has succeeded.
    Engine::Task<bool> JoinRoom(GameMode mode);

private:
    void PrepareProfile();
    void PrepareBackEnd();
    void PrepareRooms(Rooms::Connector connector);
    GameManagers CollectManagers();

    const RiroPlatform m_platform;
    LocalPlayer m_player;
    SceneStage m_scenes;
    OnlineServiceManager m_account;
    std::optional<Economy> m_economy;
    OnlineServices m_onlineServices;
    SeasonConfig m_seasons;
    Orvane::OrvaneManager* m_orvane = nullptr; // These four only with a back-end.
    std::optional<OfferManager> m_offers;
    std::optional<OrvaneMessageSource> m_messages;
    std::optional<RIROInboxManager> m_inbox;
    RIROLinkManager m_links;
    std::optional<GameManagers> m_managers;
    LocalGame m_localGame;
    MatchContent m_content;
    std::optional<RIROSimulation> m_simulation; // Outlives what refers to it in the application.
    Engine::Application m_application;
};

} // namespace Game
