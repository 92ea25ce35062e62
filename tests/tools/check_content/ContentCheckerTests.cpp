#include "engine/scenes/AssetSource.h"
#include "tools/check_content/checker/ContentChecker.h"

#include <fstream>
#include <sstream>

#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace
{

struct Edit
{
    const char* m_file;
    const char* m_from;
    const char* m_to;
    const char* m_fault; // The line that names it begins so.
};

constexpr Edit Edits[] = {
    {"Balancing/Chests.json", "[", "[,", "Resources/Balancing/Chests.json: line 1: expected a value"},
    {"Balancing/Chests.json", "reward_id", "reward", "Resources/Balancing/Chests.json[0].reward: the field is unknown"},
    {"Balancing/Chests.json", "\"Time\": 0", "\"Time\": \"0\"", "Resources/Balancing/Chests.json[0].Time: the value"},
    {"Balancing/Chests.json", "Bronze", "Brass", "Resources/Balancing/Chests.json: [0].Type: unknown name 'Brass'"},
    {"Balancing/Chests.json", "coin_chest_reward_1", "none", "Chests.json: coin_chest_1.reward_id: there is no"},
    {"Balancing/Chests.json", "cost\": 500", "cost\": 0", "Chests.json: new players have to find coin_chest_1"},
    {"Balancing/Chests.json", "1200", "-1", "Chests.json: coin_chest_2: the price and the time can't be below 0"},
    {"Balancing/BotNames.json", "Biscuit", "Bandit", "BotNames.json: two rows are 'Bandit'"},
    {"Store/ProductCatalogue.json", "\"coin_pack_1\"", "\"coin_pack\"", "Scenes/Store.json: /objects/0/"},
    {"Balancing/EarnedChests.json", "earned_chest_1", "none", "EarnedChests.json: there is no chest 'none'"},
    {"Balancing/EarnedChests.json", "70", "-1", "EarnedChests.json: earned_chest_1.weight: it can't be below 0"},
    {"Balancing/Environment.json", "ENV_BEACH", "ENV_BOG", "Environment.json: nobody knows how ENV_BOG_01 looks"},
    {"Balancing/PlayerLevel.json", "LEVEL_1\"", "LEVEL\"", "Resources/Balancing/PlayerLevel.json: the id 'LEVEL' has"},
    {"Balancing/Settings.json", "\"ice_drag\": 0.75,", "", "Resources/Balancing/Settings.json[0].ab_versions[0]."},
    {"Balancing/Settings.json", "10/8/6", "10/x/6", "Resources/Balancing/Settings.json[0].ab_versions[0]."},
    {"Balancing/Settings.json", "\"level_duration\": 60", "\"level_duration\": 0",
     "Settings.json: level_duration: there"},
    {"Balancing/Settings.json", "\"coin_spend_amount\": 1", "\"coin_spend_amount\": -1", "Settings.json: coin_spend"},
    {"Balancing/Settings.json", "\"100/80/", "\"0/80/", "Settings.json: final_xp_bonus: nobody rises without it"},
    {"Balancing/Settings.json", "\"10/8/6", "\"0/8/6", "Settings.json: best_of_points_per_place_level_1: nobody wins"},
    {"Balancing/Rewards.json", "\"SoftCurrency\", \"PrizeData\": -1", "\"Boost\", \"PrizeData\": -1",
     "Rewards.json: earned_chest_reward_1: two lines bring the same Boost"},
    {"Balancing/PlayerLevel.json", "LEVEL_20", "LEVEL_200", "PlayerLevel.json: LEVEL_200: there is no level 20 before"},
    {"Balancing/PlacementXP.json", "20", "-20", "PlacementXP.json: place 1 can't earn -20 XP"},
    {"BaseLocalisation/BaseLocalisationManifest.json", "german", "klingon",
     "BaseLocalisationManifest.json: there is no strings_klingon.json"},
    {"BaseLocalisation/strings_german.json", "[", "[{\"Key\": \"QUIT\", \"Value\": \"\"},",
     "strings_german.json: English has no 'QUIT'"},
    {"BaseLocalisation/strings_german.json", "{0:N0}", "{0}", "strings_german.json: store.coins: the places differ"},
    {"BaseLocalisation/strings_german.json", "<img=icon_timer/>", "",
     "strings_german.json: toy.timer: the places differ"},
    {"Cosmetics/FlagVisualDatabase.json", "m_id\": 1", "m_id\": 0", "FlagVisualDatabase.json: Checkers.m_id is taken"},
    {"Cosmetics/FlagVisualDatabase.json", "m_name\": \"Checkers", "m_name\": \"Chess",
     "FlagVisualDatabase.json: Chess: there is no text 'custom.name_chess'"},
    {"Cosmetics/FlagVisualDatabase.json", "Rare", "Rear", "Resources/Cosmetics/FlagVisualDatabase: asset.m_data[3]."},
    {"Cosmetics/FlagVisualDatabase.json", "ame\": \"Crown\"}", "ame\": \"Gold\"}",
     "Resources/Cosmetics/FlagVisualDatabase.json: /asset/m_data/5/m_iconResource/m_assetName: there is no"},
    {"DeepLinks.json", "\"MainMenu", "\"Menu", "DeepLinks.json: Menu: no way leads from the menu to 'Menu'"},
    {"DeepLinks.json", "\"ToyUI", "\"Toy", "DeepLinks.json: m_flowStateBlackList: there is no state 'Toy'"},
    {"Realtime/RealtimeConfig.json", "\"m_regions", "\"m_maxPlayers\": 6, \"m_regions",
     "RealtimeConfig.json: m_maxPlayers: levels are made for 8"},
    {"IconVisualsData.json", "3, \"m_sprite\": \"Resources/Pictures/Icons/Bounce",
     "0, \"m_sprite\": \"Resources/Pictures/Icons/Bounce",
     "IconVisualsData.json: m_boostTextures has no 3, which is Bounce"},
    {"Levels/LEVELS_STRIP_01.9.json", "goal", "gaol", "Resources/Levels/LEVELS_STRIP_01.9.json: goal: the field is"},
    {"Levels/LEVELS_STRIP_01.9.json", "turn", "spin", "Resources/Levels/LEVELS_STRIP_01.9.json.objects[0].spin: the"},
    {"Levels/LEVELS_STRIP_01.9.json", "-18, \"z\": -3.75", "-18, \"z\": -2",
     "Resources/Levels/LEVELS_STRIP_01.9.json: starts[7]: the ball would touch another"},
    {"Levels/LEVELS_STRIP_01.9.json", "\"width\": 1,", "\"width\": 0,",
     "Resources/Levels/LEVELS_STRIP_01.9.json: objects[0]: it has no size"},
    {"../Backend/Consent.json", "priority", "urgency", "Backend/Consent.json: The argument 'priority' is missing"},
    {"../Backend/Consent.json", "set_do_not", "do_not", "Backend/Consent.json: there is no 'do_not_sell'"},
    {"../Backend/Consent.json", "[] //", "[{\"message_type\": \"CONSENT_MESSAGE_DEFAULT\"}] //",
     "Backend/Consent.json: The argument 'message' is missing"},
    {"../Backend/Events.json", "end_time\": \"2036", "end_time\": \"2036.", "Backend/Events.json[0]: 2036."},
    {"../Backend/Inbox.json", "\"body\"", "\"text\"", "Backend/Inbox.json[0]: unknown field 'text'"},
    {"../Backend/Inbox.json", "localisation", "localization", "Backend/Inbox.json[0]: unknown field 'localization'"},
    {"../Backend/Inbox.json", "localisation\": [", "localisation\": [\"Hallo\", ", "Backend/Inbox.json[0]: "},
    {"../Backend/Inbox.json", "2027-01-03", "2026-01-03", "Backend/Inbox.json[2]: it expires before it starts"},
    {"../Backend/Inbox.json", "Speed Boosts", "Speed Boost",
     "Backend/Inbox.json[1]: data: unknown field 'Speed Boost'"},
    {"../Backend/Inbox.json", "Quantity\": 5}", "Quantity\": 0}", "Backend/Inbox.json[1]: data: parts need their item"},
    {"../Backend/Inbox.json", "\"de\"", "\"ge\"",
     "Backend/Inbox.json[0]: localisation: no phone has the language 'ge'"},
    {"../Backend/Inbox.json", "[\\\"coin_pack_3", "[\\\"coin_pack_1",
     "Backend/Inbox.json[2]: data.sale: 'coin_pack_1' can't be bought in the way 'winter_sale'"},
    {"../Backend/RemoteConfig/Season.json", "05/01", "5/1",
     "Backend/RemoteConfig/Season.json: Christmas: '5/1/0002' is"},
    {"../Backend/RemoteConfig/Season.json", "Easter", "Eastern",
     "Backend/RemoteConfig/Season.json: there is no season 'Eastern'"},
    {"../Scenes/OfferPopup.json", "\"Season\": \"Easter\"", "\"Season\": \"None\"",
     "Scenes/OfferPopup.json: /objects/0/children/0/children/0/children/2/components/1/m_images: there is nothing for "
     "Easter"},
    {"../Scenes/MenuBackground.json", "\"Tag\": \"Easter\"", "\"Tag\": \"Eastern\"",
     "Scenes/MenuBackground.json: /objects/0/components/2/m_ruleSets: there is nothing for Easter"},
    {"Environments/Seasons.json", "\"Season\": \"Easter\"", "\"Season\": \"None\"",
     "Resources/Environments/Seasons.json: /asset/m_seasons: there is nothing for Easter"},
    {"IconVisualsData.json", "2, \"m_sprite\": \"Resources/Pictures/Icons/Easter",
     "7, \"m_sprite\": \"Resources/Pictures/Icons/Easter",
     "IconVisualsData.json: m_offerButtonIcons has no 2, for Easter"},
    {"../Scenes/ENV_BEACH_01.json", "\"STRIP\"", "\"STRAP\"",
     "Scenes/ENV_BEACH_01.json: there is no 'STRIP', the shape"},
    {"../Scenes/RewardPopup.json", "ChestOpening", "ChestOpen", "Scenes/RewardPopup.json: /objects/0/"},
    {"../Scenes/QuitPopup.json", "ClosePopup", "Close",
     "Scenes/QuitPopup.json: /objects/0/children/0/children/0/children/3/components/0/m_onClick/0: Game::QuitPopup has "
     "no method 'Close'"},
    {"../Scenes/QuitPopup.json", "m_key\": \"", "m_key\": \"un", "Scenes/QuitPopup.json: /"},
    {"Store/ProductCatalogue.json", "version\": 1", "version\": 2", "ProductCatalogue.json: phones pass over all but"},
    {"Store/ProductCatalogue.json", "\"coin_pack_2\"}", "\"none\"}",
     "ProductCatalogue.json: there is no reward for 'coin_pack_2'"},
    {"Store/ProductCatalogue.json", "\"Easter\"", "\"Eastern\"", "ProductCatalogue.json: there is no 'Easter'"},
    {"../Scenes/Store.json", "\"coin_pack_3\"", "\"coin_pack_2\"",
     "ProductCatalogue.json: no screen shows 'coin_pack_3'"},
    {"Store/ProductCatalogue.json", "\"default\"}", "\"defaults\"}",
     "ProductCatalogue.json: 'removeads' isn't what the store takes"},
    {"Store/ProductCatalogue.json", "riro.coins2", "riro.coins1",
     "ProductCatalogue.json: coin_pack_2: the phone's shop sells coin_pack_1 as 'riro.coins1'"},
    {"Balancing/Rewards.json", "\"season_easter_former\"", "\"season_easter_old\"",
     "Rewards.json: season_easter: who has bought it can't get back what season_easter_former lacks: Customisation,0,9 "
     "Customisation,3,2"},
    {"../Phone/Shop.json", "riro.coins1", "riro.coin", "ProductCatalogue.json: the phone's shop has no 'riro.coins1'"},
};

void Replace(const std::filesystem::path& path, const Edit& edit)
{
    std::stringstream text;
    text << std::ifstream(path).rdbuf();
    std::string edited = text.str();
    edited.replace(edited.find(edit.m_from), std::strlen(edit.m_from), edit.m_to);
    std::ofstream(path) << edited;
}

std::vector<std::string> CheckAfter(const std::function<void(const std::filesystem::path& content)>& change)
{
    const std::filesystem::path folder =
        std::filesystem::path(testing::TempDir()) / ("content" + std::to_string(getpid()));
    std::filesystem::copy("content", folder, std::filesystem::copy_options::recursive);
    change(folder);
    std::vector<std::string> faults = Tools::CheckContent(folder, Engine::BuiltFolder() / "pictures");
    std::filesystem::remove_all(folder);
    return faults;
}

std::vector<std::string> CheckEdited(const Edit& edit)
{
    return CheckAfter([&edit](const std::filesystem::path& content)
                      { Replace(content / "Resources" / edit.m_file, edit); });
}

} // namespace

TEST(ContentCheckerTests, TheGamesContentHasNoFaults)
{
    const auto open = [](const std::filesystem::path& content) // In an editor.
    { std::filesystem::create_symlink("somebody@here", content / "Scenes/.#Store.json"); };
    EXPECT_THAT(CheckAfter(open), IsEmpty());
}

TEST(ContentCheckerTests, NamesTheFileAndFieldOfAFault)
{
    for (const Edit& edit : Edits)
        EXPECT_THAT(CheckEdited(edit), ElementsAre(testing::StartsWith(edit.m_fault)));
}

TEST(ContentCheckerTests, AsksForTheRecordingsThatBotsPlay)
{
    const std::vector<std::string> faults =
        CheckAfter([](const std::filesystem::path& content)
                   { std::filesystem::remove(content / "Bundles/bots/0/LEVELS_STRIP_01+9+7.bot"); });
    EXPECT_THAT(
        faults, ElementsAre(testing::StartsWith("Level.json: LEVELS_STRIP_01, 9: bots stand still without Bundles/")));
}

TEST(ContentCheckerTests, LooksAtWhatEachVersionOfTheApplicationGets)
{
    constexpr const char* Chest = "{\"ID\": \"coin_chest_1\"";
    const std::vector<std::string> newer = // These alone are for older phones, too, as their best.
        CheckEdited(
            {"Balancing/Chests.json", Chest, "{\"min_client_version\": \"1.0.1\", \"ID\": \"coin_chest_1\"", ""});
    EXPECT_THAT(
        newer, Contains(testing::StartsWith("FreeChests.json: there is no chest 'free_chest_1' (for version ")));
    const std::vector<std::string> next = CheckEdited(
        {"Balancing/Chests.json", Chest, "{\"min_client_version\": \"2.0.0\", \"ID\": \"coin_chest_1\"", ""});
    EXPECT_THAT(
        next, Contains(testing::EndsWith(" has nothing for this version of the application (for version 2.0.0)")));
    const std::vector<std::string> rewards = CheckEdited(
        {"Balancing/Rewards.json", "{\"ID\": \"coin_pack_1\"",
         "{\"min_client_version\": \"1.2.0\", \"ID\": \"coin_pack_1\"", ""});
    EXPECT_THAT(rewards, Contains("ProductCatalogue.json: there is no reward for 'coin_pack_2' (for version 1.2.0)"));
}

TEST(ContentCheckerTests, NamesUntranslatedTextsInALineForEachLanguage)
{
    const std::vector<std::string> faults = CheckEdited(
        {"BaseLocalisation/strings_english.json", "{\"Key\": \"BUTTON_QUIT\"",
         "{\"Key\": \"a\", \"Value\": \"A\"}, {\"Key\": \"b\", \"Value\": \"B\"}, {\"Key\": \"BUTTON_QUIT\"", ""});
    EXPECT_THAT(faults, SizeIs(31));
    EXPECT_THAT(faults, Contains("strings_german.json: not translated: a b"));
}
