#include "services/backend/calls/Subscriptions.h"

#include "services/backend/server/Ids.h"

#include <algorithm>

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::JsonValue;

Subscriptions::Subscriptions(std::string signingKey, const Content& content, Routes& routes)
    : m_signingKey(std::move(signingKey))
{
    const JsonValue resource = content.Read("Resources/Store/ProductCatalogue.json");
    const auto& catalogue = Call::Require<JsonDictionary>(AsObject(resource), "catalogue");
    for (const JsonValue& product : Call::Require<JsonList>(catalogue, "products"))
    {
        const auto& fields = AsObject(product);
        for (const JsonValue& offer : Call::Require<JsonList>(fields, "purchaseInformation"))
            m_offers.emplace_back(
                Call::Require<std::string>(fields, "identifier"), Call::Require<std::string>(AsObject(offer), "name"));
    }
    routes.Add("/subscription/v1/sign", Access::Players, this, &Subscriptions::Sign);
}

JsonDictionary Subscriptions::Sign(const Call& call)
{
    const auto& product = call.Get<std::string>("product");
    const auto& offer = call.Get<std::string>("offer");
    if (std::ranges::find(m_offers, std::pair(product, offer)) == m_offers.end())
        throw Refusal(Orvane::Error::StorePurchaseInvalid, "There is no such offer");

    const std::string nonce = MakeId();
    const std::string text = Engine::Format(
        "{0}\n{1}\n{2}\n{3}\n{4}\n{5}", call.Get<std::string>("bundle_id"), product, offer, call.m_user, nonce,
        call.m_time);
    const std::string signature = Backend::Sign(m_signingKey, text);
    return {{"nonce", nonce}, {"timestamp", call.m_time}, {"signature", signature}};
}

} // namespace Backend
