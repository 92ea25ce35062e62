#include "packages/orvane/services/ConsentService.h"

#include "engine/objects/Values.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/StringUtils.h"
#include "packages/orvane/core/Helpers.h"
#include "packages/orvane/core/LogID.h"
#include "packages/orvane/core/Records.h"

#include <algorithm>
#include <span>
#include <stdexcept>

namespace Orvane
{

using Engine::JsonDictionary;
using Engine::Task;

namespace
{

// ---- The back-end's words ------------------------------------------------------------------------------------------

template<class T>
using Word = std::pair<std::string_view, T>;

constexpr Word<ConsentStatus> Statuses[] = {
    {"needed", ConsentStatus::NoneProvided},
    {"pending", ConsentStatus::Pending},
    {"completed", ConsentStatus::Provided}};
constexpr Word<ConsentAction> Actions[] = {
    {"rejected", ConsentAction::Rejected}, {"opt_in", ConsentAction::OptIn}, {"opt_out", ConsentAction::OptOut}};
constexpr Word<UserConsentActionType> ActionTypes[] = {
    {"opt_in", UserConsentActionType::UserMustOptIn}, {"opt_out", UserConsentActionType::UserCanOptOut}};
constexpr Word<ConsentAdsInteraction> AdsInteractions[] = {
    {"none", ConsentAdsInteraction::None},
    {"set_consent", ConsentAdsInteraction::SetConsent},
    {"set_do_not_sell", ConsentAdsInteraction::SetDoNotSell},
    {"show_iap_disclosure", ConsentAdsInteraction::ShowIAPDisclosure}};

// Leaves the value as it is when the text is missing or unknown.
template<class T>
bool Read(std::type_identity_t<std::span<const Word<T>>> words, const std::string* text, T& value)
{
    const auto found = text ? std::ranges::find(words, *text, &Word<T>::first) : words.end();
    if (found == words.end())
        return false;
    value = found->second;
    return true;
}

// ---- Reading -------------------------------------------------------------------------------------------------------

struct Entity
{
    std::string m_name;
    std::int32_t m_priority = 0;

    void Visit(Engine::Archive& archive)
    {
        archive.Require("name", m_name);
        archive.Require("priority", m_priority);
    }
};

void ReadMessages(const JsonDictionary& reply, Consent& consent)
{
    const auto* list = reply.Find<Engine::JsonList>("messages");
    const auto messages = Helpers::ObjectsIn(list);
    if (list && messages.size() < list->size())
        Core::Log::Error(
            LogID::ORVANE,
            "[ORVANE CONSENT SERVICE] Response from server has malformed messages payload - message entries aren't "
            "dictionaries.");
    for (const JsonDictionary* message : messages)
    {
        const auto* key = message->Find<std::string>("message_type");
        const auto* text = message->Find<std::string>("message");
        if (key && text)
            consent.m_keyedLocalisedStrings[Core::StringUtils::ToLower(*key)] = *text;
    }
}

void ReadOptions(const JsonDictionary& options, Consent& consent)
{
    consent.m_isIncentivised = options.Get<bool>("incenvitised");
    consent.m_regulatorySchemeId = options.Get<std::string>("scheme_id");
    Read(AdsInteractions, options.Find<std::string>("ads_interaction"), consent.m_adsInteraction);
    Read(ActionTypes, options.Find<std::string>("user_action_type"), consent.m_userActionType);
    for (const Engine::JsonValue& option : options.Get<Engine::JsonList>("extra_options"))
    {
        auto interaction = ConsentAdsInteraction::None;
        Read(AdsInteractions, option.As<std::string>(), interaction);
        if (interaction != ConsentAdsInteraction::None)
            consent.m_extraOptions.push_back(interaction);
    }
}

std::string PlatformOr(std::string platform)
{
    return platform.empty() ? std::string(ConsentService::ConsentPlatformIdentifier) : platform;
}

} // namespace

std::optional<Consent> Consent::Create(const JsonDictionary& reply)
{
    const auto* entity = reply.Find<JsonDictionary>("consent");
    if (!entity)
        return std::nullopt;
    const auto read = [&reply](const JsonDictionary& entityData)
    {
        const auto entry = ReadRecord<Entity>(entityData);
        Consent consent;
        consent.m_name = entry.m_name;
        consent.m_priority = entry.m_priority;
        if (!Read(Statuses, reply.Find<std::string>("status"), consent.m_status))
            throw std::invalid_argument(
                "[ORVANE CONSENT SERVICE] Response from the server has an unrecognised status - client/server API "
                "mismatch");
        Read(Actions, reply.Find<std::string>("action"), consent.m_userAction);
        ReadMessages(reply, consent);
        const auto* scheme = entityData.Find<JsonDictionary>("consent_scheme");
        const auto* options = scheme ? scheme->Find<JsonDictionary>("opt") : nullptr;
        if (!options)
            throw std::invalid_argument("There are no options.");
        ReadOptions(*options, consent);
        return consent;
    };
    return TryRead(*entity, "Can't read the consent.", read);
}

std::string Consent::GetKeyedMessage(std::string_view key) const
{
    const auto found = m_keyedLocalisedStrings.find(Core::StringUtils::ToLower(key));
    return found == m_keyedLocalisedStrings.end() ? std::string() : found->second;
}

std::string ToText(const Consent& consent)
{
    std::string extraOptions;
    for (const ConsentAdsInteraction option : consent.m_extraOptions)
    {
        extraOptions += extraOptions.empty() ? "" : ",";
        extraOptions += Engine::EnumToText(option);
    }
    return Engine::Format(
        "Consent entity: [Name]: {0}, [Priority]: {1}, [Scheme ID]: {2}, [User Action Type]: {3}, [Status]: {4}, "
        "[User Action]: {5}, [Is Incentivised]: {6}, [Default String]: {7}, [Extra options]: {8}",
        consent.m_name, consent.m_priority, consent.m_regulatorySchemeId, consent.m_userActionType, consent.m_status,
        consent.m_userAction, consent.m_isIncentivised, consent.DefaultMessage(), extraOptions);
}

// ---- The service ---------------------------------------------------------------------------------------------------

Task<std::optional<Consent>> ConsentService::CheckConsentStatus(std::string consentPlatform)
{
    m_isUpToDate = false;
    const Response response =
        co_await Post("check", Request::RequireAuth, {{"platform", PlatformOr(std::move(consentPlatform))}});
    if (!response.Data())
        co_return std::nullopt;
    std::optional<Consent> consent = Consent::Create(*response.Data());
    const Engine::JsonValue* entity = response.Data()->Find("consent");
    const bool noneApplies = entity && entity->IsNull();
    m_isUpToDate = consent || noneApplies;
    if (m_isUpToDate)
        m_currentConsent = consent;
    co_return consent;
}

Task<bool> ConsentService::UpdateConsent(ConsentAction action, std::string consentPlatform)
{
    const auto word = std::ranges::find(Actions, action, &Word<ConsentAction>::second);
    if (word == std::end(Actions))
    {
        Core::Log::Error(
            LogID::ORVANE,
            "Consent updates must have a valid consent action. You can't say the user hasn't provided an action.");
        return Engine::CompletedTask(false);
    }
    if (m_currentConsent)
        m_currentConsent->m_userAction = action;
    return PostForSuccess(
        "update", Request::RequireAuth,
        {{"platform", PlatformOr(std::move(consentPlatform))}, {"action", word->first}});
}

} // namespace Orvane
