#pragma once

#include "services/backend/server/Content.h"
#include "services/backend/server/Routes.h"

namespace Backend
{

// Signs offers of the product catalogue, so that others who have the key can tell that they were made here.
class Subscriptions
{
public:
    Subscriptions(std::string signingKey, const Content& content, Routes& routes);

private:
    Engine::JsonDictionary Sign(const Call& call);

    const std::string m_signingKey;
    std::vector<std::pair<std::string, std::string>> m_offers; // Products, and the names of their offers.
};

} // namespace Backend
