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

// In the preferences: this phone's own, for each of those who play on it.
std::string OrvaneConsentProvider::UnsentKey() const
{
    return Engine::Format(
        "Consent.UnsentAction.{0}", m_services->GetService<Orvane::UserService>()->CurrentUser()->m_orvaneId);
}

Orvane::ConsentService* OrvaneConsentProvider::Service() const
{
    return m_services ? m_services->GetService<Orvane::ConsentService>() : nullptr;
}

bool OrvaneConsentProvider::IsSignedIn() const
{
    const auto* users = Service() ? m_services->GetService<Orvane::UserService>() : nullptr;
    return users && users->IsCurrentUserAuthenticated();
}

const Orvane::Consent* OrvaneConsentProvider::CurrentConsent() const
{
    const Orvane::ConsentService* service = Service();
    return service && service->CurrentConsent() ? &*service->CurrentConsent() : nullptr;
}

ConsentAction OrvaneConsentProvider::CurrentAction() const
{
    const Orvane::Consent* consent = CurrentConsent();
    return m_pendingConsentAction != ConsentAction::None ? m_pendingConsentAction
           : consent                                     ? consent->m_userAction
                                                         : ConsentAction::None;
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
    if (const std::string key = UnsentKey(); std::exchange(m_unsentKey, key) != key)
        m_pendingConsentAction = ConsentAction(Engine::Preferences::Current().GetInt(key, int(ConsentAction::None)));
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
    if (!consent)
        co_return;
    ConsentContext context{
        consent->m_regulatorySchemeId, consent->DefaultMessage(), consent->GetKeyedMessage("CONSENT_BUTTON_PROMPT")};
    const ConsentFlowResult result = co_await m_consentFlow.DoConsentFlow(std::move(context));
    if (result != ConsentFlowResult::None)
    {
        m_pendingConsentAction = result == ConsentFlowResult::Accepted ? ConsentAction::OptIn : ConsentAction::Rejected;
        Engine::Preferences::Current().SetInt(m_unsentKey, int(m_pendingConsentAction));
    }
    Log::Info(LogID::CONSENT, "[Orvane] User choice: {0}", m_pendingConsentAction);
}

void OrvaneConsentProvider::ReportConsentStatus()
{
    if (CurrentAction() == ConsentAction::None)
        m_pendingConsentAction = ConsentAction::OptIn; // Whoever may object and hasn't agrees.
    if (m_pendingConsentAction != ConsentAction::None && !m_isWriting)
        WriteConsentStatus().Forget();
}

// A refusal that got lost would be an agreement in the next session.
Task<> OrvaneConsentProvider::WriteConsentStatus()
{
    m_isWriting = true;
    while (m_pendingConsentAction != ConsentAction::None)
    {
        const ConsentAction action = m_pendingConsentAction;
        bool isWritten = false;
        if (IsSignedIn() && UnsentKey() == m_unsentKey)
        {
            isWritten = co_await Service()->UpdateConsent(action);
        }
        Log::Info(LogID::CONSENT, "[Orvane] WriteConsentStatus {0} {1}", isWritten ? "success" : "failed", action);
        if (!isWritten)
            co_await Engine::DelayRealtime(RetrySeconds);
        else if (m_pendingConsentAction == action)
        {
            m_pendingConsentAction = ConsentAction::None;
            Engine::Preferences::Current().DeleteKey(m_unsentKey);
        }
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
