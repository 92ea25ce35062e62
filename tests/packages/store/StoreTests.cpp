#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/json/JSON.h"
#include "engine/time/ClockSource.h"
#include "packages/orvane/services/Message.h"
#include "packages/orvane/services/OnlineService.h"
#include "packages/store/AndroidStoreInterface.h"
#include "packages/store/DefaultTaveluFlowHandler.h"
#include "packages/store/IAPManager_Stub.h"
#include "packages/store/ProductCatalogue.h"
#include "packages/store/PurchaseManager.h"
#include "packages/store/StoreManager.h"
#include "packages/store/StoreMessaging.h"

#include <gmock/gmock.h>

using namespace Store;
using testing::ElementsAre;

namespace
{

// A shop that hears what it is asked, and no more.
class Shop : public IAPManager
{
public:
    void Init() override {}
    bool StoreReady() const override { return true; }
    void RequestInfoForProducts() override { ++m_requests; }
    bool PurchaseProduct(StoreProduct& /*product*/) override { return true; }
    void RestorePurchases() override {}
    void FinishTransaction(const Transaction& /*transaction*/) override {}

    int m_requests = 0;
};

class StoreLibraryTest : public testing::Test
{
protected:
    bool Load(const std::string& text)
    {
        return m_catalogue.Load(Engine::JSON::Deserialise(text).As<Engine::JsonDictionary>());
    }
    static std::string Product(const std::string& identifier, const std::string& options = R"({"name": "usual"})")
    {
        return R"({"category": "", "description": "", "consumable": true, "defaultPurchasing": "usual",)"
               R"("purchaseInformation": [)" +
               options + R"(], "identifier": ")" + identifier + "\"}";
    }
    std::vector<std::string> Sold() const
    {
        std::vector<std::string> sold;
        for (const auto& product : m_catalogue.Products())
            if (product->Enabled())
                sold.push_back(product->Identifier());
        return sold;
    }
    void Pass(float seconds)
    {
        for (; seconds > 0; seconds -= 0.25F)
        {
            m_clock->Advance(std::chrono::milliseconds(250));
            m_application.Step();
        }
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    ProductCatalogue m_catalogue;
    Shop m_shop;
    std::optional<StoreManager> m_store;
    Engine::Application m_application{{.m_clock = m_clock}};
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
};

} // namespace

TEST_F(StoreLibraryTest, OnlyASoundCatalogueReplacesTheOneThatWorks)
{
    ASSERT_TRUE(Load(R"({"version": 1, "products": [)" + Product("a") + "," + Product("b") + "]}"));
    for (const std::string& broken :
         {std::string(), std::string("{}"), std::string(R"({"products": {}})"),
          R"({"version": 2, "products": [)" + Product("c") + "]}"})
    {
        EXPECT_FALSE(Load(broken)) << broken;
        EXPECT_THAT(Sold(), ElementsAre("a", "b")) << broken;
    }

    ASSERT_TRUE(Load(
        R"({"products": [7, {}, {"identifier": "d", "class": "Other"}, {"identifier": "e"},)" +
        Product("a", R"({"name": "other"})") + "," + Product("b") + "," + Product("c") + "]}"));
    EXPECT_THAT(Sold(), ElementsAre("b", "c"));

    const Engine::JsonValue own = Engine::JSON::Deserialise(
        R"({"products": [)" + Product("a") + "," + Product("c", R"({"name": "other"})") + "," + Product("f") + "]}");
    ProductCatalogue next; // Of the next run.
    next.LoadSaved(*own.As<Engine::JsonDictionary>());
    EXPECT_EQ(next.Products().size(), 4U);
    EXPECT_FALSE(next.FindProduct("a")->Enabled());
    EXPECT_TRUE(next.FindProduct("c")->DefaultPurchaseInformation());
    EXPECT_TRUE(next.FindProduct("f")->Enabled());
}

TEST_F(StoreLibraryTest, WhatIsKnownOfProductsGoesWhereItIsWanted)
{
    ASSERT_TRUE(Load(R"({"products": [)" + Product("a") + "," + Product("b") + "]}"));
    m_catalogue.FindProduct("a")->SetNew(false);
    m_catalogue.FindProduct("b")->SetDiscontinued(true);

    ProductCatalogue copy;
    const Engine::JsonDictionary exported = m_catalogue.Export();
    ASSERT_TRUE(copy.Load(&exported));
    EXPECT_EQ(Engine::JSON::Serialise(copy.Export()), Engine::JSON::Serialise(exported));
    EXPECT_FALSE(copy.FindProduct("a")->New());
    EXPECT_TRUE(copy.FindProduct("b")->New() && copy.FindProduct("b")->Discontinued());

    ProductCatalogue::RestoreDefaults();
    ProductCatalogue next;
    next.LoadSaved();
    EXPECT_TRUE(next.Products().empty());
}

TEST_F(StoreLibraryTest, TheMostImportantSaleCountsUntilItEnds)
{
    const std::string options =
        R"({"name": "usual", "GooglePlay": "0"}, {"name": "low", "GooglePlay": "1"}, {"name": "high", "GooglePlay": "2"})";
    m_store.emplace(m_catalogue, m_shop);
    const auto inSeconds = [this](int seconds)
    { return m_clock->UtcNow().AddTicks(seconds * Engine::DateTime::TicksPerSecond); };
    const auto buysAs = [this] { return m_catalogue.FindProduct("a")->PurchaseInformation()->m_googlePlay; };
    ASSERT_TRUE(Load(R"({"products": [)" + Product("a", options) + "]}"));

    m_store->SetSales(
        {{"low", 1, inSeconds(300), {"a"}},
         {"high", 5, inSeconds(100), {"a", "unknown"}},
         {"none", 9, inSeconds(300), {"a"}},
         {"high", 9, inSeconds(-1), {"a"}}});
    EXPECT_EQ(buysAs(), "2");
    ASSERT_TRUE(Load(R"({"products": [)" + Product("a", options) + "]}"));
    EXPECT_EQ(buysAs(), "2");
    EXPECT_EQ(m_catalogue.GetProductFromPurchaseProductIdentifier("1"), m_catalogue.FindProduct("a"));
    for (const auto& [change, sold] : {std::pair(1000, "0"), std::pair(-1000, "2")}) // Of a wrong clock.
    {
        m_clock->SetUtcNow(inSeconds(change));
        ASSERT_TRUE(Load(R"({"products": [)" + Product("a", options) + "]}"));
        EXPECT_EQ(buysAs(), sold);
    }
    Pass(180);
    EXPECT_EQ(buysAs(), "1");
    Pass(180);
    EXPECT_EQ(buysAs(), "0");
}

TEST_F(StoreLibraryTest, EachOrderIsGivenAndFinishedOnce)
{
    struct Giver : IPurchaseFlowHandler
    {
        bool HasGranted(const Transaction& /*transaction*/) const override { return false; }
        PurchaseResponse PurchaseCompleteFlow(const Transaction& transaction) override
        {
            m_given += transaction.m_productIdentifier;
            return {};
        }
        void PaymentPendingFlow(const Transaction& /*transaction*/) override {}

        std::string m_given;
    };
    ASSERT_TRUE(Load(R"({"products": [)" + Product("a", R"({"name": "usual", "GooglePlay": "coins "})") + "]}"));
    IAPManager_Stub shop(m_catalogue);
    Giver giver;
    PurchaseManager purchases(shop, giver);
    for (int i = 0; i < 2; ++i)
    {
        const Engine::Task<PurchaseResponse> buying = purchases.PurchaseProduct(*m_catalogue.FindProduct("a"));
        Pass(1);
        EXPECT_EQ(buying.Result().m_state, PurchaseState::Success);
    }
    EXPECT_EQ(giver.m_given, "coins coins ");
}

TEST_F(StoreLibraryTest, TheUsualFlowGivesAnOrderOnceWhateverBreaksOff)
{
    struct Nobody : IPurchaseReports, Orvane::IOnlineServiceManager
    {
        void ProductPurchased(const Transaction& /*transaction*/) override { ++m_reports; }
        void PaymentPending(const Transaction& /*transaction*/) override {}
        const Services& GetServices() const override { return m_services; }

        Services m_services;
        int m_reports = 0;
    };
    struct Giver : DefaultTaveluFlowHandler
    {
        using DefaultTaveluFlowHandler::DefaultTaveluFlowHandler;
        void RewardFlow(const Transaction& transaction) override { m_given += transaction.m_purchaseToken; }

        std::string m_given;
    };
    ASSERT_TRUE(Load(R"({"products": [)" + Product("a") + "]}"));
    Nobody nobody;
    Giver giver(nobody, nobody);
    for (const char* token : {"1", "1", "2", "1"})
    {
        const Transaction order{.m_product = m_catalogue.FindProduct("a"), .m_purchaseToken = token};
        EXPECT_EQ(giver.PurchaseCompleteFlow(order).m_state, PurchaseState::Success);
        EXPECT_TRUE(giver.HasGranted(order));
    }
    EXPECT_EQ(giver.m_given, "12");
    EXPECT_EQ(nobody.m_reports, 2);
}

TEST_F(StoreLibraryTest, PricesAreAskedForLessAndLessOften)
{
    m_store.emplace(m_catalogue, m_shop);
    ASSERT_TRUE(Load(R"({"products": [)" + Product("a") + "]}"));
    Pass(1);
    EXPECT_EQ(m_shop.m_requests, 1);
    for (const float wait : {0, 30, 60, 120, 240, 480, 960, 600, 600})
    {
        const int before = m_shop.m_requests;
        m_shop.ProductInformationRequestFailed.Raise("no");
        Pass(wait - 2);
        EXPECT_EQ(m_shop.m_requests, before) << wait;
        Pass(4);
        EXPECT_EQ(m_shop.m_requests, before + 1) << wait;
    }
    m_shop.ProductInformationRequestSucceeded.Raise();
    Pass(1000);
    EXPECT_EQ(m_shop.m_requests, 10);
}

TEST_F(StoreLibraryTest, ReadsSalesOutOfMessages)
{
    const auto read = [](Orvane::MessageTypes type, const std::string& text)
    {
        Orvane::Message message;
        message.m_type = type;
        message.m_expiryTime = 60;
        message.m_data = Engine::JsonDictionary{{"sale", text}};
        return StoreMessaging::ProcessSaleMessage(message);
    };
    using enum Orvane::MessageTypes;
    const auto sale = read(Sale, R"({"name": "x", "priority": 3, "productsIdentifiers": ["a", 1, "b"]})");
    ASSERT_TRUE(sale);
    EXPECT_EQ(sale->m_priority, 3);
    EXPECT_EQ(sale->m_expires.Ticks(), Engine::DateTime::UnixEpochTicks + 60 * Engine::DateTime::TicksPerSecond);
    EXPECT_THAT(sale->m_productsIdentifiers, ElementsAre("a", "b"));
    for (const char* text : {"", "[]", "{}"})
        EXPECT_FALSE(read(Sale, text)) << text;
    EXPECT_FALSE(read(Inbox, R"({"name": "x"})"));
}

TEST_F(StoreLibraryTest, ReadsOrdersHoweverTheyAreWritten)
{
    struct Case
    {
        const char* m_json;
        const char* m_orderId;
        const char* m_signature;
        bool m_isAcknowledged;
    };
    for (const Case& each :
         {Case{R"({"orderId": 12, "acknowledged": "True", "signature": "own"})", "12", "own", true},
          Case{R"({"orderId": "x", "acknowledged": true})", "x", "beside", true},
          Case{R"({"acknowledged": 1})", "", "beside", false}, Case{"nonsense", "", "beside", false}})
    {
        const AndroidPurchase purchase(each.m_json, "beside");
        EXPECT_EQ(purchase.m_orderId, each.m_orderId) << each.m_json;
        EXPECT_EQ(purchase.m_signature, each.m_signature) << each.m_json;
        EXPECT_EQ(purchase.m_isAcknowledged, each.m_isAcknowledged) << each.m_json;
    }
}
