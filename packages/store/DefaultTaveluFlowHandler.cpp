#include "packages/store/DefaultTaveluFlowHandler.h"

#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/text/ForeignJson.h"
#include "packages/orvane/services/ReceiptService.h"
#include "packages/store/StoreProduct.h"

namespace Store
{

namespace
{

// A key for the token of each order that the player has got: the shop may tell of any of them again.
constexpr std::string_view GrantedOrdersKey = "qz.store.granted";

} // namespace

bool DefaultTaveluFlowHandler::HasGranted(const Transaction& transaction) const
{
    if (transaction.m_purchaseToken.empty())
        return transaction.m_product->Purchased();
    const auto orders = Core::DefaultSave::Instance().GetDictionary(GrantedOrdersKey, false);
    return orders && orders->ContainsKey(transaction.m_purchaseToken);
}

PurchaseResponse DefaultTaveluFlowHandler::PurchaseCompleteFlow(const Transaction& transaction)
{
    Core::DefaultSave& save = Core::DefaultSave::Instance();
    if (!HasGranted(transaction))
    {
        RewardFlow(transaction);
        transaction.m_product->OnPurchased();
        save.GetDictionary(GrantedOrdersKey, true)->SetBool(transaction.m_purchaseToken, true);
        if (!transaction.m_isAcknowledged)
            m_unreported.insert(transaction.m_purchaseToken);
    }
    save.Save();
    save.WaitUntilSaved();
    if (save.HasWriteFailed())
        return {PurchaseState::Failed, "The save can't be written", PurchaseFailReason::Other};
    if (m_unreported.erase(transaction.m_purchaseToken) > 0)
        m_reports.ProductPurchased(transaction);
    CloseOffOrvaneReceipt(transaction);
    return {};
}

void DefaultTaveluFlowHandler::CloseOffOrvaneReceipt(const Transaction& transaction) const
{
    auto* receipts = m_online.GetService<Orvane::Receipt::ReceiptService>();
    Engine::JsonValue receipt = Core::ReadForeignJson(transaction.m_receipt);
    if (receipts && receipt.As<Engine::JsonDictionary>())
        receipts->CloseProductReceipt(std::move(receipt)).Forget();
}

} // namespace Store
