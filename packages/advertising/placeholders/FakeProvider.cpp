#include "packages/advertising/placeholders/FakeProvider.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/preferences/Preferences.h"
#include "engine/random/Random.h"
#include "engine/scenes/Assets.h"

namespace Adverts
{

namespace
{

template<class View>
View& Open(std::string_view name)
{
    auto& view = Engine::Instantiate(*Engine::LoadResource<View>("Interface/Placeholders/" + std::string(name)));
    Engine::KeepOnLoad(view.GetGameObject());
    return view;
}

void ShowFullScreen(const std::string& title, std::pair<int, int> duration, std::function<void(bool)> onEnd)
{
    const auto seconds = float(Engine::Random::Current().Range(duration.first, duration.second));
    Open<FakeAdUI>("FullScreen").Show(seconds, title, std::move(onEnd));
}

// The same advert can be shown again and again.
template<class Advert>
std::shared_ptr<Advert> GetReady(
    std::map<std::string, std::shared_ptr<Advert>>& adverts, const std::string& placementId,
    std::function<void(const std::string&)> show)
{
    std::shared_ptr<Advert>& advert = adverts[placementId];
    if (!advert)
        advert = std::make_shared<Advert>(placementId, std::move(show));
    advert->SetState(Interstitial::AdState::Ready);
    return advert;
}

class FakeBanner : public Banner
{
public:
    FakeBanner(AdPosition position, AdSize size, const Engine::Event<>& changed)
        : Banner(position, size),
          m_changed(changed)
    {
        FakeBanner::Show();
    }

    void Show() override
    {
        if (!m_ui)
            m_ui = &Open<FakeBannerAdUI>("Banner");
        m_ui->Show(Position(), Size());
        EnterState(AdState::Showing);
    }
    void Hide() override
    {
        if (m_ui)
            Engine::Destroy(&m_ui->GetGameObject());
        EnterState(AdState::Hidden);
    }

private:
    void EnterState(AdState state)
    {
        m_state = state;
        m_changed.Raise();
    }

    const Engine::Event<>& m_changed;
    Engine::Ref<FakeBannerAdUI> m_ui;
};

class FakeOfferwall : public Offerwall
{
public:
    FakeOfferwall(std::string placementId, AdvertisingProvider& provider)
        : m_placementId(std::move(placementId)),
          m_provider(provider)
    {
    }

    int Credits() const override { return Engine::Preferences::Current().GetInt(Key()); }
    void LoadCredits() override { m_provider.OfferwallAdCredited.Raise(0, Credits()); }
    void SpendCredits(int amount) override { AddCredits(-amount); }

    void Show() override
    {
        Open<FakeOfferwallUI>("Offerwall")
            .Show(
                m_placementId, [this] { return Credits(); }, [this](int credits) { AddCredits(credits); },
                [this] { m_provider.OfferwallClosed.Raise(); });
        m_provider.OfferwallOpened.Raise();
    }

private:
    std::string Key() const { return "ow:" + m_placementId; }
    void AddCredits(int credits)
    {
        Engine::Preferences::Current().SetInt(Key(), Credits() + credits);
        m_provider.OfferwallAdCredited.Raise(credits, Credits());
    }

    std::string m_placementId;
    AdvertisingProvider& m_provider;
};

} // namespace

Banner* FakeProvider::LoadBanner(Banner::AdPosition position, Banner::AdSize size, const std::string& /*placementId*/)
{
    if (!m_banner && IsAdUnitEnabled(AdUnit::Banner))
    {
        m_banner = std::make_unique<FakeBanner>(position, size, BannerChanged);
        BannerChanged.Raise(); // Now that it can be asked for.
    }
    return m_banner.get();
}

void FakeProvider::DestroyBanner()
{
    if (!m_banner)
        return;
    m_banner->Hide();
    m_banner.reset();
}

CacheAdResponse FakeProvider::CacheInterstitial(const std::string& /*placementId*/)
{
    return IsAdUnitEnabled(AdUnit::Interstitial) ? CacheAdResponse::AdAlreadyCached : CacheAdResponse::NotSupported;
}

std::shared_ptr<Interstitial> FakeProvider::GetInterstitial(const std::string& placementId)
{
    if (!IsAdUnitEnabled(AdUnit::Interstitial))
        return nullptr;
    return GetReady(
        m_interstitials, placementId,
        [this](const std::string& placement)
        {
            ShowFullScreen(
                "Interstitial " + placement, m_settings.m_interstitialDuration,
                [this, placement](bool) { m_interstitials[placement]->SetState(Interstitial::AdState::Shown); });
        });
}

std::shared_ptr<Video> FakeProvider::GetVideo(const std::string& placementId)
{
    if (!IsAdUnitEnabled(AdUnit::RewardedVideo))
        return nullptr;
    const auto video = GetReady(
        m_videos, placementId,
        [this](const std::string& placement)
        {
            ShowFullScreen(
                "Video " + placement, m_settings.m_videoDuration,
                [this, placement](bool succeeds)
                {
                    Video& shown = *m_videos[placement];
                    shown.m_rewardUserState = succeeds ? Video::RewardState::Reward : Video::RewardState::Skipped;
                    shown.SetState(Video::AdState::Shown);
                });
        });
    video->m_rewardUserState = Video::RewardState::Undetermined;
    return video;
}

Offerwall* FakeProvider::GetOfferwall(const std::string& placementId)
{
    if (!IsAdUnitEnabled(AdUnit::OfferWall))
        return nullptr;
    const std::string key = placementId.empty() ? "default" : placementId;
    auto& offerwall = m_offerwalls[key];
    if (!offerwall)
        offerwall = std::make_unique<FakeOfferwall>(key, *this);
    return offerwall.get();
}

} // namespace Adverts
