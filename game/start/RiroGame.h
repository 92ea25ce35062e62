#pragma once

#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "game/economy/Economy.h"
#include "game/economy/NoEconomyServices.h"
#include "game/followers/NoServices.h"
#include "game/inbox/OrvaneMessageSource.h"
#include "game/liveservices/NoLiveServices.h"
#include "game/offers/IStoreCatalogue.h"
#include "game/offers/OfferManager.h"
#include "game/online/NoOnlineServices.h"
#include "game/online/OnlineServiceManager.h"
#include "game/remoteconfig/SeasonConfig.h"
#include "game/start/LocalGame.h"
#include "game/start/RIROLinkManager.h"
#include "game/start/RiroSingletonInitialiser.h"
#include "services/rooms/transport/Link.h"

#include <optional>
#include <string>

namespace Game
{

// The phone or program that the game runs on, and who plays there.
struct RiroPlatform
{
    PlayerId m_userId = {}; // Without a back-end. At least 8: the numbers below are the bots'.
    std::string m_alias = {};
    std::optional<Orvane::Deployment> m_backEnd = {};        // Then the player signs in there.
    std::shared_ptr<const Engine::ClockSource> m_clock = {}; // The machine's, when there is none.
    std::shared_ptr<Engine::AudioDevice> m_audio = {};       // Silence, when there is none.
    std::shared_ptr<const Engine::FontSource> m_fonts = {};  // Boxes for letters, when there is none.
    std::filesystem::path m_dataFolder = {};                 // Of the profile, which is forgotten without one.
    Engine::SystemLanguage m_language = Engine::SystemLanguage::English;
    std::uint64_t m_randomSeed = 0;                    // Another one each time, when it is 0.
    bool m_isReturning = false;                        // Through the guided matches, even without a profile.
    IMatchStage* m_stage = nullptr;                    // Where matches are seen, if anywhere.
    IConnectionScreens* m_connectionScreens = nullptr; // Where the player hears of the connection, if anywhere.
    IPopups* m_popups = nullptr;                       // Where the player sees what they get, if anywhere.
};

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
    // Forgets everything about the player but what the profile holds now. Starting does so, too.
    void LoadProfile();

    Engine::Application& Application() { return m_application; }
    RIROSimulation& Simulation() { return *m_simulation; }
    const GameState& State() const { return m_simulation->State(); }
    const LocalPlayer& Player() const { return m_player; }
    Economy& GetEconomy() { return *m_economy; }
    SeasonConfig& Seasons() { return m_seasons; }
    RIROLinkManager& Links() { return m_links; }
    // Null without a back-end.
    Orvane::OrvaneManager* BackEnd() { return m_managers->m_orvane; }
    OnlineServiceManager* Account() { return m_managers->m_account; }
    OfferManager* Offers() { return m_offers ? &*m_offers : nullptr; }
    RIROInboxManager* Inbox() { return m_inbox ? &*m_inbox : nullptr; }
    LiveServices Services() { return m_live.Services(); }

    // Into a room with others, or a new one. Ends with whether that has succeeded.
    Engine::Task<bool> JoinRoom(GameMode mode);

private:
    void PrepareProfile();
    void PrepareBackEnd(Orvane::Deployment backEnd);
    void PrepareRooms(Rooms::Connector connector);

    LocalPlayer m_player;
    SceneStage m_scenes;
    NoBackEnd m_backEnd;
    NoConnectionScreens m_noScreens;
    NoLiveServices m_live;
    NoErrorReports m_errorReports;
    OnlineServiceManager m_account;
    NoMatchReports m_reports;
    NoPopups m_noPopups;
    IPopups& m_popups;
    NoEconomyReports m_economyReports;
    std::optional<Economy> m_economy;
    OnlineServices m_onlineServices;
    NoStoreCatalogue m_store;
    SeasonConfig m_seasons;
    std::optional<OfferManager> m_offers; // These only with a back-end.
    std::optional<OrvaneMessageSource> m_messages;
    std::optional<RIROInboxManager> m_inbox;
    RIROLinkManager m_links{m_live.m_sharing};
    std::optional<StartedManagers> m_managers;
    LocalGame m_localGame;
    MatchContent m_content;
    std::optional<RIROSimulation> m_simulation; // Outlives what refers to it in the application.
    Engine::Application m_application;
};

} // namespace Game
