#pragma once

#include "packages/advertising/Advertising.h"
#include "packages/ui/cheats/Cheats.h"

namespace Adverts
{

// What the developers' menu has for adverts, which have to outlive it.
class AdvertisingCheats_Offerwall : public UI::HasCheats
{
public:
    explicit AdvertisingCheats_Offerwall(Advertising& advertising) : m_advertising(advertising) {}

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
            {{"Is the offerwall ready?", "Adverts"},
             [&advertising = m_advertising] { return std::string(advertising.GetOfferwall() ? "Yes" : "No"); }}};
    }

private:
    Advertising& m_advertising;
};

} // namespace Adverts
