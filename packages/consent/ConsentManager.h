#pragma once

#include "packages/advertising/Advertising.h"
#include "packages/advertising/FacebookSdk.h"
#include "packages/consent/ATTConsentManager.h"
#include "packages/consent/providers/GoogleConsentProvider.h"
#include "packages/consent/providers/OrvaneConsentProvider.h"

namespace Orvane
{
class OrvaneManager;
} // namespace Orvane

namespace Privacy
{

// Finds out what the player allows others to know of them, and tells the adverts. The phone's form asks where there is
// one, otherwise the game itself, as the back-end wants it.
//
// Unknown means no: when the phone or the back-end doesn't say what has to be asked, or the player doesn't answer, data
// isn't sold and adverts aren't personal. Nobody is asked in vain then, and the next start tries again.
class ConsentManager
{
public:
    // All have to outlive it, and it has to outlive the application.
    ConsentManager(
        PlatformConsentForm& form, IConsentFlow& flow, Adverts::Advertising& advertising,
        Adverts::FacebookSdk& network);

    // Asks the player if they have to be asked. Ends within bounds, whoever keeps silent; the manager is null without a
    // back-end.
    Engine::Task<> Initialise(Orvane::OrvaneManager* orvane);
    bool IsInitialised() const { return m_isInitialised; }

    // Lets the player change their mind. Ends with whether there was anything to ask.
    Engine::Task<bool> ManageConsent();
    // Whether there may be.
    bool HasChoices() const;
    // After the player may have changed their mind elsewhere.
    Engine::Task<> Refresh();

    // Unknown, too, while nobody says what has to be asked.
    ConsentGatheringStatus ConsentStatus() const;
    std::optional<bool> GetConsentStatus(ConsentType type) const;
    // The same, but "true" always agrees.
    std::optional<bool> GetConsentStatusNormalised(ConsentType type) const;
    bool CanShowPersonalisedAds() const;
    // As far as the player allows it, otherwise "null".
    std::string AdvertisingIDProcessed() const;
    std::string AnalyticsUserStatus() const;
    bool IsApprovedCMP() const { return m_activeConsentProvider->IsApprovedCMP(); }
    bool GetGDPR() const { return m_activeConsentProvider->GetGDPR(); }
    bool IsIAPDisclosureEnabled() const { return m_orvane.IsIAPDisclosureEnabled(); }

    Engine::Event<> ConsentChanged;
    ATTConsentManager m_tracking;

private:
    Engine::Task<> RequestLatestConsentStatus();
    void PropagateConsentStatus();
    void OutputConsentReport() const;

    GoogleConsentProvider m_google;
    OrvaneConsentProvider m_orvane;
    Adverts::Advertising& m_advertising;
    Adverts::FacebookSdk& m_network;
    ConsentProvider* m_activeConsentProvider = &m_orvane;
    bool m_isKnown = false; // What has to be asked.
    bool m_isInitialised = false;
};

} // namespace Privacy
