#include "packages/consent/providers/GoogleConsentProvider.h"

#include "engine/async/FrameLoop.h"
#include "engine/text/Format.h"
#include "packages/consent/LogID.h"
#include "packages/consent/providers/OptOutString.h"
#include "packages/core/logging/Log.h"

namespace Privacy
{

using Core::Log;
using Engine::Task;

namespace
{

// In seconds.
constexpr float StatusWait = 5;
constexpr float FormWait = 30;

constexpr std::string_view OptOutSections = "IABGPP_GppSID";
constexpr std::string_view OptOutText = "IABGPP_HDR_GppString";

struct TCFVendor
{
    std::string_view m_name;
    int m_vendorId = 0;
    int m_additionalConsentId = 0;
};
constexpr auto Vendors = std::to_array<TCFVendor>(
    {{"DT Exchange (Fyber)", 262},
     {"InMobi", 333},
     {"AdColony", 458},
     {"Google", 755},
     {"Mintegral", 867},
     {"Meta", 0, 89},
     {"AppLovin", 0, 1301},
     {"Liftoff (Vungle)", 0, 1423},
     {"Attribution", 0, 2577},
     {"AdMediation", 0, 2878},
     {"Chartboost", 0, 2898},
     {"Pangle DSP", 0, 3100},
     {"EngineAds", 0, 3234}});

} // namespace

// ---- Asking --------------------------------------------------------------------------------------------------------

Task<bool> GoogleConsentProvider::RequestLatestConsentInformation()
{
    m_form.SetStatusListener([this](ConsentGatheringStatus status) { OnConsentStatusChange(status); });
    m_consentStatus = ConsentGatheringStatus::Unknown;
    m_form.Initialise([this](ConsentGatheringStatus status) { m_consentStatus = status; });
    const bool hasAnswered = co_await Engine::Until([this] { return m_form.HasInitialised(); }, StatusWait);
    Log::Info(
        LogID::CONSENT, "[Google] RequestLatestConsentInformation end [status:{0}, InitSuccess:{1}]", m_consentStatus,
        hasAnswered);
    co_return hasAnswered;
}

Task<> GoogleConsentProvider::DoConsentFlow()
{
    Log::Info(LogID::CONSENT, "[Google] ShowConsentForm start");
    const auto hasClosed = std::make_shared<bool>(false); // The form may stay longer than anybody waits.
    m_form.Show([hasClosed] { *hasClosed = true; });
    co_await Engine::Until([hasClosed] { return *hasClosed; }, FormWait);
    Log::Info(LogID::CONSENT, "[Google] ShowConsentForm end [closed:{0}, status:{1}]", *hasClosed, m_consentStatus);
}

void GoogleConsentProvider::OnConsentStatusChange(ConsentGatheringStatus status)
{
    Log::Info(LogID::CONSENT, "[Google] OnConsentStatusChange [from:{0}, to:{1}]", m_consentStatus, status);
    m_consentStatus = status;
    Answered.Raise();
}

// ---- What was answered ---------------------------------------------------------------------------------------------

std::optional<bool> GoogleConsentProvider::GetConsentStatus(ConsentType type) const
{
    using enum ConsentType;
    if (!GetGDPR())
    {
        const bool objects = ReadOptOut().value_or(true);
        return type == DoNotSell ? std::optional(objects) : type == DataUsage ? std::optional(!objects) : std::nullopt;
    }
    if (m_consentStatus != ConsentGatheringStatus::Obtained)
        return std::nullopt;
    if (type == DataUsage)
        return HasConsentFor({1, 7});
    return type == PersonalisedAds ? std::optional(m_form.CanShowPersonalisedAds()) : std::nullopt;
}

std::string GoogleConsentProvider::GetAnalyticsUserStatus() const
{
    const auto describe = [](std::string_view law, std::optional<bool> agrees)
    { return agrees ? std::string(law) + (*agrees ? "~Authorized" : "~Rejected") : "None"; };
    if (GetGDPR())
        return describe("OptIn", GetConsentStatus(ConsentType::PersonalisedAds));
    const std::optional<bool> objects = ReadOptOut();
    return describe("OptOut", objects ? std::optional(!*objects) : std::nullopt);
}

std::optional<bool> GoogleConsentProvider::ReadOptOut() const
{
    return Privacy::ReadOptOut(m_form.Read(OptOutSections), m_form.Read(OptOutText));
}

void GoogleConsentProvider::SetDefaultGppString()
{
    m_form.WriteIfMissing(OptOutSections, "-1");
    m_form.WriteIfMissing(OptOutText, "DBABL~BVQVAAAAAg");
}

bool GoogleConsentProvider::HasConsentFor(std::initializer_list<std::size_t> purposes) const
{
    const std::string consents = m_form.Read("IABTCF_PurposeConsents");
    return std::ranges::all_of(
        purposes, [&](std::size_t purpose) { return purpose <= consents.size() && consents[purpose - 1] == '1'; });
}

std::string GoogleConsentProvider::DebugOutput() const
{
    if (!GetGDPR())
        return Engine::Format(
            "===GooglePlatform Details | IABGPP key/values===\nIABGPP_GppSID: {0}\nIABGPP_HDR_GppString: {1}",
            m_form.Read(OptOutSections), m_form.Read(OptOutText));
    std::string text = "===GooglePlatform Details | IABTCF key/values===\nIABTCF_PurposeConsents: " +
                       m_form.Read("IABTCF_PurposeConsents");
    for (const TCFVendor& vendor : Vendors)
    {
        const bool isListed = vendor.m_vendorId > 0;
        Engine::AppendFormat(
            text, "\n{0} {1} {2}", isListed ? vendor.m_vendorId : vendor.m_additionalConsentId, vendor.m_name,
            isListed ? m_form.HasVendorConsent(vendor.m_vendorId)
                     : m_form.HasAdditionalConsent(vendor.m_additionalConsentId));
    }
    return text;
}

} // namespace Privacy
