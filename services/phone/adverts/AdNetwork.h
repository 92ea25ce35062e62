#pragma once

#include "engine/objects/Object.h"
#include "packages/advertising/FacebookSdk.h"
#include "packages/advertising/mediation/AdMediationSdk.h"
#include "services/phone/Answers.h"
#include "services/phone/adverts/AdvertView.h"

#include <map>

namespace Phones
{

// Networks with adverts for everybody. They are told what the person allows, and keep to it.
class AdNetwork : public Adverts::AdMediationSdk, public Adverts::FacebookSdk
{
public:
    // The answers have to outlive it.
    AdNetwork(const Answers& answers, std::filesystem::path pictures) : m_answers(answers), m_view(std::move(pictures))
    {
    }

    // What they know of the person.
    struct Knowledge
    {
        std::string m_userId;
        std::optional<bool> m_consented; // None as long as nobody has said.
        std::map<std::string, std::string, std::less<>> m_metaData;
        std::vector<std::string> m_dataProcessingOptions;
        std::string m_advertisingId; // That came with the last request for an advert; empty when it isn't allowed.
    };
    const Knowledge& WhatIsKnown() const { return m_knowledge; }

    bool m_paysLate = false; // After the video has closed.
    int m_showError = 510;   // By which adverts fail to show when they do.

    void SetUserId(const std::string& userId) override { m_knowledge.m_userId = userId; }
    void SetConsent(bool consented) override { m_knowledge.m_consented = consented; }
    void SetMetaData(std::string_view key, std::string_view value) override;
    void SetDataProcessingOptions(const std::vector<std::string>& options, int country, int state) override;

    void Initialise(
        const std::string& appKey, const std::vector<Adverts::AdUnit>& adUnits,
        Adverts::AdMediationListener& listener) override;
    void SetPaused(bool /*paused*/) override {}
    bool IsPlacementCapped(Adverts::AdUnit /*adUnit*/, const std::string& /*placement*/) const override
    {
        return false;
    }

    void LoadInterstitial() override;
    void ShowInterstitial(const std::string& placement) override;

    std::optional<Adverts::AdMediationListener::Placement> FindVideoPlacement(const std::string& name) const override;
    void ShowVideo(const std::string& placement) override;

    void LoadBanner(const BannerRequest& request) override;
    void SetBannerVisible(bool isVisible) override;
    void DestroyBanner() override;

    void LaunchTestSuite() override { TestAdverts(*this).Forget(); }

private:
    void Request(Question question, std::function<void(bool works)> answer);
    static Engine::Task<> PlayInterstitial(AdNetwork& network, std::string placement);
    static Engine::Task<> PlayVideo(AdNetwork& network, std::string placement);
    static Engine::Task<> TestAdverts(const AdNetwork& network);
    void CountImpression(std::string_view adUnit, const std::string& placement, double revenue) const;

    const Answers& m_answers;
    AdvertView m_view;
    Knowledge m_knowledge;
    Adverts::AdMediationListener* m_listener = nullptr; // Before anything is asked for.
    Engine::Ref<Engine::GameObject> m_banner;
    int m_bannerNumber = 0; // Of the last one that was asked for, or destroyed.
};

} // namespace Phones
