#include "packages/consent/providers/OrvaneConsentProvider.h"

#include "engine/async/FrameLoop.h"
#include "engine/preferences/Preferences.h"
#include "packages/consent/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/StringUtils.h"
#include "packages/orvane/users/UserService.h"

#include <algorithm>

namespace Privacy
{

using Core::Log;
using Engine::Preferences;
using Engine::Task;
using Orvane::ConsentAction;
using Orvane::ConsentAdsInteraction;
using Orvane::UserConsentActionType;

namespace
{

constexpr float RetrySeconds = 10;

bool HasOption(const Orvane::Consent& consent, ConsentAdsInteraction option)
{
    return std::ranges::count(consent.m_extraOptions, option) > 0;
}

} // namespace

Orvane::ConsentService* OrvaneConsentProvider::Service() const
{
    return m_services ? m_services->GetService<Orvane::ConsentService>() : nullptr;
}

bool OrvaneConsentProvider::IsSignedIn() const
{
    const auto* users = Service() ? m_services->GetService<Orvane::UserService>() : nullptr;
    return users && users->IsCurrentUserAuthenticated();
}

// Of the preferences, for each of those who play on this phone.
std::string OrvaneConsentProvider::UnsentKey() const
{
    return Engine::Format(
        "Consent.UnsentAction.{0}", m_services->GetService<Orvane::UserService>()->CurrentUser()->m_orvaneId);
}

// What the player has said, and the back-end doesn't know yet.
ConsentAction OrvaneConsentProvider::UnsentAction() const
{
    constexpr int None = int(ConsentAction::None);
    return ConsentAction(IsSignedIn() ? Preferences::Current().GetInt(UnsentKey(), None) : None);
}

// Older versions have not kept whose it is. As a rule, whoever plays next has said it. If not, a refusal does them no
// harm, but nobody agrees for somebody else: who has to is asked again.
void OrvaneConsentProvider::TakeUpOldAction() const
{
    constexpr std::string_view OldKey = "Consent.UnsentAction";
    Preferences& preferences = Preferences::Current();
    if (!preferences.HasKey(OldKey))
        return;
    if (preferences.GetInt(OldKey) == int(ConsentAction::Rejected))
        preferences.SetInt(UnsentKey(), int(ConsentAction::Rejected));
    preferences.DeleteKey(OldKey);
}

const Orvane::Consent* OrvaneConsentProvider::CurrentConsent() const
{
    const Orvane::ConsentService* service = Service();
    return service && service->CurrentConsent() ? &*service->CurrentConsent() : nullptr;
}

ConsentAction OrvaneConsentProvider::CurrentAction() const
{
    const ConsentAction unsent = UnsentAction();
    const Orvane::Consent* consent = CurrentConsent();
    return unsent == ConsentAction::None && consent ? consent->m_userAction : unsent;
}

bool OrvaneConsentProvider::IsIAPDisclosureEnabled() const
{
    const Orvane::Consent* consent = CurrentConsent();
    return consent && HasOption(*consent, ConsentAdsInteraction::ShowIAPDisclosure);
}

bool OrvaneConsentProvider::GetGDPR() const
{
    const Orvane::Consent* consent = CurrentConsent();
    return consent && Core::StringUtils::ToLower(consent->m_regulatorySchemeId).find("gdpr") != std::string::npos;
}

// ---- Asking --------------------------------------------------------------------------------------------------------

Task<bool> OrvaneConsentProvider::RequestLatestConsentInformation()
{
    if (!IsSignedIn())
        co_return false;
    TakeUpOldAction();
    Orvane::ConsentService* service = Service();
    co_await service->CheckConsentStatus();
    Log::Info(
        LogID::CONSENT, "[Orvane] RequestLatestConsentInformation end [answered:{0}, status:{1}]",
        service->IsUpToDate(), ConsentStatus());
    co_return service->IsUpToDate();
}

ConsentGatheringStatus OrvaneConsentProvider::ConsentStatus() const
{
    const Orvane::Consent* consent = CurrentConsent();
    if (!consent)
        return ConsentGatheringStatus::NotRequired;
    const bool mustAnswer = consent->m_userActionType == UserConsentActionType::UserMustOptIn;
    return mustAnswer && CurrentAction() == ConsentAction::None ? ConsentGatheringStatus::Required
                                                                : ConsentGatheringStatus::Obtained;
}

Task<> OrvaneConsentProvider::DoConsentFlow()
{
    const Orvane::Consent* consent = CurrentConsent();
    if (!consent || !IsSignedIn()) // An answer has to be somebody's.
        co_return;
    ConsentContext context{
        consent->m_regulatorySchemeId, consent->DefaultMessage(), consent->GetKeyedMessage("CONSENT_BUTTON_PROMPT")};
    Log::Info(LogID::CONSENT, "[Orvane] Prompting for consent");
    const std::string key = UnsentKey(); // Of who is asked.
    const ConsentFlowResult result = co_await m_consentFlow.DoConsentFlow(std::move(context));
    if (result != ConsentFlowResult::None)
        Preferences::Current().SetInt(
            key, int(result == ConsentFlowResult::Accepted ? ConsentAction::OptIn : ConsentAction::Rejected));
    Log::Info(LogID::CONSENT, "[Orvane] User choice: {0}", UnsentAction());
}

void OrvaneConsentProvider::ReportConsentStatus()
{
    if (!m_isWriting)
        WriteConsentStatus().Forget();
}

// A refusal that got lost would be an agreement in the next session.
Task<> OrvaneConsentProvider::WriteConsentStatus()
{
    m_isWriting = true;
    if (CurrentAction() == ConsentAction::None)
        co_await Service()->UpdateConsent(ConsentAction::OptIn); // Whoever may object and hasn't agrees.
    for (ConsentAction action; (action = UnsentAction()) != ConsentAction::None;)
    {
        const std::string key = UnsentKey();
        const bool isWritten = co_await Service()->UpdateConsent(action);
        Log::Info(LogID::CONSENT, "[Orvane] WriteConsentStatus {0} {1}", isWritten ? "success" : "failed", action);
        if (!isWritten)
            co_await Engine::DelayRealtime(RetrySeconds);
        else if (Preferences::Current().GetInt(key) == int(action))
            Preferences::Current().DeleteKey(key);
    }
    m_isWriting = false;
}

// ---- What was answered ---------------------------------------------------------------------------------------------

bool OrvaneConsentProvider::Covers(ConsentType type) const
{
    if (type == ConsentType::Any)
        return true;
    const auto governing =
        type == ConsentType::DoNotSell ? ConsentAdsInteraction::SetDoNotSell : ConsentAdsInteraction::SetConsent;
    const Orvane::Consent& consent = *CurrentConsent();
    return consent.m_adsInteraction == governing || HasOption(consent, governing);
}

std::optional<bool> OrvaneConsentProvider::GetConsentStatus(ConsentType type) const
{
    const bool refuses = type == ConsentType::DoNotSell;
    const Orvane::Consent* consent = CurrentConsent();
    if (!consent)
        return !refuses; // Nobody has to ask.
    if (!Covers(type) || ConsentStatus() == ConsentGatheringStatus::Required)
        return std::nullopt;
    const ConsentAction action = CurrentAction();
    const bool agrees = action == ConsentAction::OptIn || action == ConsentAction::None;
    return agrees != refuses;
}

std::string OrvaneConsentProvider::GetAnalyticsUserStatus() const
{
    if (!CurrentConsent() || ConsentStatus() == ConsentGatheringStatus::Required)
        return "None";
    const bool mustAnswer = CurrentConsent()->m_userActionType == UserConsentActionType::UserMustOptIn;
    return std::string(mustAnswer ? "OptIn~" : "OptOut~") +
           (*GetConsentStatus(ConsentType::Any) ? "Authorized" : "Rejected");
}

std::string OrvaneConsentProvider::DebugOutput() const
{
    const Orvane::Consent* consent = CurrentConsent();
    return "===Tavelu Platform Details===\n" + (consent ? ToText(*consent) : "Consent entity: null");
}

} // namespace Privacy
