/*
 * Builds the addresses that the application opens, from the patterns in LinkConfig and the values
 * in Parameters. Most are a pattern with the application's name filled in; the one for customer
 * support instead gathers arguments from the registered providers, which are kept in the
 * application's state. Text that goes into a query passes through EscapeURL where it may hold
 * special characters.
 */
#include "packages/core/links/Links.h"

#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "engine/text/Format.h"
#include "engine/time/Clock.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/platform/parameters/Parameters.h"
#include "packages/core/text/StringUtils.h"

namespace Core
{

namespace
{

const Engine::RegisteredType<LinkConfig> s_type;

struct State
{
    // The default provider is there from the start, so those registered later run after it and can
    // replace its values.
    State() { m_supportInfoProviders.push_back(std::make_unique<DefaultSupportInfoProvider>()); }

    std::vector<std::unique_ptr<ISupportInfoProvider>> m_supportInfoProviders;
};

const Engine::ApplicationState<State> s_state;

const LinkConfig& Config()
{
    ConfigManager& configs = ConfigManager::Instance();
    // Without a configuration from the project, one with the default addresses is stored, so that
    // there is something to refer to below.
    if (!configs.GetConfig<LinkConfig>())
        configs.SetConfig(Engine::Asset::Create<LinkConfig>());
    return *configs.GetConfig<LinkConfig>();
}

std::string AppName()
{
    return StringUtils::ToLower(Parameters::AppShortName());
}

// Escapes byte by byte for use in a query: "a b&c" becomes "a+b%26c". A real plus sign and a
// percent sign are in Reserved, so they can't be confused with the escapes.
std::string EscapeURL(std::string_view text)
{
    constexpr std::string_view Reserved = "!\"#$%&'+,/:;<=>?@[\\]^`{|}";
    std::string escaped;
    for (const char c : text)
    {
        // Bytes from 0x80 up are escaped whether char is signed or not: signed they are below the
        // space, unsigned above the tilde. The cast then gives the byte's two hex digits, so "é"
        // in UTF-8 becomes "%c3%a9".
        if (c == ' ')
            escaped += '+';
        else if (c < ' ' || c > '~' || Reserved.find(c) != std::string_view::npos)
            Engine::AppendFormat(escaped, "%{0:x2}", std::uint8_t(c));
        else
            escaped += c;
    }
    return escaped;
}

} // namespace

void LinkConfig::Describe(Engine::TypeBuilder<LinkConfig>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<
        &LinkConfig::m_moreGames, &LinkConfig::m_rateGame, &LinkConfig::m_manageSubscriptions,
        &LinkConfig::m_termsOfSale, &LinkConfig::m_termsOfUse, &LinkConfig::m_questions, &LinkConfig::m_customerSupport,
        &LinkConfig::m_privacyPolicy, &LinkConfig::m_manageData>();
}

void DefaultSupportInfoProvider::AppendSupportArgs(Engine::Dictionary<std::string, std::string>& args)
{
    args["os"] = Parameters::OS();
    args["osversion"] = Parameters::OsVersion();
    args["device"] = Parameters::DeviceName();
    args["locale"] = Parameters::Locale();
    args["appname"] = Parameters::AppShortName();
    args["bundleversion"] = Parameters::AppVersion();
    // The space and the colon are escaped only when the address is built, as "+" and "%3a".
    args["datetime"] = Engine::Format("{0:dd-MM-yyyy HH:mm}", Engine::Clock::Current().LocalNow());
}

std::string Links::MoreGames()
{
    return Engine::Format(Config().m_moreGames, "play", AppName());
}

std::string Links::RateGame()
{
    return Engine::Format(Config().m_rateGame, AppName());
}

std::string Links::ManageSubscriptions()
{
    return Engine::Format(Config().m_manageSubscriptions, AppName());
}

std::string Links::PrivacyPolicy()
{
    return Config().m_privacyPolicy;
}

std::string Links::ManageData(std::string_view platform, std::string_view advertisingId)
{
    // The name keeps its capitals here, unlike in the other links, and is therefore escaped along
    // with the rest.
    return Engine::Format(
        Config().m_manageData, EscapeURL(Parameters::AppShortName()), EscapeURL(platform), EscapeURL(advertisingId));
}

std::string Links::TermsOfSale()
{
    return Engine::Format(Config().m_termsOfSale, AppName());
}

std::string Links::TermsOfUse()
{
    return Engine::Format(Config().m_termsOfUse, AppName());
}

std::string Links::Questions()
{
    return Engine::Format(Config().m_questions, AppName());
}

// Providers fill one dictionary first and the address is put together afterwards, so a key that
// two of them set appears once, with the later value.
std::string Links::CustomerSupport()
{
    Engine::Dictionary<std::string, std::string> args;
    for (const auto& provider : s_state->m_supportInfoProviders)
        provider->AppendSupportArgs(args);

    std::string url = Config().m_customerSupport;
    // The first argument follows a question mark and the others an ampersand, as in
    // "?os=Android&locale=en", so the configured address must not have a query of its own. Keys
    // are added unescaped; only values may hold special characters.
    char separator = '?';
    for (const auto& [key, value] : args)
    {
        url += separator + key + "=" + EscapeURL(value);
        separator = '&';
    }
    return url;
}

void Links::RegisterSupportInfoProvider(std::unique_ptr<ISupportInfoProvider> provider)
{
    s_state->m_supportInfoProviders.push_back(std::move(provider));
}

} // namespace Core
