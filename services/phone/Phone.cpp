/*
 * Puts a phone together from its settings and ties it to an application. The constructor gives the
 * services their files, in the phone's folder or the account's. Install makes the phone the
 * application's current one, sets the device's identifiers and sends opened links to the browser.
 * Current finds that phone, or makes one that keeps nothing on disk.
 */
#include "services/phone/Phone.h"

#include "engine/application/Application.h"
#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/device/OutboundLinks.h"
#include "engine/text/Format.h"
#include "services/phone/crashes/CrashNotes.h"
#include "services/phone/notifications/NoticeBanner.h"
#include "services/phone/sheet/PhoneInput.h"

#include <optional>
#include <random>

namespace Phones
{

namespace
{

// m_phone points to a phone that somebody else owns, or to m_own, which is filled only when
// Current finds none installed.
struct Installed
{
    Phone* m_phone = nullptr;
    std::optional<Phone> m_own;
};
const Engine::ApplicationState<Installed> s_installed;

// Of an account.
constexpr const char* PurchasesFile = "purchases.json";
constexpr const char* GamesFile = "games.json";

// An empty folder stays empty, which keeps a KeptFile in memory; joined to the name it would
// become a file in the working directory.
std::filesystem::path In(const std::filesystem::path& folder, const char* file)
{
    return folder.empty() ? folder : folder / file;
}

// With only the folder "play", the games lie in "play/account/games.json"; with the account folder
// "ann", in "ann/games.json".
std::filesystem::path InAccount(const PhoneSettings& settings, const char* file)
{
    return In(settings.m_accountFolder.empty() ? In(settings.m_folder, "account") : settings.m_accountFolder, file);
}

} // namespace

// Members are built in the order of their declaration: m_answers exists before the services that
// take it, but m_attribution gets a phone whose m_browser and later members don't exist yet.
Phone::Phone(const PhoneSettings& settings)
    : m_prices(settings.m_priceList),
      m_purchases(InAccount(settings, PurchasesFile)),
      m_preferences(In(settings.m_folder, "preferences.json")),
      m_adverts(m_answers, settings.m_adverts),
      m_cloudAnalytics(In(settings.m_folder, "analytics.jsonl")),
      m_attribution(*this, In(settings.m_folder, "attribution.jsonl")),
      m_browser(In(settings.m_folder, "browser.txt")),
      m_games(m_answers, InAccount(settings, GamesFile)),
      m_permissions(In(settings.m_folder, "permissions.json")),
      m_notices(In(settings.m_folder, "notices.json")),
      m_messenger(m_answers, In(settings.m_folder, "messenger.json")),
      m_sharedFolder(In(settings.m_folder, "shared")),
      m_crashNotes(In(settings.m_folder, "running.txt"))
{
}

void Phone::Install(Engine::Application& application)
{
    application.Do(
        [this, &application]
        {
            s_installed->m_phone = this;
            if (!m_crashNotes.empty())
                Engine::CrashReporter::SetCurrent(std::make_unique<CrashNotes>(m_crashNotes));
            Engine::Device::Current().m_uniqueIdentifier = Identifier("device");
            Engine::Device::Current().m_advertisingIdentifier = Identifier("advertising");
            Engine::OutboundLinks::Current().Opened.Add([this](const std::string& link) { m_browser.Open(link); });
            ShowNotices(*this, application).Forget();
        });
}

void Phone::ChangeAccount(const std::filesystem::path& folder)
{
    // The ledger is replaced in its place, so references to m_purchases, such as those in the
    // cheats, stay valid.
    m_purchases = Ledger(folder / PurchasesFile);
    m_games.ChangeAccount(folder / GamesFile);
}

Sdks Phone::GetSdks()
{
    return {
        .m_analytics = m_cloudAnalytics,
        .m_attribution = m_attribution,
        .m_consent = m_consent,
        .m_adverts = &m_adverts,
        .m_advertiser = m_adverts,
        .m_games = m_games,
        .m_permissions = m_permissions,
        .m_messages = m_messenger};
}

bool Phone::IsAsking()
{
    return PhoneInput::IsShowing();
}

std::string Phone::Identifier(std::string_view service)
{
    const std::string key = std::string(service) + "Identifier";
    // "device" is kept as "deviceIdentifier". A new number is drawn at each call, but only the
    // first is written, so the later calls return the same one.
    m_consent.WriteIfMissing(key, Engine::Format("{0:x8}-{1:x8}", std::random_device()(), std::random_device()()));
    return m_consent.Read(key);
}

Phone& Phone::Current()
{
    Installed& installed = *s_installed;
    if (!installed.m_phone)
        installed.m_phone = &installed.m_own.emplace();
    return *installed.m_phone;
}

} // namespace Phones
