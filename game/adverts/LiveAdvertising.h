#pragma once

#include "game/liveservices/RIROAdvertising.h"
#include "game/liveservices/RIROAnalytics.h"
#include "packages/advertising/Advertising.h"

namespace Game
{

// Plays adverts in silence, keeps the next one at hand, and the interface out of the banner's way.
class LiveAdvertising : public RIROAdvertising
{
public:
    // Both have to outlive it.
    LiveAdvertising(Adverts::Advertising& advertising, RIROAnalytics& analytics);

    void SetOrvaneId(std::int64_t id) override { m_advertising.SetUserId(std::to_string(id)); }
    Engine::Task<bool> Initialise(AudioManager& audio) override;
    void DisableAds() override;

    VideoState IsVideoReady(std::string_view /*placement*/) const override { return m_state; }
    Engine::Task<bool> PlayVideo(std::string_view adPurpose, std::string_view placement) override;

    void Cache(std::string_view placementId) override;
    Engine::Task<> Play(std::string_view adPurpose, std::string_view placementId) override;
    bool IsShowing() const override { return m_isInterstitialActive; }

private:
    Engine::Task<> StartAdverts();
    void KeepClearOfBanner() const;
    // Ends with how many seconds it has taken.
    Engine::Task<double> Show(std::shared_ptr<Adverts::Interstitial> advert, std::string adPurpose);

    Adverts::Advertising& m_advertising;
    RIROAnalytics& m_analytics;
    AudioManager* m_audio = nullptr;
    bool m_adsEnabled = true;
    bool m_isInterstitialActive = false;
    VideoState m_state = VideoState::None;
};

} // namespace Game
