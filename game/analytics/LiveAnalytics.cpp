#include "game/analytics/LiveAnalytics.h"

#include "engine/diagnostics/CrashReporter.h"
#include "engine/objects/Component.h"
#include "engine/objects/GameObject.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "game/analytics/Funnel.h"
#include "game/analytics/RIROUAAppEventHandler.h"
#include "game/customization/CustomizationUtils.h"
#include "game/utils/LogID.h"
#include "packages/analytics/attribution/AttributionSdkAnalyticsProvider.h"
#include "packages/analytics/cloud/CloudAnalyticsProvider.h"
#include "packages/core/logging/Log.h"
#include "packages/core/platform/parameters/Parameters.h"
#include "packages/store/StoreProduct.h"

#include <cmath>
#include <ctime>

namespace Game
{

using Core::Parameters;
using Funnel::LevelMoment;

namespace
{

constexpr std::string_view LEVEL_STARTS = "ov:LevelStarts";
constexpr std::string_view LEVEL_ENDS = "ov:LevelEnds";
constexpr std::string_view IVIS_COMPLETED = "ov:IVIsCompleted";
constexpr std::string_view FUNNEL_PROGRESS = "funnel.nuf.i";

constexpr std::string_view PREMIUM = "Premium"; // Coins.

// A session lasts as long as the application is in front.
class SessionWatch : public Engine::Component
{
public:
    void OnFocus(bool hasFocus) override { hasFocus ? m_analytics->ResumeSession() : m_analytics->PauseSession(); }
    void OnPause(bool paused) override { OnFocus(!paused); }
    void OnQuit() override
    {
        m_analytics->PauseSession();
        m_analytics->Shutdown();
    }

    Telemetry::Analytics* m_analytics = nullptr;
};
const Engine::RegisteredType<SessionWatch> s_type;

double SecondsSinceStartup()
{
    return Engine::Clock::Current().RealtimeSinceStartup();
}

std::string TimeZone()
{
    tzset();
    return tzname[0];
}

std::string TextOr(const std::string& text, std::string_view otherwise)
{
    return text.empty() ? std::string(otherwise) : text;
}

// Where nobody asks about the phone by itself, it is as private as what advertisers know it by.
bool MayKnowDevice(const Consent& consent)
{
    return consent.m_dataUsage.value_or(!consent.m_advertisingId.empty() && consent.m_advertisingId != "null");
}

Telemetry::AnalyticEvent
DescribeLevel(std::string name, const RIROLevelEventData& data, std::optional<int> usersPending = std::nullopt)
{
    Telemetry::AnalyticEvent event(std::move(name));
    event.Add("InstanceUID", data.m_instanceUID)
        .Add("LevelID", data.m_levelID)
        .Add("StartingPosition", data.m_startingPosition)
        .Add("UsersPlaying", data.m_usersPlaying);
    if (usersPending)
        event.Add("UsersPending", *usersPending);
    event.Add("BotsPlaying", data.m_botsPlaying)
        .Add("RoomID", data.m_roomID)
        .Add("RoomSize", data.m_roomSize)
        .Add("Mode", data.m_mode)
        .Add("UserStatus", data.m_userStatus)
        .Add("GameMode", data.m_gameMode);
    return event;
}

std::optional<Telemetry::Purchase> Describe(const Store::Transaction& transaction)
{
    const Store::PurchaseInformation* price = transaction.FindPurchaseInformation();
    if (!price)
        return std::nullopt;
    return Telemetry::Purchase{
        .m_productId = transaction.m_productIdentifier,
        .m_price = float(price->GetPrice(true)),
        .m_currencyCode = price->GetCurrencyCode(),
        .m_localisedPrice = price->GetLocalisedPrice(true),
        .m_receipt = transaction.m_receipt,
        .m_transactionId = transaction.m_transactionId,
        .m_isSubscription = transaction.m_product->Subscription()};
}

} // namespace

LiveAnalytics::LiveAnalytics(Telemetry::CloudAnalyticsSdk& cloud, Telemetry::AttributionSdk& attribution)
    : m_attribution(attribution),
      m_analytics(MakeProviders(cloud))
{
    using State = Telemetry::AnalyticsSession::State;
    m_analytics.Session().OnSessionStateChange.Add(
        [this](State state)
        {
            if (state != State::Started && state != State::Resumed)
                return;
            const std::string& id = m_analytics.Session().SessionId();
            Core::Log::Info(LogID::CORE, "Session ID: {0}", id);
            Engine::CrashReporter::Current().SetKey("Session ID", id);
        });
    m_analytics.RegisterSegmentationProvider(
        [this](Event& event)
        {
            if (m_orvaneId != 0)
                event.Add("OrvaneID", std::to_string(m_orvaneId));
            event.Add("AdvertizingID", TextOr(m_consent.m_advertisingId, "null"));
        });
}

Telemetry::Analytics::Providers LiveAnalytics::MakeProviders(Telemetry::CloudAnalyticsSdk& cloud)
{
    Telemetry::Analytics::Providers providers;
    providers.push_back(std::make_unique<Telemetry::CloudAnalyticsProvider>(cloud));
    providers.push_back(std::make_unique<Telemetry::AttributionSdkAnalyticsProvider>(m_attribution, ProcessAppEvent));
    return providers;
}

// ---- From the start on ---------------------------------------------------------------------------------------------

void LiveAnalytics::SetOrvaneId(std::int64_t id)
{
    m_orvaneId = id;
    m_analytics.SetUserID(std::to_string(id));
}

void LiveAnalytics::SetConsent(const Consent& consent)
{
    m_consent = consent;
    m_attribution.SetConsent(
        {.m_isApprovedCMP = consent.m_isApprovedCMP,
         .m_isGDPR = consent.m_isGdpr,
         .m_dataUsage = MayKnowDevice(consent),
         .m_personalisedAds = consent.m_personalisedAds.value_or(false)});
}

Engine::Task<bool> LiveAnalytics::Initialise()
{
    if (!std::exchange(m_isInitialised, true))
    {
        WatchApplication();
        CustomizationUtils::DuplicatesConsumed().Add(
            [this](const std::string& item, std::int32_t owned)
            { SendCurrencyEvent("CurrencySpent", "Customisation", item, owned, 0); });
        FunnelNufEvent(FunnelStep::Boot);
        StartAttribution().Forget();
        Send(Event("Load", Event::CommonSegmentation::No)
                 .Add("LoadType", "Load")
                 .Add("LoadDetail", "Initial")
                 .Add("LoadTime", std::lrint(1000 * SecondsSinceStartup())));
        FunnelNufEvent(FunnelStep::FirstLoad);
    }
    return Engine::CompletedTask(true);
}

void LiveAnalytics::WatchApplication()
{
    Engine::GameObject& object = Engine::GameObject::Create("Analytics");
    KeepOnLoad(object);
    object.AddComponent<SessionWatch>().m_analytics = &m_analytics;
}

Engine::Task<> LiveAnalytics::StartAttribution()
{
    co_await m_attribution.Init();
    UserInfoEvent();
}

void LiveAnalytics::UserInfoEvent()
{
    Telemetry::AnalyticsSession& session = m_analytics.Session();
    session.Boot();
    const Telemetry::AttributionSdkManager::Install& install = m_attribution.GetInstall();
    const bool mayKnowDevice = MayKnowDevice(m_consent);
    Event event("UserInfo", Event::CommonSegmentation::No);
    event.Add("OrvaneID", m_orvaneId)
        .Add("Cohort", session.CohortDate())
        .Add("MediaSource", install.m_mediaSource)
        .Add("AdNetworkPublisherID", install.m_siteID)
        .Add("AttributionSdkID", mayKnowDevice ? m_attribution.AttributionSdkID() : "null")
        .Add("AdvertizingID", TextOr(m_consent.m_advertisingId, "null"))
        .Add("publisherID", TextOr(mayKnowDevice ? Parameters::UDID() : "", "null"))
        .Add("AdCampaign", install.m_campaign)
        .Add("AdSetID", install.m_adsetID)
        .Add("AdSetName", install.m_adsetName)
        .Add("FormFactor", Parameters::DeviceType())
        .Add("Device", Parameters::DeviceName())
        .Add("OSVersion", Parameters::OsVersion())
        .Add("PrivacyStatus", TextOr(m_consent.m_analyticsUserStatus, "None"))
        .Add("Timezone", TimeZone());
    if (!session.HasColdBooted())
        event.Add("Boottime", float(SecondsSinceStartup()));
    event.Add("Coldboot", !session.HasColdBooted()); // As those who read it know it.
    Send(std::move(event));
}

int LiveAnalytics::GetLevelEndCount() const
{
    return m_analytics.Storage().GetInt(LEVEL_ENDS);
}

// ---- Sending -------------------------------------------------------------------------------------------------------

void LiveAnalytics::Send(Event event)
{
    Telemetry::AnalyticsStorage& storage = m_analytics.Storage();
    if (event.IncludeCommonSegmentation())
        for (const std::string_view counter : {LEVEL_STARTS, LEVEL_ENDS, IVIS_COMPLETED})
            event.Add(counter, storage.GetInt(counter));
    m_analytics.Send(std::move(event));
    if (!m_isPlaying)
        storage.Flush();
}

bool LiveAnalytics::CanSend(std::string_view event) const
{
    if (!m_isInitialised)
        Core::Log::Warning(LogID::CORE, "{0} - {1}", event, "Tried sending before RIROAnalytics was initialised.");
    return m_isInitialised;
}

void LiveAnalytics::SendCTAEvent(const CallToAction& action, CountType countType)
{
    SendCTAEvent(action, countType, m_callsToAction.Update(std::string(action.m_impressionName), countType));
}

void LiveAnalytics::SendCTAEvent(const CallToAction& action, CountType countType, const Telemetry::CTAHistory& history)
{
    Send(Event("CTAEvent")
             .Add("ImpressionName", action.m_impressionName)
             .Add("CountType", countType)
             .Add("CTA_Category", action.m_category)
             .Add("CTA_SubCategory", action.m_subcategory)
             .Add("ImpressionsThisSession", history.m_impressionsThisSession)
             .Add("SecondsIntoSession", m_analytics.Session().SecondsThisSession())
             .Add("RecentScreen", action.m_recentScreen)
             .Add("ov:ImpressionCount", history.m_impressionCount)
             .Add("ov:ConversionCount", history.m_conversionCount));
}

void LiveAnalytics::SendCurrencyEvent(
    std::string name, std::string_view exchangedFor, std::string_view currencyType, std::int64_t amount,
    std::int64_t newBalance)
{
    if (CanSend(name))
        Send(Event(std::move(name))
                 .Add("ExchangedFor", exchangedFor)
                 .Add("CurrencyType", currencyType)
                 .Add("Amount", amount)
                 .Add("Balance", newBalance));
}

// ---- Screens -------------------------------------------------------------------------------------------------------

void LiveAnalytics::FunnelNufEvent(FunnelStep step)
{
    Telemetry::AnalyticsStorage& storage = m_analytics.Storage();
    for (int next = storage.GetInt(FUNNEL_PROGRESS) + 1; next <= int(step); ++next)
    {
        storage.SetInt(FUNNEL_PROGRESS, next);
        Event event("funnel.nuf");
        event.Add("Progression", next)
            .Add("Version", Funnel::Version)
            .Add("StepDetail", Funnel::StepName(FunnelStep(next)));
        if (FunnelStep(next) == FunnelStep::MenuB)
            event.Add("Completed", 1);
        Send(std::move(event));
    }
}

void LiveAnalytics::MenuTracking(bool forced, TrackedMenu menu)
{
    SendCTAEvent({Engine::EnumToText(menu), "MenuTracking", forced ? "Forced" : "Unforced"}, CountType::Conversion);
}

void LiveAnalytics::RateGame(std::string_view impressionName, CountType countType, std::string_view screenName)
{
    SendCTAEvent({impressionName, "RateGame", "rateGame", screenName}, countType);
}

void LiveAnalytics::Share(std::int32_t ballID, std::int32_t flagID, CountType countType)
{
    SendCTAEvent({"Share", "Menu_Screen", Engine::Format("Share~{0}~{1}", ballID, flagID)}, countType);
}

void LiveAnalytics::SkipTimer(std::string_view chestID, CountType countType)
{
    SendCTAEvent({chestID, "IVI", "SkipTimer"}, countType);
}

void LiveAnalytics::FreeChest(CountType countType)
{
    SendCTAEvent({"FreeChest", "IVI", "FreeSample"}, countType);
}

void LiveAnalytics::Offer(
    std::string_view productID, std::string_view offerType, CountType countType, std::string_view screenName)
{
    SendCTAEvent({productID, "IAP", offerType, screenName}, countType);
}

void LiveAnalytics::ChestPurchase(std::string_view chestType, std::int64_t price, std::int64_t balance)
{
    SendCurrencyEvent("CurrencySpent", Engine::Format("ChestPurchase~{0}", chestType), PREMIUM, price, balance);
}

void LiveAnalytics::SpeedUpChest(std::string_view chestType, std::int64_t price, std::int64_t balance)
{
    SendCurrencyEvent("CurrencySpent", Engine::Format("SpeedUpChest~{0}", chestType), PREMIUM, price, balance);
}

void LiveAnalytics::AdTrackingStart(std::string_view adPurpose)
{
    AdTrackingEvent(adPurpose, false, -1);
}

void LiveAnalytics::AdTrackingEnd(std::string_view adPurpose, bool skipped, int viewTime)
{
    AdTrackingEvent(adPurpose, skipped, viewTime);
}

void LiveAnalytics::AdTrackingEvent(std::string_view purpose, bool wasSkipped, int viewTime)
{
    if (!CanSend("AdTracking"))
        return;
    m_analytics.Storage().IncrementInt(IVIS_COMPLETED, 1); // At the start, too: so it has always been counted.
    Send(Event("AdTracking")
             .Add("AdPurpose", purpose)
             .Add("EventType", viewTime == -1 ? "Start" : "Completed")
             .Add("Skipped", int(wasSkipped))
             .Add("ViewTime", viewTime));
}

void LiveAnalytics::AdImpression(const Adverts::AdMediationListener::Impression& impression)
{
    Event event("ad_impression", Event::CommonSegmentation::No);
    event.Add("ad_platform", "adMediation")
        .Add("ad_source", impression.m_adNetwork)
        .Add("ad_unit_name", impression.m_instanceName)
        .Add("ad_format", impression.m_adUnit)
        .Add("currency", "USD");
    if (impression.m_revenue)
        event.Add("value", Engine::Format("{0}", *impression.m_revenue));
    Send(std::move(event));
}

// ---- Matches -------------------------------------------------------------------------------------------------------

void LiveAnalytics::LevelLoaded(const GameState& state, std::string_view level, double milliseconds)
{
    Send(Event("Load", Event::CommonSegmentation::No)
             .Add("LoadType", "Level")
             .Add("LoadDetail", level)
             .Add("LoadTime", std::lrint(milliseconds)));
    ReportRound(LevelMoment::Load, state.m_mode, state.m_nufPart, state.m_totalCompletedLevels);
}

void LiveAnalytics::ReportRound(LevelMoment moment, GameMode mode, int nufPart, int round)
{
    if (mode != GameMode::NUF)
        return;
    if (const std::optional<FunnelStep> step = Funnel::StepOfLevel(moment, nufPart, round))
        FunnelNufEvent(*step);
}

void LiveAnalytics::LevelStart(const RIROLevelEventData& data)
{
    m_isPlaying = true;
    if (!CanSend("LevelStart"))
        return;
    m_analytics.Storage().IncrementInt(LEVEL_STARTS, 1);
    Send(DescribeLevel("LevelStart", data).Add("EntryMethod", data.m_entryMethod));
    ReportRound(LevelMoment::Begin, data.m_gameMode, data.m_nufPart, data.m_roundNumber);
}

void LiveAnalytics::LevelEnd(const RIROLevelEndData& data)
{
    m_isPlaying = false;
    if (!CanSend("LevelEnd"))
        return;
    m_analytics.Storage().IncrementInt(LEVEL_ENDS, 1);
    Event event = DescribeLevel("LevelEnd", data, data.m_usersPending);
    event.Add("BoostsUsed", data.m_boostsUsed)
        .Add("ShotsTaken", data.m_shotsTaken)
        .Add("EmotesUsed", 0) // They have events of their own.
        .Add("Rank", data.m_rank)
        .Add("Ball", data.m_ball)
        .Add("Trail", data.m_trail)
        .Add("Flag", data.m_flag)
        .Add("HoleEffect", data.m_holeEffect)
        .Add("Icon", -1)
        .Add("PlayTime", data.m_playTime)
        .Add("FirstShot", data.m_firstShot)
        .Add("HoleFinished", int(data.m_holeFinished))
        .Add("WonByPlayer", int(data.m_wonByPlayer))
        .Add("MaximumLatency", data.m_maxLatency)
        .Add("AverageLatency", data.m_averageLatency);
    Send(std::move(event));
    ReportRound(LevelMoment::End, data.m_gameMode, data.m_nufPart, data.m_roundNumber);
}

void LiveAnalytics::LevelLeft()
{
    m_isPlaying = false;
    m_analytics.Storage().Flush();
}

void LiveAnalytics::EmotePressed(std::string_view impressionName, std::string_view emote)
{
    const Telemetry::CTAHistory history =
        m_callsToAction.UpdateOnce(std::string(impressionName), CountType::Conversion);
    SendCTAEvent({impressionName, "Emote", emote}, CountType::Conversion, history);
}

void LiveAnalytics::BoostConsumed(BoostType type, int used, int newBalance, std::string_view levelId)
{
    SendCurrencyEvent("CurrencySpent", levelId, Engine::EnumToText(type), used, newBalance);
}

// ---- Economy -------------------------------------------------------------------------------------------------------

void LiveAnalytics::CurrencyGained(
    std::string_view source, std::span<const PrizeInstance> prizes, std::span<const std::int32_t> balances)
{
    for (std::size_t i = 0; i < prizes.size(); ++i)
    {
        const PrizeInstance& prize = prizes[i];
        // Coins in place of something else are told with what they replace.
        if (prize.m_type == PrizeType::SoftCurrency && prize.m_data != PrizeInstance::NONE)
            SendCurrencyEvent("CurrencyGained", prize.m_analyticsText, PREMIUM, prize.m_quantity, balances[i]);
        else
            SendCurrencyEvent("CurrencyGained", source, prize.m_analyticsText, prize.m_quantity, balances[i]);
    }
}

void LiveAnalytics::ChestEquipped(bool hasStarted, std::string_view chestID, int minutesToOpen)
{
    EquipEvent(hasStarted, EquipFrom::Menu, chestID, Engine::Format("Chest{0}", minutesToOpen));
}

void LiveAnalytics::EquipCustomisation(
    bool equipped, EquipFrom equipFrom, std::string_view name, CustomizationType type)
{
    EquipEvent(equipped, equipFrom, name, Engine::EnumToText(type));
}

void LiveAnalytics::EquipEvent(
    bool equipped, EquipFrom equipFrom, std::string_view name, std::string_view equipmentType)
{
    if (CanSend("Equip"))
        Send(Event("Equip")
                 .Add("Action", equipped ? "Equip" : "Unequip")
                 .Add("EquipFrom", equipFrom)
                 .Add("EquipmentName", name)
                 .Add("EquipmentType", equipmentType));
}

void LiveAnalytics::PlayerLevelUp(int level)
{
    LevelUpEvent("PlayerLevel", level, "", "Progress");
}

void LiveAnalytics::CustomisationUnlocked(int level, std::string_view item)
{
    LevelUpEvent("Customisation", level, item, "Unlock");
}

void LiveAnalytics::LevelUpEvent(std::string_view subject, int level, std::string_view subType, std::string_view type)
{
    if (!CanSend("Level Up"))
        return;
    Event event("Level Up");
    event.Add("Subject", subject).Add("Level", level);
    if (!subType.empty())
        event.Add("SubType", subType);
    event.Add("Type", type);
    Send(std::move(event));
}

void LiveAnalytics::ProductPurchased(const Store::Transaction& transaction)
{
    if (const std::optional<Telemetry::Purchase> purchase = Describe(transaction))
        Send(m_analytics.ProductPurchasedEvent(*purchase));
}

void LiveAnalytics::PaymentPending(const Store::Transaction& transaction)
{
    if (const std::optional<Telemetry::Purchase> purchase = Describe(transaction))
        Send(m_analytics.PaymentPendingEvent(*purchase));
}

// ---- Connections ---------------------------------------------------------------------------------------------------

void LiveAnalytics::Report(std::string_view errorType, std::string_view errorReason)
{
    Send(Event("Error", Event::CommonSegmentation::No).Add("ErrorType", errorType).Add("ErrorReason", errorReason));
}

} // namespace Game
