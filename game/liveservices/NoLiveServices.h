#pragma once

#include "game/liveservices/LiveServices.h"
#include "game/profile/ProfileValue.h"
#include "game/utils/AbsentService.h"

namespace Game
{

class NoAnalytics : public RIROAnalytics, private AbsentService
{
public:
    NoAnalytics();
    Engine::Task<bool> Initialise() override;
    void SetOrvaneId(std::int64_t /*id*/) override {}
    void SetConsent(const Consent& /*consent*/) override {}
    std::string SessionID() const override { return {}; }
    void FunnelNufEvent(FunnelStep /*step*/) override { SayOnce(); }
    void MenuTracking(bool /*forced*/, TrackedMenu /*menu*/) override { SayOnce(); }
    void RateGame(std::string_view /*impressionName*/, CountType, std::string_view /*screenName*/) override
    {
        SayOnce();
    }
    void LevelEnded() override { s_levelEnds.Set(s_levelEnds.Get() + 1); }
    int GetLevelEndCount() const override { return s_levelEnds.Get(); }

private:
    inline static const ProfileInt s_levelEnds{"ov:LevelEnds"};
};

class NoAdvertising : public RIROAdvertising, private AbsentService
{
public:
    NoAdvertising();
    Engine::Task<bool> Initialise() override;
    void SetOrvaneId(std::int64_t /*id*/) override {}
    void SetConsent(const Consent& /*consent*/) override {}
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
    Engine::Task<bool> Initialise() override;
    Consent GetConsent() const override { return {}; }
    void OpenManageConsentLink() override { SayOnce(); }
};

class NoNotifications : public RIRONotificationsManager, private AbsentService
{
public:
    NoNotifications();
    Engine::Task<bool> Initialise(NUFManager& newUsers) override;
};

class NoCloudSave : public RiroCloudSaveManager, private AbsentService
{
public:
    NoCloudSave();
    Engine::Task<bool> Initialise() override;
};

class NoStore : public RIROIAPManager, private AbsentService
{
public:
    NoStore();
    Engine::Task<> RestorePurchases(bool silent) override;
};

class NoPhoneAccount : public SocialAuthenticator, private AbsentService
{
public:
    NoPhoneAccount();
    Engine::Task<bool> Authenticate() override;
};

// The player finds the text on the clipboard.
class NoSharing : public SocialSharing, private AbsentService
{
public:
    NoSharing();
    void ShareMessage(const std::string& message, const std::string& appUrl) override;
};

// All of them.
struct NoLiveServices
{
    LiveServices Services()
    {
        return {m_analytics, m_advertising, m_consent,      m_notifications,
                m_cloudSave, m_store,       m_phoneAccount, m_sharing};
    }

    NoAnalytics m_analytics;
    NoAdvertising m_advertising;
    NoConsentManager m_consent;
    NoNotifications m_notifications;
    NoCloudSave m_cloudSave;
    NoStore m_store;
    NoPhoneAccount m_phoneAccount;
    NoSharing m_sharing;
};

} // namespace Game
