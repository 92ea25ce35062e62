#pragma once

#include "engine/text/EnumNames.h"

#include <functional>
#include <string>
#include <string_view>

namespace Privacy
{

// How far a player has come with what they have to be asked.
enum class ConsentGatheringStatus
{
    Unknown,
    NotRequired,
    Required,
    Obtained
};
constexpr auto EnumNames(ConsentGatheringStatus)
{
    return Engine::NamesBetween<ConsentGatheringStatus::Unknown, ConsentGatheringStatus::Obtained>();
}

// The phone's form for consent to advertising. The person's answers stay on the phone, as the texts that the
// advertising industry has agreed on:
//
//     IABTCF_gdprApplies       "1" where consent is asked for
//     IABTCF_PurposeConsents   "0" or "1" for each purpose, the first one first
//     IABTCF_VendorConsents    the same for each vendor
//     IABTCF_AddtlConsent      "1~89.1301": further vendors that may
//     IABGPP_GppSID            "7" where people may opt out of the sale of their data
//     IABGPP_HDR_GppString     what they have said there
class PlatformConsentForm
{
public:
    virtual ~PlatformConsentForm() = default;

    // Looks what the person has to be asked; the answer comes in a later frame, if ever. There is no form before.
    virtual void Initialise(std::function<void(ConsentGatheringStatus)> onComplete) = 0;
    virtual bool HasInitialised() const = 0;
    virtual bool IsFormAvailable() const = 0;

    // A form that was answered writes the texts, tells the status, and then that it has closed. One that was closed
    // without an answer tells only the latter.
    virtual void Show(std::function<void()> onClosed) = 0;
    // The one listener.
    virtual void SetStatusListener(std::function<void(ConsentGatheringStatus)> listener) = 0;

    virtual bool CanShowPersonalisedAds() const = 0;
    virtual bool HasVendorConsent(int vendor) const = 0;
    virtual bool HasAdditionalConsent(int vendor) const = 0;

    // The texts. None reads as an empty one.
    virtual std::string Read(std::string_view key) const = 0;
    virtual void WriteIfMissing(std::string_view key, std::string_view text) = 0;
};

} // namespace Privacy
