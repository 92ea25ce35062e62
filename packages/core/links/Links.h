#pragma once

#include "engine/collections/Dictionary.h"
#include "engine/objects/Asset.h"

#include <memory>
#include <string>

namespace Core
{

// The addresses that the application opens outside itself; {0} is its short name in lower case.
class LinkConfig : public Engine::Asset
{
public:
    std::string m_moreGames = "https://games.riro.example/moregames/{0}?games={1}"; // Here {0} is the store.
    std::string m_rateGame = "https://go.riro.example/play/{0}";
    std::string m_manageSubscriptions = "https://go.riro.example/{0}/manageplaysub";
    std::string m_termsOfSale = "https://go.riro.example/{0}/caterms";
    std::string m_termsOfUse = "https://go.riro.example/{0}/terms";
    std::string m_questions = "https://go.riro.example/{0}/faq";
    std::string m_customerSupport = "https://support.riro.example";
    std::string m_privacyPolicy = "https://www.riro.example/privacy-policy/";
    // The short name as it is, the platform and the advertising id.
    std::string m_manageData = "https://support.riro.example/privacy?app={0}&platform={1}&advertisingid={2}";

    static void Describe(Engine::TypeBuilder<LinkConfig>& type);
};

// Adds what customer support has to know: texts by key, in the order of the address. Setting a key again replaces its
// value.
class ISupportInfoProvider
{
public:
    virtual ~ISupportInfoProvider() = default;
    virtual void AppendSupportArgs(Engine::Dictionary<std::string, std::string>& args) = 0;
};

// The device and the application.
class DefaultSupportInfoProvider : public ISupportInfoProvider
{
public:
    void AppendSupportArgs(Engine::Dictionary<std::string, std::string>& args) override;
};

namespace Links
{

std::string MoreGames();
std::string RateGame();
std::string ManageSubscriptions();
std::string PrivacyPolicy();
std::string ManageData(std::string_view platform, std::string_view advertisingId); // That is kept about the player.
std::string TermsOfSale();
std::string TermsOfUse();
std::string Questions(); // That players ask often, and the answers.
// Carries what the providers add, the default one first.
std::string CustomerSupport();

void RegisterSupportInfoProvider(std::unique_ptr<ISupportInfoProvider> provider);

} // namespace Links

} // namespace Core
