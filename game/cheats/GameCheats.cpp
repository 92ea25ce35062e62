#include "game/cheats/GameCheats.h"

#include "engine/device/Device.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "game/cloudsave/ICloudSaveScreens.h"
#include "game/customization/AVisualDatabase.h"
#include "game/customization/CustomizationUtils.h"
#include "game/data/BalancingManager.h"
#include "game/economy/Economy.h"
#include "game/followers/LeaderboardManager.h"
#include "game/liveservices/RiroCloudSaveManager.h"
#include "game/match/RIROSimulation.h"
#include "game/offers/OfferManager.h"
#include "game/online/RealtimeManager.h"
#include "game/player/BoostManager.h"
#include "game/player/NUFManager.h"
#include "game/profile/PlayerProfile.h"
#include "game/remoteconfig/SeasonConfig.h"
#include "game/rooms/RoomServiceRealtimeLayer.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/replay/FileReplayStreamReader.h"
#include "packages/ui/cheats/CheatSystemScreen.h"

namespace Game
{

using EventType = HostEventInput::EventType;
using Season = SeasonConfig::Season;

namespace
{

const Engine::RegisteredType<GameCheats> s_type;

constexpr const char* Number = "number";
constexpr const char* DuringLevel = "during a level";

bool IsNumber(const std::string& value)
{
    constexpr std::size_t MostDigits = 9;
    return !value.empty() && value.size() <= MostDigits && value.find_first_not_of("0123456789") == value.npos;
}

std::filesystem::path RecordingPath()
{
    const std::filesystem::path& folder = Engine::Device::Current().m_persistentFolder;
    if (!folder.empty())
        return folder / "match.replay";
    return std::filesystem::temp_directory_path() / Engine::Format("match-{0}.replay", getpid());
}

} // namespace

void GameCheats::Describe(Engine::TypeBuilder<GameCheats>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &GameCheats::m_confirmation, &GameCheats::m_frameRate, &GameCheats::m_matchOverlay,
        &GameCheats::m_recordingIndicator>();
}

void GameCheats::OfferMenu(const GameManagers& game, IPopups& screens)
{
    auto& cheats = Engine::Instantiate(*Engine::LoadResource<GameCheats>("Interface/CheatMenu"));
    Engine::KeepOnLoad(cheats.GetGameObject());
    cheats.m_game.emplace(game);
    cheats.m_matchOverlay->m_game.emplace(game);
    cheats.m_recorder.emplace(game.m_simulation);
    cheats.m_screens = &screens;
    auto& menu = *cheats.GetComponent<UI::CheatSystemScreen>();
    menu.m_validators = {{Number, IsNumber}, {DuringLevel, [&match = game.m_simulation](const std::string&) {
                                                  return match.Session() && match.State().m_phase == GamePhase::Toy;
                                              }}};
    menu.AddCheats(cheats);
}

void GameCheats::OnDestroy()
{
    m_recorder.reset();
    if (Engine::Device::Current().m_persistentFolder.empty())
        std::filesystem::remove(RecordingPath());
}

std::vector<UI::Cheat> GameCheats::Cheats()
{
    std::vector<UI::Cheat> cheats{
        {{"FPS"},
         UI::Cheat::Switch{
             [this] { return m_frameRate->IsEnabled(); }, [this](bool on) { m_frameRate->ToggleDisplay(on); }}},
        {{.m_label = "Forget the player", .m_priority = 20, .m_tint = "danger"},
         [this]
         {
             m_confirmation->Show(
                 "Everything is lost, in the cloud, too, and the game ends. Really?",
                 [this] { ForgetPlayer().Forget(); }, [] {});
             return std::string();
         }}};
    for (const auto& more : {PlayerCheats(), MatchCheats(), RecordingCheats(), SeasonCheats()})
        cheats.insert(cheats.end(), more.begin(), more.end());
    return cheats;
}

// Or the next start would bring the player back from there.
Engine::Task<> GameCheats::ForgetPlayer()
{
    if (co_await m_game->m_live.m_cloudSave.DeleteCloudSaveData())
        PlayerProfile::DeleteSave();
    else
        m_confirmation->Show(
            "The cloud can't be reached, and keeps its copy. Forget the player here?", PlayerProfile::DeleteSave,
            [] {});
}

std::vector<UI::Cheat> GameCheats::PlayerCheats()
{
    Economy& economy = m_game->m_economy;
    NUFManager& newUsers = m_game->m_newUsers;
    const auto tellLevel = []
    { return Engine::Format("Level {0}, {1} XP", PlayerLevelManager::PlayerLevel(), PlayerLevelManager::PlayerXP()); };
    const auto tellPart = [] { return Engine::Format("{0} parts are done", NUFManager::GetCurrentPart()); };
    std::vector<UI::Cheat> cheats{
        {{"Coins", "Player", 0, Number},
         [&economy](const std::string& value)
         {
             const auto coins = economy.m_currency.AddCurrencyValue(std::stoi(value), CurrencyTypes::PREMIUM, true);
             return Engine::Format("{0} coins", coins);
         }},
        {{"Saved game", "Player"},
         [this]
         {
             GetComponent<UI::CheatSystemScreen>()->Hide();
             m_game->m_live.m_cloudSave.ShowSaveSelectionUI();
             return "";
         }},
        {{"Choose a save", "Player"}, [this] { return AskForSave(); }},
        {{"XP", "Player", 0, Number},
         [&economy, tellLevel](const std::string& value)
         {
             economy.m_levels.AddXP(std::stoi(value));
             return tellLevel();
         }},
        {{"A level up", "Player"},
         [&economy, tellLevel]
         {
             economy.m_levels.AddLevels(1);
             return tellLevel();
         }},
        {{"5 of each boost", "Player"},
         [&boosts = m_game->m_boosts]
         {
             for (const BoostType type : AllBoosts)
                 boosts.AddBoosts(type, 5);
             return std::string("There they are");
         }},
        {{"A new item of each kind", "Player"},
         []
         {
             for (const auto& [type, items] : CustomizationUtils::GetAcquirableCustomizationsByType())
                 if (!items.empty())
                     CustomizationUtils::UnlockCustomization(items.front());
             return "There they are";
         }},
        {{"Ask for a rating", "Player"},
         [this]
         {
             GetComponent<UI::CheatSystemScreen>()->Hide();
             m_screens->Open("RateGamePopup", {});
             return "";
         }},
        {{"Hidden items", "Player"},
         UI::Cheat::Switch{
             [] { return AVisualDatabase::HiddenElementsVisible(); },
             [](bool on) { AVisualDatabase::HiddenElementsVisible() = on; }}},
        {{"Win a chest", "Player/Chests"},
         [&chests = economy.m_chests] { return chests.TryGiveEarnedChest() ? "There it is" : "There is no room"; }},
        {{"Finish all timers", "Player/Chests"},
         [&chests = economy.m_chests]
         {
             chests.CompleteTrackers();
             return "All chests can be opened";
         }},
        {{"Skip", "Player/First matches"},
         [&newUsers, tellPart]
         {
             newUsers.SkipNUF();
             return tellPart();
         }},
        {{"Begin again", "Player/First matches"},
         [&newUsers, tellPart]
         {
             newUsers.ResetNUF();
             return tellPart();
         }},
        {{"Parts done", "Player/First matches", 0, Number},
         [&newUsers, tellPart](const std::string& value)
         {
             newUsers.SetNUFPart(std::min(std::stoi(value), NUFManager::MAX_PARTS_COMPLETED));
             return tellPart();
         }}};
    for (const auto& [name, type] : EnumNames(ChestDefinition::ChestType()))
        cheats.push_back(
            {{"Open " + std::string(name), "Player/Chests"}, [this, type = type] { return OpenStoreChest(type); }});
    return cheats;
}

// As if another phone had a save without anything in it. Neither choice changes anything.
std::string GameCheats::AskForSave()
{
    GetComponent<UI::CheatSystemScreen>()->Hide();
    RiroCloudSaveIdentifier own;
    own.PopulateValuesFromGame(PlayerProfile::GetLong(RIROSave::ACCOUNT_ID_KEY, 0));
    const auto isOpen = std::make_shared<bool>(true);
    const auto choose = [isOpen] { *isOpen = false; };
    m_screens->Open("CloudConflict", CloudConflictData{{}, choose, own, choose, [isOpen] { return *isOpen; }});
    return {};
}

std::string GameCheats::OpenStoreChest(ChestDefinition::ChestType type)
{
    const std::string id = "coin_chest_" + std::to_string(int(type) + 1);
    const ChestDefinition* chest = m_game->m_balancing.Get<ChestBalancingData>().GetChest(id);
    if (!chest)
        return "There is no " + id;
    GetComponent<UI::CheatSystemScreen>()->Hide();
    m_game->m_economy.m_rewards.TryGiveRewards(
        chest->m_rewardID, {.m_showsPopup = true, .m_chest = {.m_definition = chest}});
    return {};
}

std::vector<UI::Cheat> GameCheats::MatchCheats()
{
    // Only the host may.
    return {
        {{"Finish the level", "Match", 0, DuringLevel},
         [this]
         {
             m_game->m_simulation.QueueHostEvent({.m_type = EventType::EndRound});
             GetComponent<UI::CheatSystemScreen>()->Hide();
             return "";
         }},
        {{"Log the public rooms", "Match"},
         [this]
         {
             return m_game->m_realtime.GetComponent<Realtime::RoomServiceRealtimeLayer>()->Lobby().JoinLobby()
                        ? "They come into the log"
                        : "There is no connection";
         }},
        {{"Log the standings", "Match"},
         [this]
         {
             Core::Log::Info(LogID::LEADERBOARD, m_game->m_leaderboard.DebugOutputEntries());
             return "They are in the log";
         }},
        {{"State", "Match"},
         UI::Cheat::Switch{
             [this] { return m_matchOverlay->GetGameObject().ActiveSelf(); },
             [this](bool on) { m_matchOverlay->GetGameObject().SetActive(on); }}}};
}

std::vector<UI::Cheat> GameCheats::RecordingCheats()
{
    const auto watch = [this]() -> std::string
    {
        if (m_game->m_simulation.Session()->IsSynced())
            return "Leave the match first";
        try
        {
            const std::filesystem::path file = RecordingPath();
            Rollback::FileReplayStreamReader reader(file);
            GetComponent<UI::CheatSystemScreen>()->Hide();
            m_screens->Open("Replay", file);
            return "";
        }
        catch (const std::runtime_error&)
        {
            return "No match has been recorded";
        }
    };
    return {
        {{"Record", "Match"},
         UI::Cheat::Switch{[this] { return m_recorder->IsRecording(); }, [this](bool on) { Record(on); }}},
        {{"Watch the recording", "Match"}, watch}};
}

void GameCheats::Record(bool isOn)
{
    isOn ? m_recorder->Start(RecordingPath()) : m_recorder->Stop();
    m_recordingIndicator->SetActive(isOn);
}

std::vector<UI::Cheat> GameCheats::SeasonCheats()
{
    std::vector<UI::Cheat> cheats;
    for (const auto& [name, season] : EnumNames(Season()))
        cheats.push_back(
            {{std::string(name), "Season"},
             [game = &*m_game, season = season]
             {
                 game->m_seasons.CheatSetSeason(season);
                 if (game->m_offers)
                     game->m_offers->GiveOffers();
                 return Engine::Format("Season: {0}", game->m_seasons.CurrentSeason());
             }});
    return cheats;
}

} // namespace Game
