#include "engine/plugins/Plugins.h"
#include "tests/services/phone/PhoneTest.h"

#include <fstream>

#include <gmock/gmock.h>

namespace Phones
{

namespace
{

using Engine::PluginPointer;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

constexpr const char* Coins = "riro.coins1";

struct Message
{
    const char* m_name;
    std::string_view m_getter = {}; // Of what belongs to it.
};
constexpr Message Messages[] = {
    {"RequestOnIAPSupported"},
    {"RequestOnIAPNotSupported"},
    {"RequestOnSubsSupported"},
    {"RequestOnSubsNotSupported"},
    {"RequestProductInfoReceived", "GetProductInfo"},
    {"RequestProductInfoFailed", "GetProductInfoFailedMessage"},
    {"RequestPurchaseSuccess", "GetSinglePurchaseData"},
    {"RequestPurchasePending", "GetPendingPurchaseData"},
    {"RequestPurchaseFailed", "GetPurchaseFailedData"},
    {"RequestPurchaseInfoReceived", "GetPurchasesInfo"},
    {"RequestPurchaseInfoFailed", "GetPurchaseInfoFailedMessage"},
    {"RequestConsumeSuccess", "GetConsumeData"},
    {"RequestConsumeFailed", "GetConsumeFailedData"},
    {"RequestAcknowledgeSuccess", "GetAcknowledgeData"},
    {"RequestAcknowledgeFailed", "GetAcknowledgeFailedData"}};

// An application's side of the shop: it asks for what belongs to a message while it hears it.
class Customer : public Engine::Component
{
public:
    void OnWake() override
    {
        m_store->Call("Init", false, Name());
        m_interface = m_store->Call<PluginPointer>("GetInterface");
    }

    template<std::size_t I>
    void Hear()
    {
        m_heard.emplace_back(Messages[I].m_name);
        if (!Messages[I].m_getter.empty())
            m_data.push_back(m_interface->Call<Engine::PluginValue>(Messages[I].m_getter));
    }

    template<std::size_t... I>
    static void DescribeMessages(Engine::TypeBuilder<Customer>& type, std::index_sequence<I...>)
    {
        (type.Method<&Customer::Hear<I>>(Messages[I].m_name), ...);
    }
    static void Describe(Engine::TypeBuilder<Customer>& type)
    {
        type.Base<Engine::Component>();
        DescribeMessages(type, std::make_index_sequence<std::size(Messages)>());
    }

    PluginPointer m_store = Engine::Plugins::Current().Create("com.tavelu.AndroidStore");
    PluginPointer m_interface;
    std::vector<std::string> m_heard;
    std::vector<Engine::PluginValue> m_data;
};

// A customer in an application of their own.
class Visit : public Running
{
public:
    explicit Visit(Phone& phone) : Running(phone)
    {
        Step(3);
        m_customer.m_heard.clear();
    }

    std::vector<std::string> TakeHeard()
    {
        Step(5);
        return std::exchange(m_customer.m_heard, {});
    }

    // Their tokens, as the shop tells them.
    std::vector<std::string> Purchases(const char* getter = "GetPurchasesInfo")
    {
        m_customer.m_store->Call("QueryPurchases");
        EXPECT_THAT(TakeHeard(), ElementsAre("RequestPurchaseInfoReceived"));
        const auto list = m_customer.m_interface->Call<PluginPointer>(getter);
        const auto data =
            list->Call<PluginPointer>("GetPurchaseDataList")->Call<std::vector<std::string>>("GetStrings");
        std::vector<std::string> tokens;
        for (const std::string& purchase : data)
            tokens.push_back(
                Engine::JSON::Parse(purchase).As<Engine::JsonDictionary>()->Get<std::string>("purchaseToken"));
        return tokens;
    }

    void Buy(const std::string& product, const std::string& button)
    {
        m_customer.m_store->Call("Purchase", product, false);
        Do("wait 0.3\npress " + button);
    }

    Customer& m_customer = Engine::GameObject::Create("Customer").AddComponent<Customer>();
};

} // namespace

TEST_F(PhoneTest, BuyingEndsAsTheSheetIsPressed)
{
    struct Case
    {
        const char* m_press;
        const char* m_heard;
        std::size_t m_paid;
        std::size_t m_pending;
    };
    for (const Case& each :
         {Case{"PhoneBuy", "RequestPurchaseSuccess", 1, 0}, Case{"PhonePayLater", "RequestPurchasePending", 0, 1},
          Case{"PhonePayWithoutMoney", "RequestPurchaseFailed", 0, 0},
          Case{"PhoneCancel", "RequestPurchaseFailed", 0, 0}, Case{"0.5,0.9", "RequestPurchaseFailed", 0, 0}})
    {
        SCOPED_TRACE(each.m_press);
        Phone phone;
        Visit visit(phone);
        visit.Buy(Coins, each.m_press);
        EXPECT_THAT(visit.TakeHeard(), ElementsAre(each.m_heard));
        EXPECT_EQ(visit.Purchases().size(), each.m_paid);
        EXPECT_EQ(visit.Purchases("GetPendingInfo").size(), each.m_pending);
    }
}

TEST_F(PhoneTest, WhatIsOwnedIsSoldAgainOnlyOnceItIsConsumed)
{
    Phone phone;
    Visit visit(phone);
    const auto& store = visit.m_customer.m_store;
    visit.Buy(Coins, "PhoneBuy");
    visit.TakeHeard();
    const std::string token = visit.Purchases().at(0);

    store->Call("Purchase", Coins, false);
    EXPECT_THAT(visit.TakeHeard(), ElementsAre("RequestPurchaseFailed"));
    for (int i = 0; i < 2; ++i)
    {
        store->Call("Acknowledge", token, Coins, "order");
        EXPECT_THAT(visit.TakeHeard(), ElementsAre("RequestAcknowledgeSuccess"));
        EXPECT_TRUE(phone.m_purchases.Orders().at(0).m_isAcknowledged);
    }
    for (int i = 0; i < 2; ++i)
    {
        store->Call("Consume", token, Coins, "order");
        EXPECT_THAT(visit.TakeHeard(), ElementsAre("RequestConsumeSuccess"));
        EXPECT_THAT(visit.Purchases(), IsEmpty());
    }
    store->Call("Consume", "another token", Coins, "order");
    EXPECT_THAT(visit.TakeHeard(), ElementsAre("RequestConsumeFailed"));

    visit.Buy(Coins, "PhoneBuy");
    EXPECT_THAT(visit.TakeHeard(), ElementsAre("RequestPurchaseSuccess"));
    EXPECT_NE(visit.Purchases().at(0), token);
}

// Whatever the moment, the next application finds what was paid, and nothing else.
TEST_F(PhoneTest, AKillDuringAPurchaseLosesNothing)
{
    int paidCount = 0;
    for (int frames = 0; frames < 25; ++frames)
    {
        const std::filesystem::path folder = m_folder / std::to_string(frames);
        std::vector<std::string> paid;
        {
            Phone phone({.m_folder = folder});
            Visit visit(phone);
            visit.m_customer.m_store->Call("Purchase", Coins, false);
            const Engine::Task<> pressing = Script::Play(Script::Read("press PhoneBuy"), {});
            visit.Step(frames);
            for (const Order& order : phone.m_purchases.Orders())
                paid.push_back(order.m_token);
        }
        Phone phone({.m_folder = folder});
        EXPECT_EQ(Visit(phone).Purchases(), paid);
        paidCount += int(paid.size());
    }
    EXPECT_GT(paidCount, 5);
    EXPECT_LT(paidCount, 20);
}

TEST_F(PhoneTest, PhonesOfOneAccountShareItsPurchases)
{
    Phone first({.m_folder = m_folder / "first", .m_accountFolder = m_folder / "account"});
    Phone second({.m_folder = m_folder / "second", .m_accountFolder = m_folder / "account"});
    Phone strangers({.m_folder = m_folder / "strangers"});
    {
        Visit visit(first);
        visit.Buy("riro.removeads", "PhoneBuy");
        visit.Buy(Coins, "PhonePayLater");
    }
    Visit visit(second);
    EXPECT_EQ(visit.Purchases().size(), 1U);
    EXPECT_EQ(visit.Purchases("GetPendingInfo").size(), 1U);
    visit.m_customer.m_store->Call("Purchase", "riro.removeads", false);
    EXPECT_THAT(visit.TakeHeard(), ElementsAre("RequestPurchaseFailed"));

    first.m_purchases.SettlePending(true);
    EXPECT_EQ(visit.Purchases().size(), 2U);
    EXPECT_THAT(strangers.m_purchases.Orders(), IsEmpty());
}

TEST_F(PhoneTest, TheShopFailsWaitsAndKeepsSilentWhenToldTo)
{
    struct Case
    {
        Question m_question;
        std::function<void(Visit&)> m_ask;
        const char* m_failure;
    };
    const Case cases[] = {
        {Question::ShopSupport, [](Visit& v) { v.m_customer.m_store->Call("Init", false, "Customer"); },
         "RequestOnIAPNotSupported"},
        {Question::ShopPrices,
         [](Visit& v)
         {
             const std::vector<std::string> products{Coins};
             v.m_customer.m_store->Call("RequestProductInfo", products, std::vector<std::string>());
         },
         "RequestProductInfoFailed"},
        {Question::ShopSheet, [](Visit& v) { v.m_customer.m_store->Call("Purchase", Coins, false); },
         "RequestPurchaseFailed"},
        {Question::ShopPayment, [](Visit& v) { v.Buy(Coins, "PhoneBuy"); }, "RequestPurchaseFailed"},
        {Question::ShopPurchases, [](Visit& v) { v.m_customer.m_store->Call("QueryPurchases"); },
         "RequestPurchaseInfoFailed"},
        {Question::ShopConsume, [](Visit& v) { v.m_customer.m_store->Call("Consume", "token", Coins, "order"); },
         "RequestConsumeFailed"},
        {Question::ShopAcknowledge,
         [](Visit& v) { v.m_customer.m_store->Call("Acknowledge", "token", Coins, "order"); },
         "RequestAcknowledgeFailed"}};
    for (const Case& each : cases)
    {
        SCOPED_TRACE(Engine::EnumToText(each.m_question));
        Phone phone;
        Visit visit(phone);
        Answers::Reply& reply = phone.m_answers[each.m_question];
        reply = {Answers::Manner::IsSilent};
        each.m_ask(visit);
        visit.Step(100);
        EXPECT_THAT(visit.TakeHeard(), IsEmpty());

        phone.m_purchases.SettlePending(false);
        for (const Order& order : phone.m_purchases.Orders())
            phone.m_purchases.Consume(order.m_token);
        reply = {Answers::Manner::Fails, 1};
        each.m_ask(visit);
        EXPECT_THAT(visit.TakeHeard(), IsEmpty());
        visit.Step(60);
        EXPECT_THAT(visit.TakeHeard(), testing::Contains(each.m_failure));
    }

    Phone phone;
    Visit visit(phone);
    phone.m_answers[Question::ShopPurchases] = {Answers::Manner::Repeats, 1};
    visit.m_customer.m_store->Call("QueryPurchases");
    visit.Step(60);
    EXPECT_THAT(visit.TakeHeard(), ElementsAre("RequestPurchaseInfoReceived"));
    visit.Step(60);
    EXPECT_THAT(visit.TakeHeard(), ElementsAre("RequestPurchaseInfoReceived"));
}

TEST_F(PhoneTest, PricesAreThoseOfTheCountry)
{
    struct Case
    {
        const char* m_country;
        double m_dollars;
        const char* m_text;
        const char* m_currency;
        std::int64_t m_micros;
    };
    for (const Case& each :
         {Case{"US", 4.99, "$4.99", "USD", 4'990'000}, Case{"DE", 4.99, "4,99 €", "EUR", 4'990'000},
          Case{"JP", 9.99, "¥1,500", "JPY", 1'500'000'000}, Case{"CH", 1.99, "CHF 2.00", "CHF", 2'000'000},
          Case{"BR", 1.99, "R$ 9,90", "BRL", 9'900'000}, Case{"??", 1.99, "$1.99", "USD", 1'990'000}})
    {
        const Price price = PriceIn(each.m_country, each.m_dollars);
        EXPECT_EQ(price.m_text, each.m_text);
        EXPECT_EQ(price.m_currency, each.m_currency);
        EXPECT_EQ(price.m_micros, each.m_micros);
    }

    Phone phone;
    Visit visit(phone);
    Engine::Device::Current().m_country = "DE";
    const std::vector<std::string> products{Coins, "unknown"};
    visit.m_customer.m_store->Call("RequestProductInfo", products, products);
    EXPECT_THAT(visit.TakeHeard(), ElementsAre("RequestProductInfoReceived"));
    const auto info = std::get<PluginPointer>(visit.m_customer.m_data.at(0));
    const auto read = [&](const char* getter)
    { return info->Call<PluginPointer>(getter)->Call<std::vector<std::string>>("GetStrings"); };
    EXPECT_THAT(
        read("GetIap"),
        ElementsAre(testing::HasSubstr(R"("price_currency_code":"EUR","price_amount_micros":1990000)")));
    EXPECT_THAT(read("GetSubs"), IsEmpty());
}

// People may have written there.
TEST_F(PhoneTest, ADamagedLedgerIsNotReplaced)
{
    std::filesystem::create_directories(m_folder / "account");
    const std::filesystem::path file = m_folder / "account/purchases.json";
    std::ofstream(file) << R"({"orders": [{"id": )";
    Phone phone({.m_folder = m_folder});
    Running application(phone);
    EXPECT_THROW(phone.m_purchases.Place(Coins, "", OrderState::Paid), Engine::JsonError);
    EXPECT_EQ(std::filesystem::file_size(file), 19U);
}

} // namespace Phones
