#pragma once

#include "packages/advertising/Advertising.h"
#include "packages/advertising/mediation/AdMediationProvider.h"
#include "packages/ui/cheats/Cheats.h"

namespace Adverts
{

// What the developers' menu has for adverts, which have to outlive it.
class AdvertisingCheats : public UI::HasCheats
{
public:
    explicit AdvertisingCheats(Advertising& advertising) : m_advertising(advertising) {}

    std::vector<UI::Cheat> Cheats() override
    {
        return {
            {{"Show the offerwall", "Adverts"},
             [&advertising = m_advertising]() -> std::string
             {
                 Offerwall* offerwall = advertising.GetOfferwall();
                 if (offerwall)
                     offerwall->Show();
                 return offerwall ? "" : "There is none";
             }},
            {{"Open the test suite", "Adverts"},
             [&advertising = m_advertising]() -> std::string
             {
                 auto* provider = advertising.GetProvider<AdMediationProvider>();
                 if (provider)
                     provider->LaunchTestSuite();
                 return provider ? "" : "There are only placeholders";
             }},
            {{"Is the offerwall ready?", "Adverts"},
             [&advertising = m_advertising] { return std::string(advertising.GetOfferwall() ? "Yes" : "No"); }}};
    }

private:
    Advertising& m_advertising;
};

} // namespace Adverts
