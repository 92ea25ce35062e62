#pragma once

#include "game/liveservices/RIROAdvertising.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/liveservices/RIROConsentManager.h"
#include "game/liveservices/RIROIAPManager.h"
#include "game/liveservices/RIRONotificationsManager.h"
#include "game/liveservices/RiroCloudSaveManager.h"
#include "game/liveservices/SocialAuthenticator.h"
#include "game/utils/AbsentService.h"
#include "packages/sharing/SocialSharing.h"

namespace Game
{

class NoAnalytics : public RIROAnalytics, private AbsentService
{
public:
    NoAnalytics();
    Engine::Task<bool> Initialise() override;
    void SetOrvaneId(std::int64_t /*id*/) override {}
    void SetConsent(const Consent& /*consent*/) override {}
    void OnProfileChanged() override {}
    int GetLevelEndCount() const override { return 0; }
    void FunnelNufEvent(FunnelStep /*step*/) override { SayOnce(); }
    void MenuTracking(bool /*forced*/, TrackedMenu /*menu*/) override { SayOnce(); }
    void RateGame(std::string_view /*impressionName*/, CountType, std::string_view /*screenName*/) override
    {
        SayOnce();
    }
    void Share(std::int32_t /*ballID*/, std::int32_t /*flagID*/, CountType) override { SayOnce(); }
    void SkipTimer(std::string_view /*chestID*/, CountType) override { SayOnce(); }
    void FreeChest(CountType) override { SayOnce(); }
    void EquipCustomisation(bool /*equipped*/, EquipFrom, std::string_view /*name*/, CustomizationType) override
    {
        SayOnce();
    }
    void
    Offer(std::string_view /*productID*/, std::string_view /*type*/, CountType, std::string_view /*screen*/) override
    {
        SayOnce();
    }
    void ChestPurchase(std::string_view /*type*/, std::int64_t /*price*/, std::int64_t /*balance*/) override
    {
        SayOnce();
    }
    void SpeedUpChest(std::string_view /*type*/, std::int64_t /*price*/, std::int64_t /*balance*/) override
    {
        SayOnce();
    }
    void AdTrackingStart(std::string_view /*adPurpose*/) override { SayOnce(); }
    void AdTrackingEnd(std::string_view /*adPurpose*/, bool /*skipped*/, int /*viewTime*/) override {}
    void AdImpression(const Adverts::AdMediationListener::Impression& /*impression*/) override { SayOnce(); }
};

class NoAdvertising : public RIROAdvertising, private AbsentService
{
public:
    NoAdvertising();
    Engine::Task<bool> Initialise(AudioManager& audio) override;
    void SetOrvaneId(std::int64_t /*id*/) override {}
    void DisableAds() override {}
    VideoState IsVideoReady(std::string_view /*placement*/) const override { return VideoState::None; }
    Engine::Task<bool> PlayVideo(std::string_view adPurpose, std::string_view placement) override;
    void Cache(std::string_view /*placementId*/) override { SayOnce(); }
    Engine::Task<> Play(std::string_view adPurpose, std::string_view placementId) override;
    bool IsShowing() const override { return false; }
};

// Nobody has asked, so nothing is allowed.
class NoConsentManager : public RIROConsentManager, private AbsentService
{
public:
    NoConsentManager();
    void SetBackEnd(Orvane::OrvaneManager& /*orvane*/) override {}
    Engine::Task<bool> Initialise() override;
    Consent GetConsent() const override { return {}; }
    bool IsIAPDisclosureEnabled() const override { return false; }
    bool HasChoices() const override { return false; }
    void OpenManageConsentLink() override { SayOnce(); }
    void OpenPrivacyPolicyLink() override { SayOnce(); }
    void OpenManageDataLink() override { SayOnce(); }
};

class NoNotifications : public RIRONotificationsManager, private AbsentService
{
public:
    NoNotifications();
    Engine::Task<bool> Initialise(NUFManager& newUsers, ChestManager& chests) override;
    bool ShouldAskForPermissions() override { return false; }
    void RequestPermissionForNotifications() override { SayOnce(); }
};

class NoCloudSave : public RiroCloudSaveManager, private AbsentService
{
public:
    NoCloudSave();
    Engine::Task<> FetchProfile() override;
    void SetBackEnd(Orvane::OrvaneManager& /*orvane*/) override {}
    Engine::Task<bool> Initialise() override;
    void SaveToCloud() override { SayOnce(); }
    void ShowSaveSelectionUI() override { SayOnce(); }
    Engine::Task<bool> DeleteCloudSaveData() override { return Engine::CompletedTask(true); }
};

class NoStore : public RIROIAPManager, private AbsentService
{
public:
    NoStore();
    void Start(RewardManager& /*rewards*/, Orvane::OrvaneManager* /*online*/, OfferManager* /*offers*/) override {}
    std::optional<RIROStoreProduct> GetProduct(std::string_view /*productID*/) const override { return std::nullopt; }
    Engine::Event<>& OnProductsChanged() override { return *s_onProductsChanged; }
    Engine::Task<> PurchaseProduct(std::string productID) override;
    Engine::Task<> RestorePurchases(bool silent) override;

private:
    inline static const Engine::ApplicationState<Engine::Event<>> s_onProductsChanged; // Never raised.
};

class NoPhoneAccount : public SocialAuthenticator, private AbsentService
{
public:
    NoPhoneAccount();
    Engine::Task<bool> Authenticate() override;
};

// The player finds the text on the clipboard.
class NoSharing : public Sharing::SocialSharing, private AbsentService
{
public:
    NoSharing();
    void ShareMessage(const std::string& message, const std::string& appUrl) override;
    void ShareImage(
        const Engine::Image& /*image*/, const std::string& shareText, const std::string& appUrl,
        const std::string& /*localStorageName*/, Sharing::SocialSharingFileTypes /*fileType*/) override
    {
        ShareMessage(shareText, appUrl);
    }
};

} // namespace Game
