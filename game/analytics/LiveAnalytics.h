#pragma once

#include "game/analytics/Funnel.h"
#include "game/economy/EconomyServices.h"
#include "game/followers/MatchServices.h"
#include "game/liveservices/RIROAnalytics.h"
#include "packages/analytics/Analytics.h"
#include "packages/analytics/CTAAnalytics.h"
#include "packages/analytics/attribution/AttributionSdkManager.h"
#include "packages/analytics/cloud/CloudAnalyticsSdk.h"
#include "packages/store/Transaction.h"

namespace Game
{

// Every event of the game, with its names and the order of its attributes. Whoever reads them elsewhere relies on both:
// an event that changes is a new one.
//
// What a player does before the managers have started is not counted.
class LiveAnalytics : public RIROAnalytics,
                      public IMatchReports,
                      public IEconomyReports,
                      public IErrorReports,
                      public Store::IPurchaseReports
{
public:
    // Both have to outlive it, and it has to outlive the application.
    LiveAnalytics(Telemetry::CloudAnalyticsSdk& cloud, Telemetry::AttributionSdk& attribution);

    // ---- From the start on -----------------------------------------------------------------------------------------
    void SetOrvaneId(std::int64_t id) override;
    void SetConsent(const Consent& consent) override;
    Engine::Task<bool> Initialise() override;
    void OnProfileChanged() override { m_analytics.Storage().DropChanges(); }
    int GetLevelEndCount() const override;

    // ---- Screens ---------------------------------------------------------------------------------------------------
    void FunnelNufEvent(FunnelStep step) override;
    void MenuTracking(bool forced, TrackedMenu menu) override;
    void RateGame(std::string_view impressionName, CountType countType, std::string_view screenName) override;
    void Share(std::int32_t ballID, std::int32_t flagID, CountType countType) override;
    void SkipTimer(std::string_view chestID, CountType countType) override;
    void FreeChest(CountType countType) override;
    void Offer(
        std::string_view productID, std::string_view offerType, CountType countType,
        std::string_view screenName) override;
    void EquipCustomisation(bool equipped, EquipFrom equipFrom, std::string_view name, CustomizationType type) override;
    void ChestPurchase(std::string_view chestType, std::int64_t price, std::int64_t balance) override;
    void SpeedUpChest(std::string_view chestType, std::int64_t price, std::int64_t balance) override;
    void AdTrackingStart(std::string_view adPurpose) override;
    void AdTrackingEnd(std::string_view adPurpose, bool skipped, int viewTime) override;
    void AdImpression(const Adverts::AdMediationListener::Impression& impression) override;

    // ---- Matches ---------------------------------------------------------------------------------------------------
    void LevelLoaded(const GameState& state, std::string_view level, double milliseconds) override;
    void LevelStart(const RIROLevelEventData& data) override;
    void LevelEnd(const RIROLevelEndData& data) override;
    void LevelLeft() override;
    void EmotePressed(std::string_view impressionName, std::string_view emote) override;
    void BoostConsumed(BoostType type, int used, int newBalance, std::string_view levelId) override;

    // ---- Economy ---------------------------------------------------------------------------------------------------
    void CurrencyGained(
        std::string_view source, std::span<const PrizeInstance> prizes,
        std::span<const std::int32_t> balances) override;
    void ChestEquipped(bool hasStarted, std::string_view chestID, int minutesToOpen) override;
    void PlayerLevelUp(int level) override;
    void CustomisationUnlocked(int level, std::string_view item) override;
    void ProductPurchased(const Store::Transaction& transaction) override;
    void PaymentPending(const Store::Transaction& transaction) override;

    // ---- Connections -----------------------------------------------------------------------------------------------
    void Report(std::string_view errorType, std::string_view errorReason) override;

private:
    using Event = Telemetry::AnalyticEvent;
    struct CallToAction
    {
        std::string_view m_impressionName;
        std::string_view m_category;
        std::string_view m_subcategory;
        std::string_view m_recentScreen = "n/a";
    };

    Telemetry::Analytics::Providers MakeProviders(Telemetry::CloudAnalyticsSdk& cloud);
    Engine::Task<> StartAttribution();
    void WatchApplication();
    void UserInfoEvent();

    void Send(Event event);
    bool CanSend(std::string_view event) const;
    void SendCTAEvent(const CallToAction& action, CountType countType);
    void SendCTAEvent(const CallToAction& action, CountType countType, const Telemetry::CTAHistory& history);
    void SendCurrencyEvent(
        std::string name, std::string_view exchangedFor, std::string_view currencyType, std::int64_t amount,
        std::int64_t newBalance);
    // For the levels of the guided matches.
    void ReportRound(Funnel::LevelMoment moment, GameMode mode, int nufPart, int round);
    void AdTrackingEvent(std::string_view purpose, bool wasSkipped, int viewTime);
    void EquipEvent(bool equipped, EquipFrom equipFrom, std::string_view name, std::string_view equipmentType);
    void LevelUpEvent(std::string_view subject, int level, std::string_view subType, std::string_view type);

    Telemetry::AttributionSdkManager m_attribution;
    Telemetry::Analytics m_analytics;
    Telemetry::CTAAnalytics m_callsToAction{m_analytics.Storage()};
    std::int64_t m_orvaneId = 0; // Until it is known.
    Consent m_consent;
    bool m_isInitialised = false;
    bool m_isPlaying = false; // A level: nothing is saved then.
};

} // namespace Game
