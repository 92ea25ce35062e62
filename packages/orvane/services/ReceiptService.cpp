#include "packages/orvane/services/ReceiptService.h"

namespace Orvane
{

using Engine::Task;

Task<GenericResult>
Receipt::ReceiptService::CloseProductReceipt(Engine::JsonValue receipt, std::optional<std::string> transactionId)
{
    Engine::JsonDictionary arguments{{"receipt", std::move(receipt)}};
    if (transactionId)
        arguments["transaction_id"] = *std::move(transactionId);
    const Response response = co_await Post("product/close", Request::RequireAuth, std::move(arguments));
    co_return GenericResult(response);
}

Task<bool> Deprecated::V1_2::ReceiptService::CloseReceipt(Engine::JsonValue receipt)
{
    return PostForSuccess("close", Request::RequireAuth, {{"receipt", std::move(receipt)}});
}

} // namespace Orvane
