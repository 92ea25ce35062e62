#include "packages/consent/ConsentManager.h"

#include "engine/async/FrameLoop.h"
#include "packages/consent/LogID.h"
#include "packages/core/links/Links.h"
#include "packages/core/logging/Log.h"
#include "packages/core/platform/networkconnectivity/NetworkState.h"
#include "packages/core/platform/parameters/Parameters.h"
#include "packages/orvane/manager/OrvaneManager.h"

namespace Privacy
{

using Core::Log;
using Core::NetworkState;
using Core::Parameters;
using Engine::Task;

namespace
{

using Texts = std::vector<std::string>;

constexpr double NetworkWait = 2; // In seconds.

bool IsOnline()
{
    return NetworkState::CurrentState() == NetworkState::Status::Online;
}

std::string Describe(std::optional<bool> answer)
{
    return answer ? Engine::Format("{0}", *answer) : "no value set";
}

} // namespace

ConsentManager::ConsentManager(
    PlatformConsentForm& form, IConsentFlow& flow, Adverts::Advertising& advertising, Adverts::FacebookSdk& network)
    : m_google(form),
      m_orvane(flow),
      m_advertising(advertising),
      m_network(network)
{
    m_google.Answered.Add(
        [this]
        {
            if (m_isInitialised)
                PropagateConsentStatus();
        });
}

// ---- Asking --------------------------------------------------------------------------------------------------------

Task<> ConsentManager::Initialise(Orvane::OrvaneManager* orvane)
{
    m_orvane.Initialise(orvane);
    Log::Info(LogID::CONSENT, "WaitForDependencies start");
    co_await Engine::Until(IsOnline, NetworkWait);
    Log::Info(LogID::CONSENT, "WaitForDependencies end");
    co_await RequestLatestConsentStatus();
    if (ConsentStatus() == ConsentGatheringStatus::Required)
        co_await m_activeConsentProvider->DoConsentFlow();
    PropagateConsentStatus();
}

Task<bool> ConsentManager::ManageConsent()
{
    if (!m_isKnown)
        co_await RequestLatestConsentStatus();
    const bool canAnswer = m_isKnown && HasChoices();
    if (canAnswer)
        co_await m_activeConsentProvider->DoConsentFlow();
    PropagateConsentStatus();
    co_return canAnswer;
}

bool ConsentManager::HasChoices() const
{
    return !m_isKnown || m_activeConsentProvider == &m_google ||
           m_orvane.ConsentStatus() != ConsentGatheringStatus::NotRequired;
}

Task<> ConsentManager::Refresh()
{
    co_await RequestLatestConsentStatus();
    PropagateConsentStatus();
}

Task<> ConsentManager::RequestLatestConsentStatus()
{
    Log::Info(LogID::CONSENT, "RequestLatestConsentInformation start");
    m_isKnown = false;
    m_tracking.m_requiresATT = false;
    if (IsOnline())
    {
        const Task<bool> asksGoogle = m_google.RequestLatestConsentInformation();
        const Task<bool> asksOrvane = m_orvane.RequestLatestConsentInformation();
        const bool googleKnows = co_await asksGoogle;
        const bool orvaneKnows = co_await asksOrvane;
        m_isKnown = googleKnows && orvaneKnows;
    }
    m_activeConsentProvider = &m_orvane;
    if (m_google.IsFormAvailable())
        m_activeConsentProvider = &m_google;
    if (m_google.IsFormAvailable() && m_orvane.GetConsentStatus(ConsentType::DoNotSell).value_or(false))
        m_google.SetDefaultGppString();
    Log::Info(
        LogID::CONSENT, "active provider set [m_activeConsentProvider:{0}, known:{1}]", m_activeConsentProvider->Name(),
        m_isKnown);
}

// ---- What was answered ---------------------------------------------------------------------------------------------

ConsentGatheringStatus ConsentManager::ConsentStatus() const
{
    return m_isKnown ? m_activeConsentProvider->ConsentStatus() : ConsentGatheringStatus::Unknown;
}

std::optional<bool> ConsentManager::GetConsentStatus(ConsentType type) const
{
    if (!m_isKnown)
        return type == ConsentType::DoNotSell;
    const std::optional<bool> answer = m_activeConsentProvider->GetConsentStatus(type);
    const bool refuses = type == ConsentType::DoNotSell;
    const bool agrees = answer && *answer != refuses;
    return m_tracking.m_requiresATT && agrees && !m_tracking.IsAuthorised() ? refuses : answer;
}

std::optional<bool> ConsentManager::GetConsentStatusNormalised(ConsentType type) const
{
    const std::optional<bool> answer = GetConsentStatus(type);
    return answer && type == ConsentType::DoNotSell ? !*answer : answer;
}

bool ConsentManager::CanShowPersonalisedAds() const
{
    for (const ConsentType type : {ConsentType::PersonalisedAds, ConsentType::DoNotSell, ConsentType::Any})
        if (const std::optional<bool> agrees = GetConsentStatusNormalised(type))
            return *agrees;
    return false;
}

std::string ConsentManager::AdvertisingIDProcessed() const
{
    if (!m_isInitialised)
        Log::Warning(LogID::CONSENT, "Don't use AdvertisingIDProcessed until ConsentManager is initialised.");
    const bool isAllowed = m_isInitialised && CanShowPersonalisedAds() && Parameters::IsAdvertisingTrackingEnabled();
    return isAllowed ? Parameters::AdvertisingID() : "null";
}

std::string ConsentManager::AnalyticsUserStatus() const
{
    if (m_isInitialised && m_tracking.m_requiresATT)
        return Engine::Format("ATT~{0}", m_tracking.GetCurrentAuthorisationStatus());
    return m_isInitialised && m_isKnown ? m_activeConsentProvider->GetAnalyticsUserStatus() : "None";
}

void ConsentManager::PropagateConsentStatus()
{
    if (ConsentStatus() == ConsentGatheringStatus::Obtained)
        m_activeConsentProvider->ReportConsentStatus();
    const bool isAllowed = CanShowPersonalisedAds();
    m_advertising.SetConsentedToPersonalisedAds(isAllowed);
    m_advertising.SetDoNotSell(!isAllowed);
    m_network.SetDataProcessingOptions(isAllowed ? Texts() : Texts{"LDU"}, 0, 0);
    m_isInitialised = true;
    OutputConsentReport();
    ConsentChanged.Raise();
}

void ConsentManager::OutputConsentReport() const
{
    // Ids that tell people apart stay out of the log.
    const auto mask = [](const std::string& id) { return id.empty() || id == "null" ? "none" : "***"; };
    std::string report = "===Tavelu Consent Report===";
    const auto add = [&report](std::string_view name, const auto& value)
    { Engine::AppendFormat(report, "\n{0}: {1}", name, value); };
    add("Active Platform", m_activeConsentProvider->Name());
    add("NetworkState", NetworkState::CurrentState());
    add("Build", Parameters::AppShortName() + " " + Parameters::GetFormattedVersionString());
    add("Device", Parameters::DeviceName() + " (" + Parameters::OS() + " " + Parameters::OsVersion() + ")");
    add("UDID", mask(Parameters::UDID()));
    add("PersonalisedAds", Describe(GetConsentStatus(ConsentType::PersonalisedAds)));
    add("DataUsage", Describe(GetConsentStatus(ConsentType::DataUsage)));
    add("DoNotSell (do_not_sell)", Describe(GetConsentStatus(ConsentType::DoNotSell)));
    add("MetaLimitDataUsage (LDU)", !CanShowPersonalisedAds());
    add("ATT", m_tracking.m_requiresATT ? Engine::EnumToText(m_tracking.GetCurrentAuthorisationStatus()) : "n/a");
    add("IsAdvertisingTrackingEnabled", Parameters::IsAdvertisingTrackingEnabled());
    add("AdvertisingID", mask(AdvertisingIDProcessed()));
    add("ANX PrivacyStatus", AnalyticsUserStatus());
    add("IsIAPDisclosureEnabled", IsIAPDisclosureEnabled());
    add("PrivacyPolicy", Core::Links::PrivacyPolicy());
    const std::string manageData = Core::Links::ManageData("", "");
    add("ManageData", std::string_view(manageData).substr(0, manageData.find('?')));
    Log::Info(LogID::CONSENT, report);
    Log::Info(LogID::CONSENT, m_activeConsentProvider->DebugOutput());
}

} // namespace Privacy
