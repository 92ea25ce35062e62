#pragma once

#include "game/adverts/LiveAdvertising.h"
#include "game/adverts/LiveConsentManager.h"
#include "packages/advertising/mediation/AdMediationProvider.h"
#include "packages/advertising/placeholders/FakeProvider.h"

namespace Game
{

// Adverts and the consent to them, put together over what a phone has for them.
class LiveAdverts
{
public:
    // All have to outlive it, and it has to outlive the application. Without a mediation there are placeholders.
    LiveAdverts(
        Privacy::PlatformConsentForm& form, Adverts::AdMediationSdk* mediation, Adverts::FacebookSdk& network,
        Privacy::IConsentFlow& question, RIROAnalytics& analytics)
        : m_adverts(MakeProviders(mediation)),
          m_permissions(form, question, m_adverts, network),
          m_consent(m_permissions, analytics),
          m_advertising(m_adverts, analytics)
    {
    }

private:
    static Adverts::Advertising::Providers MakeProviders(Adverts::AdMediationSdk* mediation)
    {
        using enum Adverts::AdUnit;
        Adverts::Advertising::Providers providers;
        if (mediation)
            providers.push_back(std::make_unique<Adverts::AdMediationProvider>(
                *mediation,
                Adverts::AdMediationSettings{.m_adFormatsToInitialise = {RewardedVideo, Interstitial, Banner}}));
        else
            providers.push_back(std::make_unique<Adverts::FakeProvider>());
        return providers;
    }

public:
    Adverts::Advertising m_adverts;

private:
    Privacy::ConsentManager m_permissions;

public:
    LiveConsentManager m_consent;
    LiveAdvertising m_advertising;
};

} // namespace Game
