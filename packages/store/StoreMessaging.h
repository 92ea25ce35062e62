#pragma once

#include "engine/async/Task.h"
#include "packages/store/StoreManager.h"

namespace Orvane
{
struct Message;
class OrvaneManager;
} // namespace Orvane

namespace Store
{

// Sales come as messages of the player's inbox, which never see it there:
//
//     {"sale": "{\"name\": \"summer\", \"priority\": 1, \"productsIdentifiers\": [\"coin_pack_1\"]}"}
class StoreMessaging
{
public:
    // Both have to outlive the application.
    StoreMessaging(StoreManager& store, Orvane::OrvaneManager& online);

    // For everybody who signs in. It does so itself when the player comes back to the game.
    Engine::Task<> RefreshSales();

    // None when there is no sale in it.
    static std::optional<SaleInformation> ProcessSaleMessage(const Orvane::Message& message);

private:
    StoreManager& m_store;
    Orvane::OrvaneManager& m_online;
};

} // namespace Store
