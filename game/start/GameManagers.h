#pragma once

#include "game/liveservices/LiveServices.h"

namespace Orvane
{
class OrvaneManager;
} // namespace Orvane

namespace Game
{

class AudioManager;
class BalancingManager;
class BoostManager;
class BotController;
class CourseManager;
class Economy;
class GameManager;
class GameModeManager;
class LeaderboardManager;
class NUFManager;
class OfferManager;
class OnlineServiceManager;
class RIROInboxManager;
class RIROLinkManager;
class RIROPlayerManager;
class RIROSimulation;
class RealtimeManager;
class SeasonConfig;
class ToyRoomController;
class VisualDataManager;

// All that a game has running. RiroGame makes it, RiroSingletonInitialiser starts those that have to be started, and
// the screens find it in their ScreenServices.
struct GameManagers
{
    // The match, and the room where it takes place.
    RIROSimulation& m_simulation;
    RealtimeManager& m_realtime;
    ToyRoomController& m_room;
    GameManager& m_game;
    GameModeManager& m_rules;
    RIROPlayerManager& m_players;
    LeaderboardManager& m_leaderboard;
    BotController& m_bots;

    // The player at this device.
    BoostManager& m_boosts;
    CourseManager& m_course;
    NUFManager& m_newUsers;
    Economy& m_economy;

    AudioManager& m_audio;
    BalancingManager& m_balancing;
    VisualDataManager& m_visuals;
    SeasonConfig& m_seasons;
    RIROLinkManager& m_links;
    LiveServices m_live;

    // Null without a back-end, all of them.
    Orvane::OrvaneManager* m_orvane = nullptr;
    OnlineServiceManager* m_account = nullptr;
    RIROInboxManager* m_inbox = nullptr;
    OfferManager* m_offers = nullptr;
};

} // namespace Game
