#pragma once

#include "packages/consent/providers/ConsentProvider.h"
#include "packages/orvane/services/ConsentService.h"

namespace Privacy
{

struct ConsentContext
{
    std::string m_consentId;
    std::string m_localisedBodyText; // Empty for the question's usual text, as is the next.
    std::string m_localisedHeaderText;
};

enum class ConsentFlowResult
{
    None, // Nobody could be asked, or they didn't answer.
    Accepted,
    Declined
};

// How the game asks the player.
class IConsentFlow
{
public:
    virtual ~IConsentFlow() = default;
    virtual Engine::Task<ConsentFlowResult> DoConsentFlow(ConsentContext context) = 0;
};

// Consent as the back-end wants it, which keeps the answer for all of the player's phones.
class OrvaneConsentProvider : public ConsentProvider
{
public:
    // The flow has to outlive it.
    explicit OrvaneConsentProvider(IConsentFlow& consentFlow) : m_consentFlow(consentFlow) {}

    // Where the back-end's services are found; null without one.
    void Initialise(const Orvane::IOnlineServiceManager* services) { m_services = services; }

    // Whether the player has to be told what purchases are, before each.
    bool IsIAPDisclosureEnabled() const;

    std::string Name() const override { return "OrvaneConsentProvider"; }
    bool IsApprovedCMP() const override { return false; }
    bool GetGDPR() const override;

    Engine::Task<bool> RequestLatestConsentInformation() override;
    ConsentGatheringStatus ConsentStatus() const override;
    Engine::Task<> DoConsentFlow() override;
    void ReportConsentStatus() override;

    std::optional<bool> GetConsentStatus(ConsentType type) const override;
    std::string GetAnalyticsUserStatus() const override;
    std::string DebugOutput() const override;

private:
    Orvane::ConsentService* Service() const;
    bool IsSignedIn() const;
    std::string UnsentKey() const;
    Orvane::ConsentAction UnsentAction() const;
    void TakeUpOldAction() const;
    const Orvane::Consent* CurrentConsent() const;
    Orvane::ConsentAction CurrentAction() const;
    bool Covers(ConsentType type) const;
    Engine::Task<> WriteConsentStatus();

    IConsentFlow& m_consentFlow;
    const Orvane::IOnlineServiceManager* m_services = nullptr;
    bool m_isWriting = false;
};

} // namespace Privacy
