#pragma once

#include "game/liveservices/RIROAnalytics.h"
#include "game/liveservices/RIROConsentManager.h"
#include "packages/consent/ConsentManager.h"

namespace Game
{

// Asks by the phone's form, or by the game's own question where the back-end wants one.
class LiveConsentManager : public RIROConsentManager
{
public:
    // Both have to outlive it. Analytics hear of every change.
    LiveConsentManager(Privacy::ConsentManager& consent, RIROAnalytics& analytics);

    void SetBackEnd(Orvane::OrvaneManager& orvane) override { m_orvane = &orvane; }
    Engine::Task<bool> Initialise() override;

    Consent GetConsent() const override;
    bool IsIAPDisclosureEnabled() const override { return m_consent.IsIAPDisclosureEnabled(); }
    void OpenManageConsentLink() override;

private:
    Engine::Task<> ManageConsent();

    Privacy::ConsentManager& m_consent;
    Orvane::OrvaneManager* m_orvane = nullptr;
    bool m_isAsking = false;
};

} // namespace Game
