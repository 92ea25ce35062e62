#pragma once

#include "packages/orvane/services/OnlineService.h"

#include <optional>
#include <string>

namespace Orvane
{

namespace Receipt
{

// Tells the back-end that the player has got what was bought.
class ReceiptService : public OnlineService
{
public:
    ReceiptService() : OnlineService("receipt", "v2") {}

    // The store's receipt, as a text or an object; with the store's transaction id, where there is one.
    Engine::Task<GenericResult>
    CloseProductReceipt(Engine::JsonValue receipt, std::optional<std::string> transactionId = {});
};

} // namespace Receipt

namespace Deprecated::V1_2
{

class ReceiptService : public OnlineService
{
public:
    ReceiptService() : OnlineService("receipt", "v1.2") {}

    Engine::Task<bool> CloseReceipt(Engine::JsonValue receipt);
};

} // namespace Deprecated::V1_2

} // namespace Orvane
