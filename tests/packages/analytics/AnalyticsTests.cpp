#include "engine/application/Application.h"
#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/Console.h"
#include "engine/json/JSON.h"
#include "engine/time/ClockSource.h"
#include "packages/analytics/Analytics.h"
#include "packages/analytics/CTAAnalytics.h"
#include "packages/analytics/attribution/AttributionSdkAnalyticsProvider.h"
#include "packages/analytics/cloud/CloudAnalyticsProvider.h"
#include "packages/core/keyvaluesave/DefaultSave.h"

#include <gmock/gmock.h>

using namespace Telemetry;
using testing::ElementsAre;
using testing::Pair;

namespace
{

struct Recorder : CloudAnalyticsSdk
{
    void RecordEvent(const std::string& name, const Engine::JsonDictionary& values) override
    {
        m_events.push_back(name + Engine::JSON::Serialise(values));
    }
    void RecordPurchase(const Purchase& purchase) override { m_events.push_back("sold " + purchase.m_productId); }
    void PauseSession() override {}
    void ResumeSession() override {}
    void Shutdown() override {}

    std::vector<std::string> m_events;
};

struct FailingProvider : AnalyticsProvider
{
    void Send(const AnalyticEvent& /*event*/) override { throw std::runtime_error("no line"); }
    void MonetisationEvent(const Purchase& /*purchase*/) override { throw std::runtime_error("no line"); }
};

struct Service : AttributionSdk
{
    void SetConsent(const AttributionConsent& /*consent*/) override {}
    void Start(Receiver receiver) override { m_receiver = std::move(receiver); }
    std::string AttributionId() const override { return ""; }
    void SendEvent(const std::string& name, const Values& values) override { m_events.emplace_back(name, values); }

    Receiver m_receiver;
    std::vector<std::pair<std::string, Values>> m_events;
};

// One run of an application after another, with the same save.
class AnalyticsTest : public testing::Test
{
protected:
    // What a run leaves in the save is all that the next one knows.
    void Restart()
    {
        m_analytics.emplace(MakeProviders());
        m_analytics->Session().Boot();
    }
    Analytics::Providers MakeProviders()
    {
        Analytics::Providers providers;
        providers.push_back(std::make_unique<FailingProvider>());
        providers.push_back(std::make_unique<CloudAnalyticsProvider>(m_recorder));
        return providers;
    }
    void Wait(double seconds)
    {
        m_clock->Advance(std::chrono::milliseconds(std::int64_t(seconds * 1000)));
        m_application.Step();
    }

    const std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application m_application{{.m_clock = m_clock}};
    const Engine::Context::Scope m_current{m_application.GetContext()};
    const Engine::ConsoleCapture m_console;
    Recorder m_recorder;
    std::optional<Analytics> m_analytics;
};

} // namespace

TEST_F(AnalyticsTest, SessionsOutliveShortBreaks)
{
    struct Case
    {
        double m_break;
        bool m_isNewRun;
        bool m_isNewSession;
        int m_activeDays;
    };
    for (const Case& test :
         {Case{59, false, false, 1}, Case{61, false, true, 1}, Case{30, true, false, 1}, Case{90, true, true, 1},
          Case{86'400, true, true, 2}, Case{-3600, false, false, 1}})
    {
        SCOPED_TRACE(testing::Message() << test.m_break << (test.m_isNewRun ? " s, restarted" : " s"));
        Core::DefaultSave::Instance().EraseAll(false);
        Restart();
        const std::string id = m_analytics->Session().SessionId();
        EXPECT_EQ(id.size(), 36U);
        Wait(10);
        m_analytics->PauseSession();
        m_analytics->PauseSession(); // The phone says it in two ways.
        Wait(test.m_break);
        if (test.m_isNewRun)
            Restart();
        else
            m_analytics->ResumeSession();
        EXPECT_EQ(m_analytics->Session().SessionId() != id, test.m_isNewSession);
        Wait(5);
        EXPECT_EQ(m_analytics->Session().SecondsThisSession(), test.m_isNewSession ? 5 : 15);
        EXPECT_EQ(m_analytics->Session().OverallPlayTime(), 15);

        AnalyticEvent event("Any");
        m_analytics->Session().AttachCommonSegmentationParams(event);
        EXPECT_EQ(event.Attributes().Get<int>("ov:Sessions"), test.m_isNewSession ? 2 : 1);
        EXPECT_EQ(event.Attributes().Get<int>("ov:ActiveDays"), test.m_activeDays);
    }
}

// Writing takes time, which a player would see.
TEST_F(AnalyticsTest, NothingReachesTheSaveBeforeAQuietMoment)
{
    AnalyticsStorage storage;
    CTAAnalytics actions(storage);
    EXPECT_EQ(storage.IncrementInt("ov:LevelEnds", 1), 1);
    actions.Update("ov:LevelEnds", CountType::Impression); // Any name will do.
    actions.UpdateOnce("room~1~2", CountType::Conversion);
    EXPECT_FALSE(Core::DefaultSave::Instance().HasUnsavedModifications());
    EXPECT_EQ(storage.GetInt("ov:LevelEnds"), 1);

    storage.Flush();
    EXPECT_TRUE(Core::DefaultSave::Instance().HasUnsavedModifications());
    EXPECT_FALSE(Core::DefaultSave::Instance().ContainsKey("cta.room~1~2"));
    AnalyticsStorage next;
    EXPECT_EQ(next.IncrementInt("ov:LevelEnds", 1), 2);
    const CTAHistory history = CTAAnalytics(next).Update("ov:LevelEnds", CountType::Impression);
    EXPECT_EQ(history.m_impressionCount, 2);
    EXPECT_EQ(history.m_impressionsThisSession, 1);
}

TEST_F(AnalyticsTest, CountsAreKeptInEitherStore)
{
    using enum AnalyticsStorage::Store;
    for (const AnalyticsStorage::Store store : {Save, Preferences})
    {
        AnalyticsStorage storage(store);
        storage.SetInt("int", 2);
        storage.IncrementInt("int", 1);
        storage.IncrementFloat("float", 0.1F);
        storage.IncrementDouble("double", 0.1);
        storage.SetString("text", "EUR");
        storage.Flush();
        const AnalyticsStorage next(store);
        EXPECT_EQ(next.GetInt("int"), 3);
        EXPECT_EQ(next.GetFloat("float"), 0.1F);
        EXPECT_EQ(next.GetDouble("double"), 0.1);
        EXPECT_EQ(next.GetString("text"), "EUR");
        EXPECT_EQ(Core::DefaultSave::Instance().ContainsKey("text"), store == Save);
        Core::DefaultSave::Instance().EraseAll(false);
    }
}

TEST_F(AnalyticsTest, ACallToActionIsToldWithHowOftenItWasSeen)
{
    Restart();
    CTAAnalytics actions(m_analytics->Storage());
    const CallToAction offer{"coins", CTACategory::IAP, "Seasonal", FlowPlacement::Menus, "StorePopup", "Endless"};
    actions.GenerateCTAEvent(offer, CountType::Impression, m_analytics->Session());
    Wait(3);
    const AnalyticEvent event = actions.GenerateCTAEvent(offer, CountType::Click, m_analytics->Session());
    EXPECT_EQ(
        event.Name() + Engine::JSON::Serialise(event.Attributes()),
        R"(CTA_Event{"ImpressionName":"coins","CountType":"Click","CTA_Category":"IAP","CTA_SubCategory":"Seasonal",)"
        R"("ImpressionsThisSession":1,"FlowPlacement":"Menus","SecondsIntoSession":3,"RecentScreen":"StorePopup",)"
        R"("RecentGameMode":"Endless","ov:ImpressionCount":1,"ov:ConversionCount":0})");
}

TEST_F(AnalyticsTest, AnEventReachesTheCloudWhateverFailsBefore)
{
    m_analytics.emplace(MakeProviders());
    m_analytics->RegisterSegmentationProvider([](AnalyticEvent&) { throw std::runtime_error("nobody knows"); });
    m_analytics->RemoveSegmentationProvider(
        m_analytics->RegisterSegmentationProvider([](AnalyticEvent& event) { event.Add("Former", 1); }));
    m_analytics->Send(AnalyticEvent("Some").Add("Level", 3).Add("None", "").Add("Level", 4));
    using enum AnalyticEvent::CommonSegmentation;
    m_analytics->Send(AnalyticEvent("Plain", No).Add("Coldboot", true));
    m_analytics->Send(AnalyticEvent("Long", No).Add("Fits", std::string(255, 'a')));
    m_analytics->Send(AnalyticEvent("Long", No)
                          .Add(
                              "Text", std::string(254, 'a') + "\xF0\x9F\x98\x80"
                                                              "b"));
    EXPECT_THAT(
        m_recorder.m_events, ElementsAre(
                                 R"(Some{"Level":4,"ov:PurchaseCount":0,"ov:PurchaseAmount":0})",
                                 R"(Plain{"Coldboot":"True"})", R"(Long{"Fits":")" + std::string(255, 'a') + "\"}",
                                 R"(Long{"Text0":")" + std::string(254, 'a') + R"(","Text1":"\ud83d\ude00b"})"));
}

TEST_F(AnalyticsTest, PurchasesAreCountedBeforeTheyAreSent)
{
    m_analytics.emplace(MakeProviders());
    m_analytics->ProductPurchasedEvent({.m_productId = "a", .m_price = 0.99F, .m_currencyCode = "USD"});
    m_analytics->PaymentPendingEvent({.m_productId = "b", .m_price = 100, .m_currencyCode = "JPY"});
    m_recorder.m_events.clear();
    m_analytics->Send(
        m_analytics->ProductPurchasedEvent({.m_productId = "c", .m_price = 4.5F, .m_currencyCode = "EUR"}));
    EXPECT_THAT(
        m_recorder.m_events,
        ElementsAre(
            "sold c", testing::AllOf(
                          testing::StartsWith(R"(RealPurchaseSuccess{"IAP_Name":"c","Price":4.5,"CurrencyCode":"EUR",)"
                                              R"("ov:PurchaseCount":2,"ov:PurchaseAmount":5.4)"),
                          testing::EndsWith(R"("ov:PurchaseCurrency":"EUR"})"))));
}

TEST_F(AnalyticsTest, AttributionWaitsForItsServiceButNotForEver)
{
    struct Case
    {
        std::string m_message;
        std::string m_text;
        double m_readyAfter;
        double m_startedAfter;
        std::string m_mediaSource;
    };
    for (const Case& test :
         {Case{"onConversionDataSuccess", R"({"media_source": 5, "af_media_source": "x"})", 1, 2, "x"},
          Case{"onConversionDataFail", "offline", 1, 2, "Unknown"},
          Case{"onConversionDataSuccess", "[]", 2, 12, "Unknown"}, Case{"", "", 2, 12, "Unknown"}})
    {
        SCOPED_TRACE(test.m_message + test.m_text);
        Service service;
        AttributionSdkManager manager(service);
        const Engine::Task<> starting = manager.Init();
        int tenthsPassed = 0;
        for (int tenths = 1; !starting.IsComplete() && tenths < 200; ++tenths)
        {
            if (tenths == 10)
                service.m_receiver(test.m_message, test.m_text);
            EXPECT_EQ(manager.IsReady(), tenths >= 10 * test.m_readyAfter + (test.m_readyAfter > 1)) << tenths;
            Wait(0.1);
            tenthsPassed = tenths;
        }
        EXPECT_NEAR(tenthsPassed, 10 * test.m_startedAfter, 2);
        EXPECT_TRUE(starting.IsComplete());
        EXPECT_EQ(manager.GetInstall().m_mediaSource, test.m_mediaSource);
    }
}

TEST_F(AnalyticsTest, AttributionHearsOfPurchasesOnlyWhereItHasTo)
{
    Service service;
    AttributionSdkManager manager(service);
    const auto handler = [](const AnalyticEvent& event) { return std::vector{event.Name()}; };
    AttributionSdkAnalyticsProvider usual(manager, handler);
    usual.Send(AnalyticEvent("early"));
    const Engine::Task<> starting = manager.Init();
    service.m_receiver("onConversionDataFail", "");

    const Purchase purchase{.m_productId = "coins", .m_price = 4.5F, .m_currencyCode = "EUR"};
    usual.Send(AnalyticEvent("late"));
    usual.MonetisationEvent(purchase);
    usual.PaymentPendingEvent(purchase);
    using enum AttributionSdkConfig::MonetisationReportingMethod;
    AttributionSdkAnalyticsProvider direct(manager, handler, {AttributionSdkAPI, true, true});
    direct.SetUserID("7");
    direct.MonetisationEvent(purchase);
    direct.PaymentPendingEvent(purchase);

    AttributionSdk::Values values{
        {"af_content_id", "coins"}, {"af_currency", "EUR"}, {"af_quantity", "1"}, {"af_revenue", "4.5"}};
    AttributionSdk::Values sold = values;
    sold["af_orvane_id"] = "7";
    EXPECT_THAT(
        service.m_events,
        ElementsAre(
            Pair("late", AttributionSdk::Values()), Pair("af_purchase", sold), Pair("af_purchase_pending", values)));
}
