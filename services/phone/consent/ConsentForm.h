#pragma once

#include "engine/async/Task.h"
#include "packages/consent/PlatformConsentForm.h"

namespace Phones
{

class Phone;

// What an application has to ask where the phone is.
enum class ConsentLaw
{
    None,      //
    Consent,   // Nothing is allowed before the person says so.
    SaleOptOut // All is allowed, until the person objects to the sale of their data.
};
constexpr auto EnumNames(ConsentLaw)
{
    return Engine::NamesBetween<ConsentLaw::None, ConsentLaw::SaleOptOut>();
}
// The country is that of the phone: "DE".
ConsentLaw LawIn(std::string_view country);

// The phone's form for consent to advertising, which looks and asks as the law wants it.
class ConsentForm : public Privacy::PlatformConsentForm
{
public:
    using ConsentStatus = Privacy::ConsentGatheringStatus;

    // Part of a phone, which has to outlive it.
    explicit ConsentForm(Phone& phone) : m_phone(phone) {}

    void Initialise(std::function<void(ConsentStatus)> onComplete) override;
    bool HasInitialised() const override { return m_hasInitialised; }
    bool IsFormAvailable() const override;
    void Show(std::function<void()> onClosed) override;
    void SetStatusListener(std::function<void(ConsentStatus)> listener) override
    {
        m_statusListener = std::move(listener);
    }

    bool CanShowPersonalisedAds() const override;
    bool HasVendorConsent(int vendor) const override;
    bool HasAdditionalConsent(int vendor) const override;
    std::string Read(std::string_view key) const override;
    void WriteIfMissing(std::string_view key, std::string_view text) override;

private:
    static Engine::Task<> Ask(ConsentForm& form, std::function<void()> onClosed);
    ConsentLaw CurrentLaw() const;
    ConsentStatus FindStatus() const;

    Phone& m_phone;
    bool m_hasInitialised = false;
    std::function<void(ConsentStatus)> m_statusListener;
};

} // namespace Phones
