#pragma once

#include "engine/async/Task.h"
#include "engine/text/EnumNames.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Phones
{

enum class ConsentStatus
{
    Unknown,
    NotRequired,
    Required,
    Obtained
};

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

// The phone's form for consent to advertising. The person's answers stay on the phone, as the texts that the
// advertising industry has agreed on:
//
//     IABTCF_gdprApplies       "1" where consent is asked for
//     IABTCF_PurposeConsents   "0" or "1" for each purpose, the first one first
//     IABTCF_VendorConsents    the same for each vendor
//     IABTCF_AddtlConsent      "1~89.1301": further vendors that may
//     IABGPP_GppSID            "7" where people may opt out of the sale of their data
//     IABGPP_HDR_GppString     what they have said there
class ConsentForm
{
public:
    static ConsentForm& Current();

    // Looks what the person has to be asked. Until the callback has come, there is no form.
    void Initialise(std::function<void(ConsentStatus)> onComplete);
    bool HasInitialised() const { return m_hasInitialised; }
    bool IsFormAvailable() const;

    // A form that was answered writes the texts, tells the status, and then that it has closed. One that was closed
    // without an answer tells only the latter.
    void Show(std::function<void()> onClosed);
    // The one listener.
    void SetStatusListener(std::function<void(ConsentStatus)> listener) { m_statusListener = std::move(listener); }

    bool CanShowPersonalisedAds() const;
    bool HasVendorConsent(int vendor) const;
    bool HasAdditionalConsent(int vendor) const;

    // The texts. None reads as an empty one.
    std::string Read(std::string_view key) const;
    void WriteIfMissing(std::string_view key, std::string_view text) const;

private:
    static Engine::Task<> Ask(ConsentForm& form, std::function<void()> onClosed);
    ConsentStatus FindStatus() const;

    bool m_hasInitialised = false;
    std::function<void(ConsentStatus)> m_statusListener;
};

} // namespace Phones
