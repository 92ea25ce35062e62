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
    bool HasChoices() const override { return m_consent.HasChoices(); }
    void OpenManageConsentLink() override;
    void OpenPrivacyPolicyLink() override;
    // What the player allows there counts once they are back.
    void OpenManageDataLink() override;

private:
    std::string ManageDataLink() const;
    Engine::Task<> ManageConsent();

    Privacy::ConsentManager& m_consent;
    Orvane::OrvaneManager* m_orvane = nullptr;
    bool m_isAsking = false;
    Engine::Subscription<bool> m_focused; // While the player is on a page that may change something.
};

} // namespace Game
