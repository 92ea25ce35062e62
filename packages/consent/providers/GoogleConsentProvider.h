#pragma once

#include "engine/events/Event.h"
#include "packages/consent/providers/ConsentProvider.h"

namespace Privacy
{

// Consent by the phone's own form.
class GoogleConsentProvider : public ConsentProvider
{
public:
    // The form has to outlive it.
    explicit GoogleConsentProvider(PlatformConsentForm& form) : m_form(form) {}

    bool IsFormAvailable() const { return m_form.IsFormAvailable(); }
    // From now on the player objects to the sale of their data, unless they have said anything of it on this phone.
    void SetDefaultGppString();

    std::string Name() const override { return "GoogleConsentProvider"; }
    bool IsApprovedCMP() const override { return true; }
    bool GetGDPR() const override { return m_form.Read("IABTCF_gdprApplies") == "1"; }

    Engine::Task<bool> RequestLatestConsentInformation() override;
    ConsentGatheringStatus ConsentStatus() const override { return m_consentStatus; }
    // Ends when the form has closed, or after a while: the player may still answer then.
    Engine::Task<> DoConsentFlow() override;

    std::optional<bool> GetConsentStatus(ConsentType type) const override;
    std::string GetAnalyticsUserStatus() const override;
    std::string DebugOutput() const override;

    Engine::Event<> Answered;

private:
    void OnConsentStatusChange(ConsentGatheringStatus status);
    std::optional<bool> ReadOptOut() const;
    bool HasConsentFor(std::initializer_list<std::size_t> purposes) const;

    PlatformConsentForm& m_form;
    ConsentGatheringStatus m_consentStatus = ConsentGatheringStatus::Unknown;
};

} // namespace Privacy
