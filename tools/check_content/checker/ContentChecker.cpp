#include "tools/check_content/checker/ContentChecker.h"

#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/json/JSON.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/Assets.h"
#include "engine/scenes/SceneManager.h"
#include "engine/time/ClockSource.h"
#include "game/bots/BotRecording.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/VisualDataManager.h"
#include "game/data/BalancingData.h"
#include "game/economy/IconVisualsData.h"
#include "game/economy/RewardRoll.h"
#include "game/inbox/InboxMessage.h"
#include "game/liveservices/RIROIAPManager.h"
#include "game/remoteconfig/SeasonConfig.h"
#include "game/rooms/RealtimeConfig.h"
#include "game/stage/EnvironmentLook.h"
#include "game/start/RIROLinkManager.h"
#include "game/world/Environment.h"
#include "game/world/LevelGroup.h"
#include "packages/assetbundles/BundleReferences.h"
#include "packages/core/text/StringUtils.h"
#include "packages/localisation/LanguageDetails.h"
#include "packages/localisation/LocalisationManifest.h"
#include "packages/store/ProductCatalogue.h"
#include "packages/store/StoreMessaging.h"
#include "packages/store/StoreProduct.h"
#include "packages/treeflowmanager/flow/FlowMachine.h"
#include "services/backend/server/Content.h"
#include "services/backend/server/Server.h"
#include "services/phone/shop/PriceList.h"
#include "tools/check_content/checker/LostItems.h"

#include <map>
#include <set>

namespace Tools
{

namespace
{

using namespace Game;

using Texts = std::map<std::string, std::string>; // By key.

Texts ReadTexts(const Localisation::StringTableData& table)
{
    Texts texts;
    for (const auto& [key, value] : table.m_strings)
        texts.emplace(key, value);
    return texts;
}

// What a text has places for, with their forms, and its markup: "{0:N0}", "<img=icon_timer/>".
std::set<std::string_view> FindPlaces(std::string_view text)
{
    std::set<std::string_view> places;
    for (std::size_t start = text.find_first_of("{<"); start != text.npos; start = text.find_first_of("{<", start + 1))
        places.insert(text.substr(start, text.find_first_of("}>", start) - start));
    places.erase("<zwsp/"); // Each language breaks its lines elsewhere.
    return places;
}

std::string RewardOf(const Store::ProductDefinition& product)
{
    const auto reward = product.m_properties.find("RewardId");
    return reward == product.m_properties.end() ? "" : reward->second;
}

// Without "None".
std::vector<std::pair<std::string, SeasonConfig::Season>> Seasons()
{
    std::vector<std::pair<std::string, SeasonConfig::Season>> seasons;
    for (const auto& [name, season] : EnumNames(SeasonConfig::Season()))
        if (season != SeasonConfig::Season::None)
            seasons.emplace_back(name, season);
    return seasons;
}

// As phones name theirs.
void RequireLanguage(const std::string& name)
{
    const auto isOf = [&name](const Localisation::LanguageDetails& language)
    { return language.m_acceptHeader.substr(0, language.m_acceptHeader.find_first_of(",;")) == name; };
    if (std::ranges::none_of(Localisation::LanguageTable::Current().m_languages, isOf))
        throw std::invalid_argument("localisation: no phone has the language '" + name + "'");
}

// Phones pass over others, and show the English text, say.
void RequireKnown(const Engine::JsonDictionary& fields, std::initializer_list<std::string_view> known)
{
    for (const auto& [name, value] : fields)
        if (std::ranges::find(known, name) == known.end())
            throw std::invalid_argument("unknown field '" + name + "'");
}

// A level may have a row for each version of the application.
std::vector<std::string> NameEachOnce(const std::vector<std::string>& faults)
{
    std::set<std::string_view> named;
    std::vector<std::string> once;
    std::ranges::copy_if(
        faults, std::back_inserter(once), [&named](const std::string& fault) { return named.insert(fault).second; });
    return once;
}

struct SeasonDays
{
    std::string m_start;
    std::string m_end;

    void Visit(Engine::Archive& archive)
    {
        archive.Require("start", m_start);
        archive.Require("end", m_end);
    }
};

class ContentChecker
{
public:
    explicit ContentChecker(const std::filesystem::path& folder) : m_folder(folder) {}

    std::vector<std::string> Check()
    {
        Try([this] { m_balancing.LoadBuiltIn(); });
        CheckAssets("Resources");
        CheckAssets("Scenes");
        for (const LevelData& level : m_balancing.Get<LevelBalancingData>().Data())
            CheckLevel(level);
        for (const NameData& environment : m_balancing.Get<EnvironmentBalancingData>().Data())
            Require(
                Engine::LoadResource<EnvironmentLook>("Environments/" + environment.m_id),
                "Environment.json: nobody knows how {0} looks", environment.m_id);
        if (m_faults.empty())
            CheckCourses();
        if (m_faults.empty())
            Try([this] { Backend::Server({.m_content = m_folder}, Engine::SystemClockSource()); });
        if (m_faults.empty())
            for (const auto& check :
                 {&ContentChecker::CheckProducts, &ContentChecker::CheckShop, &ContentChecker::CheckReferences,
                  &ContentChecker::CheckInbox, &ContentChecker::CheckSeasons, &ContentChecker::CheckTexts,
                  &ContentChecker::CheckLinks, &ContentChecker::CheckRooms})
                Try([&] { (this->*check)(); });
        return NameEachOnce(m_faults);
    }

private:
    template<class Action>
    void Try(Action action)
    {
        try
        {
            action();
        }
        catch (const std::exception& error)
        {
            m_faults.push_back(error.what());
        }
    }
    template<class... Arguments>
    void Require(bool isRight, std::string_view fault, const Arguments&... arguments)
    {
        if (!isRight)
            m_faults.push_back(Engine::Format(fault, arguments...));
    }

    void CheckAssets(const char* below);
    void CheckAsset(const std::filesystem::path& path);
    void CollectNames(const std::string& place, const Engine::JsonValue& value);
    void CheckMethod(const std::string& place, const std::string& target, const std::string& method);
    void CheckSeasonalList(const std::string& place, const Engine::JsonList& list);
    void CheckLevel(const LevelData& level);
    void CheckCourses();
    void CheckBalancing(const std::string& version);
    void CheckReferences();
    void CheckPrize(const RewardDefinition& reward, const PrizeDefinition& prize);
    void CheckOffers();
    void CheckItems(const AVisualDatabase& items);
    void CheckProducts();
    void CheckShop();
    void CheckInbox();
    void CheckSale(const Orvane::Message& message);
    void CheckSeasons();
    void CheckTexts();
    void CheckTextKeys(const Texts& english);
    void CheckTranslation(const Texts& english, const Texts& translation, const std::string& name);
    void CheckLinks();
    void CheckRooms();

    const std::filesystem::path m_folder;
    BalancingData m_balancing;
    std::vector<std::pair<std::string, std::string>> m_textKeys; // That screens show, behind their places.
    std::vector<std::pair<std::string, std::string>> m_goods;    // Products and chests, the same.
    std::set<std::string> m_boostButtons;                        // By their boosts.
    std::map<std::string, Store::ProductDefinition, std::less<>> m_products;
    std::vector<std::string> m_faults;
};

void ContentChecker::CheckAssets(const char* below)
{
    for (const auto& entry : std::filesystem::recursive_directory_iterator(m_folder / below))
    {
        const std::filesystem::path path = entry.path().lexically_relative(m_folder);
        const std::filesystem::path folder = path.parent_path();
        constexpr std::string_view Others[] = {"Resources/Balancing", "Resources/Levels", "Resources/Store"};
        const bool isEditors = path.filename().string().starts_with('.'); // While somebody has the file open.
        if (path.extension() == ".json" && !isEditors && std::ranges::count(Others, folder) == 0)
            Try([&] { CheckAsset(path); });
    }
}

void ContentChecker::CheckAsset(const std::filesystem::path& path)
{
    Engine::Assets::Current().Load((path.parent_path() / path.stem()).string());

    const auto text = Engine::Assets::Current().Source()->Read(path.string());
    const Engine::JsonValue content = Engine::JSON::Parse(text.value());
    constexpr std::string_view WithNames[] = {"Scenes/", "Resources/Interface/", "Resources/Environments/"};
    const auto isIn = [name = path.string()](std::string_view below) { return name.starts_with(below); };
    if (std::ranges::any_of(WithNames, isIn))
        CollectNames(path.string() + ": ", content);
    for (const auto& reference : AssetBundles::FindBundleReferences(content))
    {
        const std::filesystem::path asset = m_folder / "Bundles" / reference.m_path;
        const auto exists = [&](const char* ending) { return std::filesystem::exists(asset.string() + ending); };
        Require(
            reference.m_isLoaded || exists(".json") || exists(".svg"), "{0}: {1}: there is no {2}", path.string(),
            reference.m_place, asset.string());
    }
}

// Whatever the component, such a field is called a key.
void ContentChecker::CollectNames(const std::string& place, const Engine::JsonValue& value)
{
    if (const auto* list = value.As<Engine::JsonList>())
    {
        CheckSeasonalList(place, *list);
        for (std::size_t i = 0; i < list->size(); ++i)
            CollectNames(Engine::Format("{0}/{1}", place, i), (*list)[i]);
    }
    else if (const auto* fields = value.As<Engine::JsonDictionary>())
    {
        if (const auto* method = fields->Find<std::string>("method"))
            CheckMethod(place, fields->Get<std::string>("target"), *method);
        for (const auto& [name, field] : *fields)
        {
            const auto* key = field.As<std::string>();
            if (key && !key->empty() && (name == "m_key" || name.ends_with("Key")))
                m_textKeys.emplace_back(place + "/" + name, *key);
            if (key && key->starts_with("event:/"))
                Require(
                    std::filesystem::exists(m_folder / "Sounds" / (key->substr(7) + ".json")),
                    "{0}/{1}: there is no sound '{2}'", place, name, *key);
            if (key && name == "m_boostType")
                m_boostButtons.insert(*key);
            if (key && !key->empty() && (name == "m_productId" || name == "m_chestID"))
                m_goods.emplace_back(place + "/" + name, *key);
            CollectNames(place + "/" + name, field);
        }
    }
}

// What a control calls. Otherwise only who presses it would learn that there is no such thing.
void ContentChecker::CheckMethod(const std::string& place, const std::string& target, const std::string& method)
{
    if (!target.starts_with('#'))
        return;
    const std::string file = place.substr(0, place.find(".json"));
    const Engine::Object* object = Engine::Assets::Current().Load(file, target.substr(1));
    if (object && !object->GetType().HasMethod(method))
        m_faults.push_back(Engine::Format("{0}: {1} has no method '{2}'", place, object->GetType().Name(), method));
}

// Colours and decorations: what one season has, each needs.
void ContentChecker::CheckSeasonalList(const std::string& place, const Engine::JsonList& list)
{
    std::set<std::string> names;
    for (const Engine::JsonValue& item : list)
        if (const auto* fields = item.As<Engine::JsonDictionary>())
            for (const char* field : {"Season", "Tag"})
                names.insert(fields->Get<std::string>(field, ""));
    const auto isThere = [&names](const auto& season) { return names.contains(season.first); };
    if (std::ranges::any_of(Seasons(), isThere))
        for (const auto& season : Seasons())
            Require(isThere(season), "{0}: there is nothing for {1}", place, season.first);
}

void ContentChecker::CheckLevel(const LevelData& level)
{
    const std::string file = LevelData::FileOf(level.m_id, level.m_nodeIndex);
    if (!std::filesystem::exists(m_folder / file))
        return m_faults.push_back(
            Engine::Format("Level.json: {0}, {1}: there is no {2}", level.m_id, level.m_nodeIndex, file));
    Try([&level] { Level::Load(level.m_id, level.m_nodeIndex); });
    for (int slot = 0; slot < Level::StartCount; ++slot)
    {
        const std::string recording =
            "Bundles/bots/" + BotRecording::GetFilePath(level.m_id, level.m_nodeIndex, slot, 0);
        if (!std::filesystem::exists(m_folder / recording))
            return m_faults.push_back(Engine::Format(
                "Level.json: {0}, {1}: bots stand still without {2}, which 'record_bots content 1 {0}.{1}' makes",
                level.m_id, level.m_nodeIndex, recording));
    }
}

// Each level has to be seen in each environment.
void ContentChecker::CheckCourses()
{
    std::map<std::string, const Engine::GameObject*> scenes;
    const auto load = [this, &scenes](const char* table, const std::string& id)
    {
        const auto [scene, isNew] = scenes.emplace(id, nullptr);
        if (isNew)
            try
            {
                scene->second = &Engine::SceneManager::Current().LoadAdditiveNow(id).Roots().front()->GetGameObject();
            }
            catch (const std::exception& error)
            {
                m_faults.push_back(Engine::Format("{0}: {1}: {2}", table, id, error.what()));
            }
        return scene->second;
    };
    for (const LevelData& level : m_balancing.Get<LevelBalancingData>().Data())
    {
        const Engine::GameObject* scene = load("Level.json", level.m_id);
        const auto* group = scene ? scene->GetComponent<LevelGroup>() : nullptr;
        Require(
            !scene || (group && group->GetNodeFromIndex(level.m_nodeIndex)), "Scenes/{0}.json: there is no node {1}",
            level.m_id, level.m_nodeIndex);
        for (const NameData& environment : m_balancing.Get<EnvironmentBalancingData>().Data())
        {
            const Engine::GameObject* place = load("Environment.json", environment.m_id);
            if (!group || !place)
                continue;
            const auto shapes = place->GetComponentsInChildren<EnvironmentShape>(true);
            Require(
                std::ranges::count(shapes, group->Name(), &EnvironmentShape::Name) > 0,
                "Scenes/{0}.json: there is no '{1}', the shape of {2}", environment.m_id, group->Name(), level.m_id);
        }
    }
}

// As an application of that version has it.
void ContentChecker::CheckBalancing(const std::string& version)
{
    const std::optional<ClientVersion> application = ClientVersion::Parse(version);
    if (!application || application->m_build < 0)
        return m_faults.push_back("Balancing: '" + version + "' is no version, such as 1.2.0");
    BalancingData data = m_balancing;
    BalancingData::Faults faults;
    try
    {
        data.RemoveDataNotForVersion(*application);
        faults = data.FindFaults();
        for (const auto& [name, product] : m_products)
            if (name != ProductIDs::REMOVE_ADS && !data.Get<RewardBalancingData>().GetReward(RewardOf(product)))
                faults.m_fatal.push_back(Engine::Format("ProductCatalogue.json: there is no reward for '{0}'", name));
    }
    catch (const std::exception& error)
    {
        faults.m_fatal.push_back(error.what());
    }
    for (const auto* list : {&faults.m_fatal, &faults.m_others})
        for (const std::string& fault : *list)
            if (std::ranges::none_of(m_faults, [&fault](auto& known) { return known.starts_with(fault); }))
                m_faults.push_back(fault + " (for version " + version + ")");
}

void ContentChecker::CheckReferences()
{
    CheckBalancing(Engine::Device::Current().m_applicationVersion);
    for (const std::string& version : m_balancing.Versions())
        CheckBalancing(version);
    for (const RewardDefinition& reward : m_balancing.Get<RewardBalancingData>().Data())
        for (const PrizeDefinition& prize : reward.m_prizes)
            CheckPrize(reward, prize);
    CheckOffers();
    const auto& icons = *Engine::LoadResource<IconVisualsData>("IconVisualsData");
    for (const PlayerLevelData& level : m_balancing.Get<PlayerLevelBalancingData>().Data())
        Require(
            icons.GetShieldingBacking(level.m_backing) && icons.GetShieldFlourish(level.m_flourish).m_flourish,
            "PlayerLevel.json: {0}: there is no Backing {1}, or no Flourish {2}", level.m_id, level.m_backing,
            level.m_flourish);
    for (const BoostType boost : AllBoosts)
    {
        Require(
            icons.GetSpriteFromPrizeType(PrizeType::Boost, int(boost), PrizeInstance::NONE),
            "IconVisualsData.json: m_boostTextures has no {0}, which is {1}", int(boost), boost);
        Require(m_boostButtons.contains(Engine::EnumToText(boost)), "ToyUI.json: there is no button for {0}", boost);
    }
    for (const auto& [name, type] : EnumNames(CustomizationType()))
        CheckItems(VisualDataManager::Instance()->GetCustomisationDatabase(type));
}

void ContentChecker::CheckPrize(const RewardDefinition& reward, const PrizeDefinition& prize)
{
    Require(
        Exists(prize), "Rewards.json: {0}: there is no {1} {2}, {3}", reward.m_rewardID, prize.m_type,
        prize.m_prizeData, prize.m_prizeSecondaryData);
    Require(
        1 <= prize.m_minQuantity && prize.m_minQuantity <= prize.m_maxQuantity,
        "Rewards.json: {0}: no {1} has from {2} to {3}", reward.m_rewardID, prize.m_type, prize.m_minQuantity,
        prize.m_maxQuantity);
}

// What each version changes of them.
void ContentChecker::CheckOffers()
{
    const auto isSold = [this](const std::string& rewardID)
    { return std::ranges::count(std::views::values(m_products), rewardID, RewardOf) > 0; };
    std::map<std::optional<ClientVersion>, std::vector<RewardDefinition>> versions;
    for (const RewardDefinition& reward : m_balancing.Get<RewardBalancingData>().Data())
        versions[ClientVersion::Parse(reward.m_minClientVersion)].push_back(reward);
    std::vector<RewardDefinition> earlier;
    for (const auto& [version, rewards] : versions)
    {
        for (const std::string& fault : FindLostItems(earlier, rewards, isSold))
            m_faults.push_back(fault + " (for version " + rewards.front().m_minClientVersion + ")");
        std::ranges::copy(rewards, std::back_inserter(earlier));
    }
}

void ContentChecker::CheckItems(const AVisualDatabase& items)
{
    const std::string_view name = items.GetType().ShortName();
    std::set<std::int32_t> ids;
    std::vector<const AVisualDefinition*> all = items.GetDefinitions(true);
    for (const AVisualDefinition* item : all)
        Require(item->m_id >= 0 && ids.insert(item->m_id).second, "{0}.json: {1}.m_id is taken", name, item->Name());
    all.push_back(&items.Default());
    for (const AVisualDefinition* item : all)
        if (item->m_type != CustomizationType::Emotes) // Players know them by their faces.
            m_textKeys.emplace_back(Engine::Format("{0}.json: {1}", name, item->Name()), GetNameKey(*item));
    Require(items.Default().m_id == -1, "{0}.json: m_default.m_id isn't -1", name);
}

void ContentChecker::CheckProducts()
{
    const std::string path = "Resources/Store/ProductCatalogue.json";
    const Engine::JsonValue file = Engine::JSON::Parse(Engine::Assets::Current().Source()->Read(path).value());
    const auto catalogue = file.As<Engine::JsonDictionary>()->Get<Engine::JsonDictionary>("catalogue");
    Require(
        catalogue.Get<int>("version", Store::ProductCatalogue::Version) == Store::ProductCatalogue::Version,
        "ProductCatalogue.json: phones pass over all but version {0}", Store::ProductCatalogue::Version);
    std::set<std::string, std::less<>> names;
    for (const Engine::JsonValue& item : catalogue.Get<Engine::JsonList>("products"))
    {
        const auto& data = *item.As<Engine::JsonDictionary>();
        const auto product = Store::ProductDefinition::Read(data);
        const auto name = data.Get<std::string>("identifier");
        Require(names.insert(name).second, "ProductCatalogue.json: two products are '{0}'", name);
        Require(product.has_value(), "ProductCatalogue.json: '{0}' isn't what the store takes for a product", name);
        if (product)
            m_products.emplace(name, *product);
    }
    std::set<std::string> shown{
        std::string(ProductIDs::REMOVE_ADS), std::string(ProductIDs::PRE_REGISTRATION), "FirstTimeOffer"};
    for (const auto& [season, value] : Seasons())
        shown.insert(season);
    const std::size_t before = m_faults.size();
    for (const std::string& name : shown)
        Require(names.contains(name), "ProductCatalogue.json: there is no '{0}'", name);
    for (const auto& [place, name] : m_goods)
    {
        shown.insert(name);
        Require(
            names.contains(name) || m_balancing.Get<ChestBalancingData>().GetChest(name),
            "{0}: neither ProductCatalogue.json nor Chests.json has '{1}'", place, name);
    }
    for (const std::string& name : names)
        Require(
            shown.contains(name) || m_faults.size() > before, // It is what is missing, misspelt.
            "ProductCatalogue.json: no screen shows '{0}': Scenes/Store.json has its own places, and offers have the "
            "names of seasons",
            name);
}

// What the phone's shop has sold, it tells by its own name for it.
void ContentChecker::CheckShop()
{
    Phones::PriceList prices(m_folder / "Phone/Shop.json");
    std::set<std::string> names;
    for (const Phones::ShopProduct& product : prices.All())
    {
        Require(names.insert(product.m_id).second, "Shop.json: two products are '{0}'", product.m_id);
        Require(product.m_dollars > 0, "Shop.json: {0}.dollars: nothing is sold for that", product.m_id);
    }
    std::map<std::string, std::string> owners;
    for (const auto& [name, product] : m_products)
        for (const Store::Purchasing& option : product.m_purchasing)
        {
            const std::string& owner = owners.emplace(option.m_googlePlay, name).first->second;
            Require(
                owner == name, "ProductCatalogue.json: {0}: the phone's shop sells {1} as '{2}'", name, owner,
                option.m_googlePlay);
            Require(
                names.contains(option.m_googlePlay), "ProductCatalogue.json: the phone's shop has no '{0}'",
                option.m_googlePlay);
        }
}

// As the game reads each message.
void ContentChecker::CheckInbox()
{
    const auto check = [this](const Engine::JsonDictionary& record)
    {
        RequireKnown(record, {"guid", "type", "starts", "expires", "data", "localisation"});
        Orvane::Message message;
        message.m_type = Orvane::MessageTypes(record.Get<std::int32_t>("type"));
        message.m_data = record.Get<Engine::JsonDictionary>("data");
        if (message.m_type == Orvane::MessageTypes::Sale)
            CheckSale(message);
        else
            InboxMessageData(message, true);
        for (const Engine::JsonValue& texts : record.Get<Engine::JsonList>("localisation"))
        {
            const auto& translation = *texts.As<Engine::JsonDictionary>();
            RequireKnown(translation, {"language", "title", "body"});
            RequireLanguage(translation.Get<std::string>("language"));
        }
    };
    Backend::Content(m_folder).ForEach("Inbox", check);
}

void ContentChecker::CheckSale(const Orvane::Message& message)
{
    const auto sale = Store::StoreMessaging::ProcessSaleMessage(message);
    if (!sale || sale->m_productsIdentifiers.empty())
        throw std::invalid_argument("data.sale: it has no name, or sells nothing");
    for (const std::string& name : sale->m_productsIdentifiers)
    {
        const auto product = m_products.find(name);
        if (product == m_products.end() ||
            std::ranges::count(product->second.m_purchasing, sale->m_name, &Store::Purchasing::m_name) == 0)
            throw std::invalid_argument(
                Engine::Format("data.sale: '{0}' can't be bought in the way '{1}'", name, sale->m_name));
    }
}

void ContentChecker::CheckSeasons()
{
    const auto& icons = *Engine::LoadResource<IconVisualsData>("IconVisualsData");
    for (const auto& [name, season] : Seasons())
        Require(
            icons.GetSpriteFromOfferID(int(season)), "IconVisualsData.json: m_offerButtonIcons has no {0}, for {1}",
            int(season), name);

    const std::filesystem::path path = "Backend/RemoteConfig/Season.json";
    const Engine::JsonValue file = Backend::Content(m_folder).Read(path);
    std::map<std::string, SeasonDays> seasons;
    try
    {
        Engine::JsonRecordReader reader(file, true);
        for (const auto& [name, dates] : *file.As<Engine::JsonDictionary>())
            reader.Require(name, seasons[name]);
    }
    catch (const std::exception& error)
    {
        m_faults.push_back(path.string() + ": " + error.what());
    }
    for (const auto& [name, days] : seasons)
    {
        const auto season = Engine::EnumFromText<SeasonConfig::Season>(name);
        Require(
            season && *season != SeasonConfig::Season::None && Engine::HasName(*season),
            "{0}: there is no season '{1}'", path.string(), name);
        const std::string& wrong = TimeFrame::IsDay(days.m_start) ? days.m_end : days.m_start;
        if (!TimeFrame::IsDay(wrong))
            m_faults.push_back(
                Engine::Format("{0}: {1}: '{2}' is no day such as 05/12/0001", path.string(), name, wrong));
        else
            Require(
                TimeFrame::Parse(days.m_start) <= TimeFrame::Parse(days.m_end), "{0}: {1}: it ends before it begins",
                path.string(), name);
    }
}

void ContentChecker::CheckTexts()
{
    const auto* manifest = Localisation::LocalisationBaseManifest::LoadResource();
    const Texts english = ReadTexts(*manifest->Load("english"));
    CheckTextKeys(english);
    for (const std::string& language : manifest->m_supportedLanguages)
    {
        const std::string name = manifest->TableName(language) + ".json";
        const Localisation::StringTableData* table = manifest->Load(language);
        Require(table, "BaseLocalisationManifest.json: there is no {0}", name);
        if (table)
            CheckTranslation(english, ReadTexts(*table), name);
    }
}

void ContentChecker::CheckTextKeys(const Texts& english)
{
    for (const auto& [place, key] : m_textKeys)
        for (const auto& [season, value] : Seasons()) // Some have a place for it.
        {
            const std::string text = Engine::Format(key, Core::StringUtils::ToLower(season));
            if (english.contains(text))
                continue;
            m_faults.push_back(Engine::Format("{0}: there is no text '{1}'", place, text));
            break;
        }
}

void ContentChecker::CheckTranslation(const Texts& english, const Texts& translation, const std::string& name)
{
    for (const auto& [key, text] : translation)
    {
        const auto original = english.find(key);
        Require(original != english.end(), "{0}: English has no '{1}'", name, key);
        Require(
            original == english.end() || FindPlaces(text) == FindPlaces(original->second),
            "{0}: {1}: the places differ from the English ones", name, key);
    }

    std::string missing;
    for (const auto& [key, text] : english)
        if (!translation.contains(key))
            missing += " " + key;
    Require(missing.empty(), "{0}: not translated:{1}", name, missing);
}

// At the start they wait for the menu.
void ContentChecker::CheckLinks()
{
    const auto& flow = *Engine::LoadResource<Flow::FlowMachine>("Flow");
    const auto& links = *Engine::LoadResource<DeepLinkList>("DeepLinks");
    for (const DeepLinkDefinition& link : links.m_deepLinkDefinitions)
        Require(
            Flow::FlowMachine::FindTrigger(link.m_flowTrigger, flow.FindState("MainMenu")).m_trigger,
            "DeepLinks.json: {0}: no way leads from the menu to '{1}'", link.m_linkType, link.m_flowTrigger);
    for (const std::string& state : links.m_flowStateBlackList)
        Require(flow.FindState(state), "DeepLinks.json: m_flowStateBlackList: there is no state '{0}'", state);
}

void ContentChecker::CheckRooms()
{
    Require(
        Engine::LoadResource<Realtime::RealtimeConfig>("Realtime/RealtimeConfig")->m_maxPlayers == Level::StartCount,
        "RealtimeConfig.json: m_maxPlayers: levels are made for {0}", Level::StartCount);
}

} // namespace

std::vector<std::string> CheckContent(const std::filesystem::path& folder, const std::filesystem::path& pictures)
{
    Engine::Application application(
        {.m_assets = std::make_shared<Engine::JoinedSource>(std::vector<std::shared_ptr<const Engine::AssetSource>>{
             std::make_shared<Engine::FolderSource>(pictures), std::make_shared<Engine::FolderSource>(folder)})});
    return application.Do([&folder] { return ContentChecker(folder).Check(); });
}

} // namespace Tools
