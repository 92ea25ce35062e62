#include "services/backend/calls/Consents.h"

#include "engine/text/Format.h"
#include "packages/core/text/StringUtils.h"

#include <algorithm>
#include <span>

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::JsonValue;

namespace
{

void RequireOneOf(std::span<const std::string_view> words, const std::string& word)
{
    if (std::ranges::find(words, word) == words.end())
        throw std::invalid_argument("there is no '" + word + "'");
}

// Clients pass over what they don't know: they would ask nobody, or in other words.
void CheckQuestion(const JsonDictionary& question)
{
    constexpr auto Types = std::to_array<std::string_view>({"opt_in", "opt_out"});
    constexpr auto Interactions =
        std::to_array<std::string_view>({"none", "set_consent", "set_do_not_sell", "show_iap_disclosure"});
    constexpr auto Texts = std::to_array<std::string_view>(
        {"consent_message_default", "consent_message_incentivised", "consent_button_prompt"});

    const auto& consent = Call::Require<JsonDictionary>(question, "consent");
    Call::Require<std::string>(consent, "name");
    Call::Require<std::int64_t>(consent, "priority");
    const auto& scheme = Call::Require<JsonDictionary>(consent, "consent_scheme");
    const auto& options = Call::Require<JsonDictionary>(scheme, "opt");
    RequireOneOf(Types, Call::Require<std::string>(options, "user_action_type"));
    RequireOneOf(Interactions, options.Get<std::string>("ads_interaction", "none"));
    for (const JsonValue& option : options.Get<JsonList>("extra_options"))
        RequireOneOf(Interactions, option.As<std::string>() ? *option.As<std::string>() : "");
    for (const JsonValue& message : question.Get<JsonList>("messages"))
    {
        RequireOneOf(Texts, Core::StringUtils::ToLower(Call::Require<std::string>(AsObject(message), "message_type")));
        Call::Require<std::string>(AsObject(message), "message");
    }
}

} // namespace

Consents::Consents(Database& database, const Content& content, Routes& routes) : m_database(database)
{
    const JsonValue question = content.Read("Backend/Consent.json");
    if (!question.As<JsonDictionary>() || !question.As<JsonDictionary>()->Find("consent"))
        throw std::runtime_error("Backend/Consent.json has no 'consent'");
    m_question = AsObject(question);
    try
    {
        if (!m_question.At("consent").IsNull()) // Nobody is asked.
            CheckQuestion(m_question);
    }
    catch (const std::exception& error)
    {
        throw std::runtime_error(Engine::Format("Backend/Consent.json: {0}", error.what()));
    }

    database.Execute("CREATE TABLE IF NOT EXISTS consents ("
                     "user INTEGER PRIMARY KEY, action TEXT NOT NULL, platform TEXT NOT NULL, given INTEGER NOT NULL)");
    routes.Add("/consent/v1/check", Access::Players, this, &Consents::Check);
    routes.Add("/consent/v1/update", Access::Players, this, &Consents::Update);
}

JsonDictionary Consents::Check(const Call& call)
{
    JsonDictionary reply = m_question;
    const auto action = m_database.Find<std::string>("SELECT action FROM consents WHERE user = ?", call.m_user);
    reply["status"] = action ? "completed" : "needed";
    if (action)
        reply["action"] = *action;
    return reply;
}

JsonDictionary Consents::Update(const Call& call)
{
    constexpr auto Actions = std::to_array<std::string_view>({"rejected", "opt_in", "opt_out"});
    const auto& action = call.Get<std::string>("action");
    if (std::ranges::find(Actions, action) == Actions.end())
        throw Refusal(Orvane::Error::Unknown, "There is no action '" + action + "'");
    m_database.Execute(
        "INSERT OR REPLACE INTO consents (user, action, platform, given) VALUES (?, ?, ?, ?)", call.m_user, action,
        Bounded(call.Get<std::string>("platform"), Limits::Name), call.m_time);
    return {};
}

} // namespace Backend
