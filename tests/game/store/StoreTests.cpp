#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/json/JSON.h"
#include "engine/objects/Values.h"
#include "engine/random/Random.h"
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "game/customization/CustomizationUtils.h"
#include "game/data/BalancingManager.h"
#include "game/economy/Economy.h"
#include "game/economy/NoEconomyServices.h"
#include "game/liveservices/NoLiveServices.h"
#include "game/offers/OfferManager.h"
#include "game/online/NoOnlineServices.h"
#include "game/player/BoostManager.h"
#include "game/profile/RIROSave.h"
#include "game/remoteconfig/SeasonConfig.h"
#include "game/store/RIROStore.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/script/Player.h"
#include "services/phone/Phone.h"

#include <random>

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

using State = RIROStoreProduct::TransactionState;
using Phones::Answers;
using Phones::OrderState;
using Phones::Question;

struct Adverts : NoAdvertising
{
    void DisableAds() override { m_areDisabled = true; }
    bool m_areDisabled = false;
};

struct Cloud : NoCloudSave
{
    void SaveToCloud() override { ++m_saves; }
    int m_saves = 0;
};

struct Consents : NoConsentManager
{
    bool IsIAPDisclosureEnabled() const override { return m_hasDisclosure; }
    bool m_hasDisclosure = false;
};

// What the player has seen, and closed at once.
struct Popups : IPopups
{
    void Open(std::string trigger, Flow::UserData context) override
    {
        if (const auto* message = context.As<PurchaseMessageContext>())
            trigger = "Message " + std::to_string(int(message->m_state));
        if (const auto* question = context.As<PurchaseConfirmationContext>())
            question->m_answer.Give(m_continues);
        if (const auto* pack = context.As<CoinPackContext>())
            m_packCoins = pack->m_coins;
        m_opened.push_back(std::move(trigger));
    }
    bool AreReady() const override { return true; }
    bool IsQuiet() const override { return m_isQuiet; }

    bool m_isQuiet = false;
    bool m_continues = false;
    std::int32_t m_packCoins = 0;
    std::vector<std::string> m_opened;
};

struct Screens : NoConnectionScreens
{
    InputBlock BlockInput(std::string_view /*reason*/, bool /*showLoadingSpinner*/) override
    {
        const auto block = std::make_shared<const int>();
        m_blocks.push_back(block);
        return block;
    }
    bool AreBlocked()
    {
        std::erase_if(m_blocks, [](const auto& block) { return block.expired(); });
        return !m_blocks.empty();
    }

    std::vector<std::weak_ptr<const int>> m_blocks;
};

struct Reports : Store::IPurchaseReports
{
    void ProductPurchased(const Store::Transaction& transaction) override
    {
        if (const auto* price = transaction.FindPurchaseInformation())
            m_purchased.push_back(price->GetPrice(true));
    }
    void PaymentPending(const Store::Transaction& /*transaction*/) override { ++m_pending; }

    std::vector<double> m_purchased;
    int m_pending = 0;
};

// Of the catalogue.
struct Edit
{
    std::string m_from = {};
    std::string m_to = {};
};

// The store in a game that runs on a phone, until it is killed.
class Session
{
public:
    Session(
        Phones::Phone& phone, const std::filesystem::path& save, const Edit& edit = {},
        const std::string& version = "1.1.0")
        : m_application({.m_clock = m_clock, .m_persistentFolder = save, .m_repeatable = true})
    {
        phone.Install(m_application);
        Engine::Assets::Current().SetSource(Engine::OpenContent());
        Engine::Device::Current().m_applicationVersion = version;
        Engine::Device::Current().m_screenWidth = 540;
        Engine::Device::Current().m_screenHeight = 1170;
        RIROSave::Instance();
        m_economy.emplace(
            *BalancingManager::Instance(), *BoostManager::Instance(), EconomyServices{m_noPopups, m_economyReports});
        m_economy->m_chests.ReloadChests();
        LoadCatalogue(edit);
        auto& online = Engine::GameObject::CreateDetached("Orvane").AddComponent<Orvane::OrvaneManager>();
        m_store.Start(m_economy->m_rewards, &online, &m_offers);
        Step(20); // Prices come, and what was bought before.
    }

    void Step(int frames = 1)
    {
        for (; frames > 0; --frames)
        {
            m_clock->Advance(std::chrono::milliseconds(20));
            m_application.Step();
        }
    }
    void Finish(const Engine::Task<>& task)
    {
        while (!task.IsComplete())
            Step();
        task.Result();
        Step(5);
    }
    // As the player answers the phone's question.
    void Buy(const std::string& product, const std::string& button = "PhoneBuy")
    {
        const Engine::Task<> pressing = Script::Play(Script::Read("press " + button), {});
        Finish(m_store.PurchaseProduct(product));
        EXPECT_TRUE(pressing.IsComplete());
    }
    State StateOf(const std::string& product) { return m_store.GetProduct(product)->m_state; }
    std::vector<std::string> TakeSeen() { return std::exchange(m_popups.m_opened, {}); }
    std::int64_t Coins() { return m_economy->m_currency.Coins(); }

    // As the back-end has sent it in an earlier run.
    static void LoadCatalogue(const Edit& edit)
    {
        const Engine::JsonValue file = Phones::KeptFile("content/Resources/Store/ProductCatalogue.json").Read();
        std::string text = Engine::JSON::Serialise(*file.As<Engine::JsonDictionary>()->Find("catalogue"));
        if (!edit.m_from.empty())
            text.replace(text.find(edit.m_from), edit.m_from.size(), edit.m_to);
        Store::ProductCatalogue catalogue;
        ASSERT_TRUE(catalogue.Load(Engine::JSON::Parse(text).As<Engine::JsonDictionary>()));
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Popups m_popups;
    Adverts m_adverts;
    Consents m_consent;
    Reports m_reports;

    NoPopups m_noPopups;
    NoEconomyReports m_economyReports;
    Screens m_screens;
    Cloud m_cloudSave;
    SeasonConfig m_seasons;
    RIROStore m_store{{m_popups, m_screens, m_consent, m_adverts, m_cloudSave, m_reports}};
    OfferManager m_offers{m_seasons, m_store, m_noPopups};
    std::optional<Economy> m_economy;
    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
};

class StoreTest : public testing::Test
{
protected:
    StoreTest() { std::filesystem::remove_all(m_folder); }

    const std::filesystem::path m_folder = std::filesystem::path(testing::TempDir()) / "store";
    Phones::Phone m_phone;
};

} // namespace

TEST_F(StoreTest, APurchaseEndsAsThePhoneSaysAndThePlayerHearsOfIt)
{
    struct Case
    {
        const char* m_product;
        const char* m_press;
        std::int64_t m_coins;
        State m_state;
        std::vector<std::string> m_seen;
    };
    const Case cases[] = {
        {"coin_pack_1", "PhoneBuy", 1000, State::None, {"Message 1", "CoinPackConfirmationPopup"}},
        {"coin_pack_1", "PhoneCancel", 0, State::None, {"Message 2"}},
        {"coin_pack_2", "PhonePayWithoutMoney", 0, State::None, {"Message 2"}},
        {"coin_pack_3", "PhonePayLater", 0, State::PendingPayment, {"Message 6"}},
        {"FirstTimeOffer", "PhoneBuy", 2500, State::None, {"Message 1", "RewardPopup"}},
        {"Halloween", "PhoneBuy", 3000, State::None, {"Message 1", "CustomizationUnlockedPopup"}},
        {"removeads", "PhoneBuy", 0, State::None, {"Message 1"}}};
    Session session(m_phone, m_folder);
    EXPECT_EQ(session.m_store.GetProduct("coin_pack_1")->GetPrice(), "$1.99");
    for (const Case& each : cases)
    {
        SCOPED_TRACE(std::string(each.m_product) + " " + each.m_press);
        const std::int64_t before = session.Coins();
        session.Buy(each.m_product, each.m_press);
        EXPECT_EQ(session.Coins(), before + each.m_coins);
        EXPECT_EQ(session.StateOf(each.m_product), each.m_state);
        EXPECT_EQ(session.TakeSeen(), each.m_seen);
    }
    EXPECT_THAT(session.m_reports.m_purchased, ElementsAre(1.99, 2.99, 4.99, 3.99));
    EXPECT_EQ(session.m_reports.m_pending, 1);
    EXPECT_EQ(session.m_cloudSave.m_saves, 4);

    m_phone.m_purchases.SettlePending(true);
    session.m_application.Pause(true);
    session.m_application.Pause(false);
    session.Step(10);
    EXPECT_EQ(session.StateOf("coin_pack_3"), State::ReadyToCollect);
    session.Finish(session.m_store.RestorePurchases(false));
    EXPECT_THAT(session.TakeSeen(), ElementsAre("Message 1", "CoinPackConfirmationPopup", "Message 4"));
}

TEST_F(StoreTest, WithoutABackEndThePlayerHearsThatNothingCanBeRestored)
{
    Session session(m_phone, m_folder);
    RIROStore closed{{.m_popups = session.m_popups, .m_screens = session.m_screens}};
    session.Finish(closed.RestorePurchases(true));
    EXPECT_THAT(session.TakeSeen(), IsEmpty());
    session.Finish(closed.RestorePurchases(false));
    EXPECT_THAT(session.TakeSeen(), ElementsAre("Message 2"));
}

// Whatever happens and in whatever order: each order that was paid is given once, and nothing else.
// Orders come from other phones, too.
TEST_F(StoreTest, EachPaidOrderIsGivenExactlyOnceAndInputIsFreeAgain)
{
    const std::map<std::string, int> products{
        {"coin_pack_1", 1000}, {"coin_pack_2", 5500}, {"coin_pack_3", 12000}, {"Halloween", 3000}, {"removeads", 0}};
    const std::map<std::string, std::string> names{
        {"riro.coins1", "coin_pack_1"},      {"riro.coins2", "coin_pack_2"},         {"riro.coins3", "coin_pack_3"},
        {"riro.coins3.sale", "coin_pack_3"}, {"riro.season.halloween", "Halloween"}, {"riro.removeads", "removeads"}};
    // A failure names its seed. Run that one alone, or more than here, by these variables.
    const char* seedText = std::getenv("PURCHASES_SEED");
    const char* countText = std::getenv("PURCHASES_RUNS");
    const unsigned first = seedText ? unsigned(std::atoi(seedText)) : std::random_device()() % 1'000'000;
    const unsigned count = countText ? unsigned(std::atoi(countText)) : seedText ? 1 : 50;
    constexpr const char* Buttons[] = {"PhoneBuy", "PhoneBuy", "PhoneBuy", "PhonePayLater", "PhoneCancel"};
    constexpr const char* Unknown = "riro.unknown";
    constexpr Question Questions[] = {
        Question::ShopPrices, Question::ShopPayment, Question::ShopPurchases, Question::ShopConsume,
        Question::ShopAcknowledge};
    unsigned orderCount = 0;
    for (unsigned seed = first; seed != first + count; ++seed)
    {
        SCOPED_TRACE("PURCHASES_SEED=" + std::to_string(seed));
        Engine::Random random(seed);
        Phones::Phone phone;
        phone.m_chance.SetSeed(seed);
        const std::filesystem::path save = m_folder / std::to_string(seed);
        std::int64_t coins = Session(phone, save).Coins();
        for (int life = random.Range(2, 5); life > 0; --life)
        {
            for (const Question question : Questions)
                phone.m_answers[question].m_manner = Answers::Manner(std::max(random.Range(-4, 3), 0));
            Session session(phone, save);
            session.m_popups.m_isQuiet = random.Range(0, 2) == 0;
            for (int actions = random.Range(1, 4); actions > 0; --actions)
            {
                const auto product = std::next(products.begin(), random.Range(0, int(products.size())));
                const Engine::Task<> action = random.Range(0, 5) == 0 ? session.m_store.RestorePurchases(true)
                                                                      : session.m_store.PurchaseProduct(product->first);
                const Engine::Task<> pressing = Script::Play(
                    Script::Read(std::string("press ") + Buttons[random.Range(0, int(std::size(Buttons)))]), {});
                for (int moments = random.Range(0, 3); moments > 0; --moments)
                {
                    session.Step(random.Range(0, 20));
                    if (random.Range(0, 3) == 0)
                        phone.m_purchases.SettlePending(random.Range(0, 3) > 0);
                    const auto other = std::next(names.begin(), random.Range(0, int(names.size()) + 1));
                    if (random.Range(0, 2) == 0)
                        phone.m_purchases.Place(
                            other == names.end() ? Unknown : other->first, "", OrderState(random.Range(0, 2)));
                }
                if (random.Range(0, 2) == 0 ||
                    phone.m_answers[Question::ShopPayment].m_manner == Answers::Manner::IsSilent)
                    continue; // It is killed, or something else is begun.
                for (int frame = 0; frame < 60 * 50 && session.m_screens.AreBlocked(); ++frame)
                {
                    if (frame % 500 == 499) // The sheet came so late that nobody waits for it any more.
                        Script::Play(Script::Read("press PhoneCancel"), {}).Forget();
                    session.Step();
                }
                ASSERT_FALSE(session.m_screens.AreBlocked());
            }
        }

        phone.m_answers = {};
        phone.m_purchases.SettlePending(true);
        Session session(phone, save);
        session.Finish(session.m_store.RestorePurchases(true));
        session.Step(10);
        for (const Phones::Order& order : phone.m_purchases.Orders())
        {
            if (order.m_state == OrderState::Declined || order.m_product == Unknown)
                continue;
            ++orderCount;
            coins += products.at(names.at(order.m_product));
            EXPECT_TRUE(order.m_state == OrderState::Consumed || order.m_isAcknowledged) << order.m_product;
        }
        ASSERT_EQ(session.Coins(), coins);
        ASSERT_EQ(session.m_adverts.m_areDisabled, phone.m_purchases.Holds("riro.removeads"));
        std::filesystem::remove_all(save);
    }
    EXPECT_GT(orderCount, count / 2);
}

TEST_F(StoreTest, AnotherDeviceGetsBackWhatIsForGood)
{
    {
        Session first(m_phone, m_folder / "first");
        first.m_offers.GiveOffers();
        for (const char* product : {"coin_pack_1", "FirstTimeOffer", "removeads"})
            first.Buy(product);
        EXPECT_TRUE(first.m_adverts.m_areDisabled);
        EXPECT_FALSE(first.m_store.Sells("FirstTimeOffer"));
        EXPECT_THAT(first.m_offers.GetAllOffersOfType(OfferInstance::OfferType::FirstTimeOffer), IsEmpty());
        EXPECT_TRUE(first.m_store.Sells("coin_pack_1"));
    }
    EXPECT_TRUE(Session(m_phone, m_folder / "first").m_adverts.m_areDisabled);

    {
        const char* const way = R"("GooglePlay":"riro.removeads")";
        const char* const both = R"("GooglePlay":"riro.season.easter"},{"name":"","GooglePlay":"riro.removeads")";
        Session inSale(m_phone, m_folder / "in a sale", {way, both}); // It is another product to the shop.
        const Engine::Task<> pressing = Script::Play(Script::Read("press PhoneBuy"), {});
        inSale.Finish(inSale.m_store.PurchaseProduct("removeads"));
        EXPECT_THAT(inSale.TakeSeen(), ElementsAre("Message 4"));
        EXPECT_TRUE(inSale.m_adverts.m_areDisabled);
        EXPECT_EQ(m_phone.m_purchases.Orders().size(), 3U);
    }

    constexpr Customization Duck{CustomizationType::Balls, 10};
    Session second(m_phone, m_folder / "second");
    const std::int64_t coins = second.Coins();
    EXPECT_FALSE(second.m_adverts.m_areDisabled);
    EXPECT_FALSE(CustomizationUtils::IsCustomizationUnlocked(Duck));
    second.Finish(second.m_store.PurchaseProduct("removeads")); // The shop says that it is theirs.
    EXPECT_THAT(second.TakeSeen(), ElementsAre("Message 4"));
    EXPECT_TRUE(second.m_adverts.m_areDisabled);
    second.Finish(second.m_store.RestorePurchases(false));
    EXPECT_THAT(second.TakeSeen(), ElementsAre("Message 4"));
    EXPECT_TRUE(CustomizationUtils::IsCustomizationUnlocked(Duck));
    EXPECT_EQ(second.Coins(), coins);
    EXPECT_THAT(second.m_reports.m_purchased, IsEmpty()); // Nobody has paid once more.
}

TEST_F(StoreTest, WhatAnUpdateAddsToAnOfferComesToItsBuyers)
{
    constexpr Customization Snowman{CustomizationType::Balls, 75};
    std::int64_t coins = 0;
    {
        Session older(m_phone, m_folder);
        older.Buy("Christmas");
        CustomizationUtils::LockCustomization(Snowman); // The offer didn't bring it yet.
        coins = older.Coins();
    }
    Session updated(m_phone, m_folder);
    EXPECT_TRUE(CustomizationUtils::IsCustomizationUnlocked(Snowman));
    EXPECT_EQ(updated.Coins(), coins);
}

TEST_F(StoreTest, BuyersGetWhatTheyWereShownHoweverTheOfferChanges)
{
    using Items = std::set<std::pair<CustomizationType, std::int32_t>>;
    using enum CustomizationType;
    const Items before{{Balls, 4}, {GoalVFX, 4}}; // In the offer of version 1.0.0.
    const Items now{{Balls, 73}, {Flags, 43}, {Trails, 41}};
    Items all = before;
    all.insert(now.begin(), now.end());
    const auto collect = [&all](Session& session)
    {
        session.Finish(session.m_store.RestorePurchases(true));
        Items owned;
        std::ranges::copy_if(
            all, std::inserter(owned, owned.end()),
            [](const auto& item) {
                return CustomizationUtils::IsCustomizationUnlocked({item.first, item.second});
            });
        return owned;
    };
    struct Case // Somebody buys with version 1.0.0, and gets it with this one.
    {
        const char* m_press;
        const char* m_nextPhone;
        Items m_items;
        std::int64_t m_offerCoins;
        std::int64_t m_packCoins;
    };
    const Case cases[] = {
        {"PhonePayLater", "same", before, 3000, 12000},
        {"PhonePayLater", "other", all, 3000, 1000}, // Where nobody knows what they were shown.
        {"PhoneBuy", "other", all, 0, 1000}};
    for (const auto& [press, nextPhone, items, offerCoins, packCoins] : cases)
    {
        SCOPED_TRACE(std::string(press) + " " + nextPhone);
        Phones::Phone phone;
        const std::filesystem::path folder = m_folder / press / nextPhone;
        {
            Session older(phone, folder / "same", {}, "1.0.0");
            older.Buy("Halloween", press);
            older.Buy("coin_pack_3", "PhonePayLater");
        }
        phone.m_purchases.SettlePending(true);
        Session updated(phone, folder / nextPhone, {R"("RewardId":"coin_pack_3")", R"("RewardId":"coin_pack_1")"});
        EXPECT_EQ(collect(updated), items);
        EXPECT_EQ(updated.Coins(), offerCoins + packCoins);
        EXPECT_EQ(updated.m_popups.m_packCoins, packCoins);
    }

    {
        Session session(m_phone, m_folder / "same");
        session.Buy("Halloween");
        EXPECT_EQ(collect(session), now);
    }
    for (int day = 0; day < 2; ++day)
    {
        Session session(m_phone, m_folder / "other");
        EXPECT_EQ(collect(session), all);
        CustomizationUtils::LockCustomization({Balls, 4}); // An earlier version didn't give it back.
    }
}

TEST_F(StoreTest, WhatOneDeviceHasCollectedIsNotThereForAnother)
{
    m_phone.m_answers[Question::ShopPayment].m_manner = Answers::Manner::IsSilent;
    {
        Session first(m_phone, m_folder / "first");
        const Engine::Task<> buying = first.m_store.PurchaseProduct("coin_pack_1");
        first.Finish(Script::Play(Script::Read("press PhoneBuy"), {}));
    }
    m_phone.m_answers = {};
    Session second(m_phone, m_folder / "second");
    EXPECT_EQ(second.StateOf("coin_pack_1"), State::ReadyToCollect);
    const std::int64_t coins = second.Coins();
    m_phone.m_purchases.Consume(m_phone.m_purchases.Orders().at(0).m_token); // By the first one.
    second.Finish(second.m_store.PurchaseProduct("coin_pack_1"));
    EXPECT_THAT(second.TakeSeen(), ElementsAre("Message 2"));
    EXPECT_EQ(second.Coins(), coins);
    EXPECT_EQ(second.StateOf("coin_pack_1"), State::None);
}

TEST_F(StoreTest, WhatItCannotGiveIsNotForSaleAndWaitsWhereItIsPaid)
{
    const auto rewardId = [](const std::string& value) { return Edit{R"("RewardId":"coin_pack_2")", value}; };
    const Edit withdrawn{R"("coin_pack_2")", R"("coin_pack_2","class":"FormerProduct")"};
    for (const Edit& edit : {rewardId(R"("RewardId":"none")"), rewardId(""), withdrawn})
    {
        Session session(m_phone, m_folder, edit);
        EXPECT_FALSE(session.m_store.Sells("coin_pack_2"));
        EXPECT_FALSE(session.m_store.GetProduct("coin_pack_2")->IsPriceAvailable());
        session.Finish(session.m_store.PurchaseProduct("coin_pack_2"));
        EXPECT_THAT(m_phone.m_purchases.Orders(), IsEmpty());
    }
    {
        Session session(m_phone, m_folder, rewardId(R"("RewardId":"none")"));
        m_phone.m_purchases.Place("riro.coins2", "", OrderState::Paid); // On a phone that is up to date.
        session.m_application.Pause(true);
        session.m_application.Pause(false);
        session.Step(10);
        session.Finish(session.m_store.PurchaseProduct("coin_pack_2"));
        EXPECT_THAT(session.TakeSeen(), ElementsAre("Message 2"));
        EXPECT_EQ(session.StateOf("coin_pack_2"), State::ReadyToCollect);
    }
    Session session(m_phone, m_folder);
    const std::int64_t coins = session.Coins();
    EXPECT_EQ(session.StateOf("coin_pack_2"), State::ReadyToCollect);
    session.Finish(session.m_store.PurchaseProduct("coin_pack_2"));
    EXPECT_EQ(session.Coins(), coins + 5500);
    EXPECT_EQ(m_phone.m_purchases.Orders().size(), 1U);
}

TEST_F(StoreTest, AnOrderWaitsForACatalogueThatKnowsIt)
{
    {
        Session session(m_phone, m_folder, {"riro.coins2", "riro.coins2.new"});
        m_phone.m_purchases.Place("riro.coins2", "", OrderState::Paid);
        session.Finish(session.m_store.RestorePurchases(true));
        EXPECT_TRUE(m_phone.m_purchases.Holds("riro.coins2"));
    }
    Session session(m_phone, m_folder);
    session.Finish(session.m_store.RestorePurchases(true));
    EXPECT_EQ(session.Coins(), 5500);
    EXPECT_FALSE(m_phone.m_purchases.Holds("riro.coins2"));
}

TEST_F(StoreTest, AnOrderIsFinishedOnceItsGoodsAreOnTheDisk)
{
    const std::filesystem::path obstacle = m_folder / "CoreSave.sav.tmp";
    for (const bool isKilled : {true, false})
    {
        std::filesystem::create_directories(obstacle / "full");
        Phones::Phone phone;
        auto session = std::make_unique<Session>(phone, m_folder);
        const std::int64_t coins = session->Coins();
        session->Buy("coin_pack_1");
        EXPECT_THAT(session->TakeSeen(), ElementsAre("Message 1", "CoinPackConfirmationPopup"));
        session->Step(20);
        EXPECT_TRUE(phone.m_purchases.Holds("riro.coins1"));

        if (isKilled)
            session.reset();
        std::filesystem::remove_all(obstacle);
        if (isKilled)
            session = std::make_unique<Session>(phone, m_folder);
        session->m_popups.m_isQuiet = true;
        session->Step(61 * 50);
        EXPECT_FALSE(phone.m_purchases.Holds("riro.coins1"));
        EXPECT_EQ(session->Coins(), coins + 1000);
        EXPECT_THAT(session->m_reports.m_purchased, ElementsAre(1.99));
    }
}

TEST_F(StoreTest, AnOrderThatCantBeFinishedIsTriedAgain)
{
    Session session(m_phone, m_folder);
    m_phone.m_answers[Question::ShopConsume].m_manner = Answers::Manner::Fails;
    session.Buy("coin_pack_1");
    EXPECT_TRUE(m_phone.m_purchases.Holds("riro.coins1"));
    m_phone.m_answers[Question::ShopConsume] = {};
    session.Step(31 * 50);
    EXPECT_FALSE(m_phone.m_purchases.Holds("riro.coins1"));
    session.Buy("coin_pack_1");
    EXPECT_EQ(m_phone.m_purchases.Orders().size(), 2U);
}

TEST_F(StoreTest, AShopThatFallsSilentBlocksNothingAndWhatStillComesIsGiven)
{
    constexpr int HalfAMinute = 30 * 50;
    using Questions = std::vector<Question>;
    for (const Questions& silent :
         {Questions{Question::ShopSheet}, Questions{Question::ShopPayment},
          Questions{Question::ShopPayment, Question::ShopPurchases}, Questions{Question::ShopConsume}})
    {
        Phones::Phone phone;
        Session session(phone, m_folder / std::to_string(int(silent.front())) / std::to_string(silent.size()));
        for (const Question question : silent)
            phone.m_answers[question].m_manner = Answers::Manner::IsSilent;
        const Engine::Task<> buying = session.m_store.PurchaseProduct("coin_pack_1");
        session.Step(2 * HalfAMinute); // People may think as long as they like.
        const bool hasSheet = Phones::Phone::IsAsking();
        EXPECT_EQ(hasSheet, silent.front() != Question::ShopSheet);
        EXPECT_EQ(buying.IsComplete(), !hasSheet);
        if (hasSheet)
            session.Finish(Script::Play(Script::Read("press PhoneBuy"), {}));
        session.Step(HalfAMinute);
        EXPECT_TRUE(buying.IsComplete());

        phone.m_answers = {};
        session.m_popups.m_isQuiet = true;
        session.m_application.Pause(true);
        session.m_application.Pause(false);
        session.Step(HalfAMinute);
        EXPECT_EQ(session.Coins(), hasSheet ? 1000 : 0);
        EXPECT_FALSE(phone.m_purchases.Holds("riro.coins1"));
    }
}

TEST_F(StoreTest, AnOrderThatIsToldAgainAndAgainEndsNoOtherWait)
{
    Session session(m_phone, m_folder);
    m_phone.m_answers[Question::ShopConsume].m_manner = Answers::Manner::IsSilent;
    const Engine::Task<> buying = session.m_store.PurchaseProduct("coin_pack_1");
    session.Step(10);
    m_phone.m_purchases.Place("riro.coins1", "", OrderState::Paid); // On another phone. The sheet stays open here.
    session.Finish(buying);
    m_phone.m_answers[Question::ShopSheet] = {Answers::Manner::Fails, 5};
    const Engine::Task<> again = session.m_store.PurchaseProduct("coin_pack_1");
    session.Step(30 * 50);
    EXPECT_TRUE(again.IsComplete());
    EXPECT_EQ(session.Coins(), 1000);
}

TEST_F(StoreTest, TheGiftForEarlyBirdsIsGivenOnce)
{
    for (const int coins : {500, 0})
    {
        {
            const Session session(m_phone, m_folder);
            m_phone.m_purchases.Place("riro.preregistration", "", OrderState::Paid);
        }
        Session session(m_phone, m_folder);
        const std::int64_t before = session.Coins();
        if (session.StateOf("PreRegistration") == State::ReadyToCollect)
            session.Finish(session.m_store.PurchaseProduct("PreRegistration"));
        EXPECT_EQ(session.Coins(), before + coins);
        EXPECT_FALSE(m_phone.m_purchases.Holds("riro.preregistration"));
    }
}

TEST_F(StoreTest, WhereTheLawWantsItThePlayerConfirmsFirst)
{
    Session session(m_phone, m_folder);
    session.m_consent.m_hasDisclosure = true;
    session.Finish(session.m_store.PurchaseProduct("coin_pack_1"));
    EXPECT_THAT(session.TakeSeen(), ElementsAre("PurchaseConfirmationPopup"));
    session.m_popups.m_continues = true;
    session.Buy("coin_pack_1");
    EXPECT_EQ(m_phone.m_purchases.Orders().size(), 1U);
}
