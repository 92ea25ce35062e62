#pragma once

#include "packages/orvane/services/OnlineService.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Orvane
{

enum class ConsentStatus
{
    NoneProvided,
    Pending,
    Provided
};
constexpr auto EnumNames(ConsentStatus)
{
    return Engine::NamesBetween<ConsentStatus::NoneProvided, ConsentStatus::Provided>();
}

enum class ConsentAction
{
    Rejected,
    OptIn,
    OptOut,
    None
};
constexpr auto EnumNames(ConsentAction)
{
    return Engine::NamesBetween<ConsentAction::Rejected, ConsentAction::None>();
}

enum class UserConsentActionType
{
    UserMustOptIn,
    UserCanOptOut
};
constexpr auto EnumNames(UserConsentActionType)
{
    return Engine::NamesBetween<UserConsentActionType::UserMustOptIn, UserConsentActionType::UserCanOptOut>();
}

// What the player's answer governs.
enum class ConsentAdsInteraction
{
    None,
    SetConsent,
    SetDoNotSell,
    ShowIAPDisclosure
};
constexpr auto EnumNames(ConsentAdsInteraction)
{
    return Engine::NamesBetween<ConsentAdsInteraction::None, ConsentAdsInteraction::ShowIAPDisclosure>();
}

// What the law where the player lives asks of the game, the texts for it, and what the player answered.
struct Consent
{
    // None when no consent applies, or the answer can't be read.
    static std::optional<Consent> Create(const Engine::JsonDictionary& reply);

    // Keys in any case. Empty when there is no such text.
    std::string GetKeyedMessage(std::string_view key) const;
    std::string DefaultMessage() const { return GetKeyedMessage("CONSENT_MESSAGE_DEFAULT"); }
    std::string IncentivisedMessage() const { return GetKeyedMessage("CONSENT_MESSAGE_INCENTIVISED"); }

    std::string m_name;
    std::int32_t m_priority = 0;
    std::string m_regulatorySchemeId;
    ConsentStatus m_status = ConsentStatus::NoneProvided;
    ConsentAction m_userAction = ConsentAction::None;
    UserConsentActionType m_userActionType = UserConsentActionType::UserMustOptIn;
    ConsentAdsInteraction m_adsInteraction = ConsentAdsInteraction::None;
    std::vector<ConsentAdsInteraction> m_extraOptions;
    bool m_isIncentivised = false;
    std::map<std::string, std::string> m_keyedLocalisedStrings; // By their keys in lower case.
};
std::string ToText(const Consent& consent);

class ConsentService : public OnlineService
{
public:
    static constexpr std::string_view ConsentPlatformIdentifier = "android";

    ConsentService() : OnlineService("consent", "v1") {}

    // None until a check found that a consent applies.
    const std::optional<Consent>& CurrentConsent() const { return m_currentConsent; }
    // Whether the last check got a sound answer, be it that none applies.
    bool IsUpToDate() const { return m_isUpToDate; }

    // Ends with the current consent, or none when the back-end gave no sound answer. Then the last one stays current.
    Engine::Task<std::optional<Consent>> CheckConsentStatus(std::string consentPlatform = {});

    // What the player chose. The current consent has it at once; ends with whether the back-end does.
    Engine::Task<bool> UpdateConsent(ConsentAction action, std::string consentPlatform = {});

private:
    std::optional<Consent> m_currentConsent;
    bool m_isUpToDate = false;
};

} // namespace Orvane
