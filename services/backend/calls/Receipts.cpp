#include "services/backend/calls/Receipts.h"

#include "engine/json/JSON.h"
#include "services/backend/server/Ids.h"

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonValue;
using Orvane::Error;

Receipts::Receipts(Database& database, Routes& routes) : m_database(database)
{
    database.Execute("CREATE TABLE IF NOT EXISTS receipts ("
                     "purchase TEXT PRIMARY KEY,"
                     "user INTEGER NOT NULL,"
                     "receipt TEXT NOT NULL,"
                     "transaction_id TEXT NOT NULL,"
                     "closed INTEGER NOT NULL) WITHOUT ROWID");
    database.Execute("CREATE INDEX IF NOT EXISTS receipts_of_user ON receipts (user)");
    for (const char* path : {"/receipt/v2/product/close", "/receipt/v1.2/close"})
    {
        routes.Add(path, Access::Players, this, &Receipts::Close);
        routes.Find(path)->m_isVital = true;
    }
}

JsonDictionary Receipts::Close(const Call& call)
{
    const JsonValue* sent = call.m_arguments.Find("receipt");
    const std::string receipt = !sent                     ? ""
                                : sent->As<std::string>() ? *sent->As<std::string>()
                                                          : Engine::JSON::Serialise(*sent);

    // The same purchase may be written in several ways; the store's token for it is always the same.
    const JsonValue content = Engine::JSON::Deserialise(receipt);
    const auto* fields = content.As<JsonDictionary>();
    const std::string purchase = fields ? fields->Get<std::string>("purchaseToken", receipt) : receipt;
    if (purchase.empty() || (sent && sent->IsNull()))
        throw Refusal(Error::ReceiptFailure, "There is no receipt");

    if (m_database.Find<std::int64_t>("SELECT count(*) FROM receipts WHERE user = ?", call.m_user) >= Limits::Receipts)
        throw Refusal(Error::ReceiptFailure, "The user has too many receipts");

    if (!m_database.Execute(
            "INSERT INTO receipts (purchase, user, receipt, transaction_id, closed) VALUES (?, ?, ?, ?, ?)"
            "ON CONFLICT DO NOTHING",
            Digest(purchase), call.m_user, Bounded(receipt, Limits::Receipt),
            Bounded(call.m_arguments.Get<std::string>("transaction_id"), Limits::Label), call.m_time))
        throw Refusal(Error::ReceiptConsumed, "The receipt was closed already");
    return {};
}

} // namespace Backend
