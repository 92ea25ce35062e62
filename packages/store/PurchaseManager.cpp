#include "packages/store/PurchaseManager.h"

#include "engine/async/FrameLoop.h"
#include "engine/async/UntilAnswered.h"
#include "packages/core/logging/Log.h"
#include "packages/store/IAPManager.h"
#include "packages/store/LogID.h"
#include "packages/store/StoreProduct.h"

namespace Store
{

using Core::Log;
using Engine::Task;
using LogID::PURCHASE_FLOW;

namespace
{

// In seconds, for each answer. The longest row of them stays below half a minute, as the player can do nothing else.
constexpr double PatienceWithShop = 7;

constexpr const char* ShopIsBusy = "IAP service is busy right now.";

// Until it goes, nothing else is bought.
class BusyScope
{
public:
    explicit BusyScope(bool& isBusy) : m_isBusy(isBusy) { m_isBusy = true; }
    ~BusyScope() { m_isBusy = false; }
    BusyScope(const BusyScope&) = delete;
    BusyScope& operator=(const BusyScope&) = delete;

private:
    bool& m_isBusy;
};

PurchaseResponse Fail(std::string message, PurchaseFailReason reason)
{
    Log::Info(PURCHASE_FLOW, "[Store] {0}", message);
    return {PurchaseState::Failed, std::move(message), reason};
}

// For the log, each list of orders has a name.
void EraseOrders(
    std::vector<Transaction>& transactions, std::string_view name,
    const std::function<bool(const Transaction&)>& isOver)
{
    for (const Transaction& order : transactions)
        if (isOver(order))
            Log::Info(
                PURCHASE_FLOW, "[Store] Removing {0} transaction: {1}:{2}", name, order.m_productIdentifier,
                order.m_transactionId);
    std::erase_if(transactions, isOver);
}

void EraseOrder(std::vector<Transaction>& transactions, std::string_view name, const Transaction& order)
{
    EraseOrders(transactions, name, std::bind_front(&Transaction::IsSameOrder, &order));
}

// False when it was there already.
bool AddOrder(std::vector<Transaction>& transactions, std::string_view name, const Transaction& order)
{
    if (std::ranges::any_of(transactions, std::bind_front(&Transaction::IsSameOrder, &order)))
        return false;
    Log::Info(
        PURCHASE_FLOW, "[Store] New {0} transaction: {1}:{2}", name, order.m_productIdentifier, order.m_transactionId);
    transactions.push_back(order);
    return true;
}

} // namespace

PurchaseManager::PurchaseManager(IAPManager& iapManager, IPurchaseFlowHandler& purchaseFlowHandler)
    : m_iapManager(iapManager),
      m_purchaseFlowHandler(purchaseFlowHandler)
{
    m_iapManager.PurchaseSucceeded.Add(std::bind_front(&PurchaseManager::PurchaseSucceeded, this));
    m_iapManager.PaymentPending.Add(std::bind_front(&PurchaseManager::PaymentPending, this));
    m_iapManager.PurchaseFailed.Add(std::bind_front(&PurchaseManager::PurchaseFailed, this));
    m_iapManager.PurchaseFinished.Add(std::bind_front(&PurchaseManager::PurchaseFinished, this));
    m_iapManager.OrdersTold.Add(std::bind_front(&PurchaseManager::OrdersTold, this));
}

// ---- Buying ---------------------------------------------------------------------------------------------------------

Task<PurchaseResponse> PurchaseManager::PurchaseProduct(StoreProduct& product)
{
    if (Busy())
        co_return Fail(ShopIsBusy, PurchaseFailReason::StoreUnavailable);
    const BusyScope busy(m_isBusy);
    co_return co_await Purchase(product);
}

Task<PurchaseResponse> PurchaseManager::Purchase(StoreProduct& product)
{
    if (Find(m_paymentPendingTransactions, product))
    {
        Log::Info(PURCHASE_FLOW, "[Store] A pending payment already exists for {0}", product.Identifier());
        co_return PurchaseResponse{PurchaseState::PaymentPending};
    }
    if (Find(m_pendingTransactions, product))
    {
        Log::Info(
            PURCHASE_FLOW, "[Store] A pending transaction already exists for {0}, attempting to process.",
            product.Identifier());
        co_return co_await LookForOrder(
            product, {PurchaseState::Failed, "The shop no longer knows of the order", PurchaseFailReason::Other});
    }
    if (!product.Enabled())
        co_return Fail("Couldn't purchase product", PurchaseFailReason::Other);
    // In a sale, the shop would sell once more what the player has bought at another price.
    if (!product.Consumable() && product.PurchaseInformation())
    {
        if (!co_await AskForOrders())
            co_return Fail("The shop doesn't tell its orders", PurchaseFailReason::StoreUnavailable);
        if (std::optional<PurchaseResponse> known = TakeOrder(product))
            co_return *std::move(known);
    }

    // The shop sells it again only when it knows that the player has got the last one.
    if (Find(m_processingTransactions, product))
        Log::Info(PURCHASE_FLOW, "[Store] A processing payment already exists for {0}", product.Identifier());
    co_await Engine::Until([&] { return !Find(m_processingTransactions, product); }, PatienceWithShop);

    Outcome outcome = co_await AskShop(product);
    outcome.m_transaction.m_isBoughtNow = true;
    if (outcome.m_response.m_state == PurchaseState::Success)
        co_return Complete(outcome.m_transaction);
    if (outcome.m_response.m_failReason == PurchaseFailReason::Other)
    {
        co_return co_await LookForOrder(product, outcome.m_response);
    }
    if (outcome.m_response.m_state == PurchaseState::PaymentPending)
    {
        Log::Info(PURCHASE_FLOW, "[Store] Transaction is awaiting payment: {0}", outcome.m_transaction.m_transactionId);
        m_purchaseFlowHandler.PaymentPendingFlow(outcome.m_transaction);
    }
    co_return outcome.m_response;
}

// People may think as long as they like. An order that comes after the failure waits with the others.
Task<PurchaseManager::Outcome> PurchaseManager::AskShop(StoreProduct& product)
{
    m_purchasing = &product;
    m_outcome.reset();
    if (!product.PurchaseInformation())
        m_outcome = Outcome{{}, Transaction{&product}}; // It is free.
    else if (!m_iapManager.PurchaseProduct(product) && !m_outcome)
        m_outcome = Outcome{Fail("Couldn't purchase product", PurchaseFailReason::Other)};
    if (!m_outcome)
        Log::Info(PURCHASE_FLOW, "[Store] Attempting purchase: waiting for platform to complete.");
    co_await Engine::UntilAnswered([this] { return m_outcome.has_value(); }, PatienceWithShop);
    m_purchasing = nullptr;
    if (!m_outcome)
        co_return Outcome{Fail("The shop doesn't answer", PurchaseFailReason::Other)};
    co_return *std::exchange(m_outcome, std::nullopt);
}

// The shop's answer may have got lost, or the player has bought or collected the product on another device.
Task<PurchaseResponse> PurchaseManager::LookForOrder(const StoreProduct& product, PurchaseResponse failure)
{
    if (!co_await AskForOrders())
        co_return failure;
    co_return TakeOrder(product).value_or(failure);
}

// None when there is nothing to be had.
std::optional<PurchaseResponse> PurchaseManager::TakeOrder(const StoreProduct& product)
{
    if (const Transaction* order = Find(m_pendingTransactions, product))
        return Complete(*order);
    if (Find(m_paymentPendingTransactions, product))
        return PurchaseResponse{PurchaseState::PaymentPending};
    return product.Purchased() ? std::optional(PurchaseResponse{.m_isRestored = true}) : std::nullopt;
}

PurchaseResponse PurchaseManager::Complete(Transaction transaction)
{
    EraseOrder(m_pendingTransactions, "pending", transaction);
    PurchaseResponse response = m_purchaseFlowHandler.PurchaseCompleteFlow(transaction);
    response.m_isRestored = transaction.m_isAcknowledged;
    if (response.m_state == PurchaseState::Success)
    {
        Log::Info(PURCHASE_FLOW, "[Store] Finishing pending transaction: {0}", transaction.m_transactionId);
        m_iapManager.FinishTransaction(transaction);
    }
    else
    {
        Log::Info(
            PURCHASE_FLOW, "[Store] Transaction failed: {0}, {1}", transaction.m_transactionId,
            response.m_errorMessage);
        AddPendingTransaction(transaction);
    }
    return response;
}

// ---- Restoring ------------------------------------------------------------------------------------------------------

Task<bool> PurchaseManager::RestorePurchases()
{
    if (Busy())
    {
        Log::Info(PURCHASE_FLOW, "[Store] {0}", ShopIsBusy);
        co_return false;
    }
    const BusyScope busy(m_isBusy);
    if (!co_await AskForOrders())
        co_return false;
    for (const Transaction& transaction : Transactions(m_pendingTransactions))
        Complete(transaction);
    Log::Info(PURCHASE_FLOW, "[Store] Finished processing restored transactions");
    co_return true;
}

Task<bool> PurchaseManager::AskForOrders()
{
    std::optional<bool> hasAnswered;
    const Engine::Subscription<> finished(
        m_iapManager.RestorePurchasesFinished,
        [&hasAnswered]
        {
            Log::Info(PURCHASE_FLOW, "[Store] Restore purchases completed on plugin side.");
            hasAnswered = true;
        });
    const Engine::Subscription<const std::string&> failed(
        m_iapManager.RestorePurchasesFailed,
        [&hasAnswered](const std::string& reason)
        {
            Log::Info(PURCHASE_FLOW, "[Store] Restore purchases failed on plugin side. {0}", reason);
            hasAnswered = false;
        });
    m_iapManager.RestorePurchases();
    co_await Engine::Until([&hasAnswered] { return hasAnswered.has_value(); }, PatienceWithShop);
    co_return hasAnswered.value_or(false);
}

// ---- What the shop tells --------------------------------------------------------------------------------------------

// What was collected on another device meanwhile is no longer to be had here.
void PurchaseManager::OrdersTold(std::span<const Transaction> paid, std::span<const Transaction> unpaid)
{
    const auto isOver = [paid](const Transaction& known)
    {
        return std::ranges::none_of(
            paid, [&known](const Transaction& order)
            { return order.IsSameOrder(known) && order.m_isAcknowledged == known.m_isAcknowledged; });
    };
    EraseOrders(m_pendingTransactions, "pending", isOver);
    EraseOrders(m_processingTransactions, "processing", isOver);
    m_paymentPendingTransactions.assign(unpaid.begin(), unpaid.end());
    OnPendingTransactions.Raise();
}

void PurchaseManager::PurchaseSucceeded(const Transaction& transaction)
{
    if (!AddOrder(m_processingTransactions, "processing", transaction))
        return Log::Info(
            PURCHASE_FLOW, "[Store] Found existing processing transaction: {0}:{1}, ignoring",
            transaction.m_productIdentifier, transaction.m_transactionId);
    EraseOrder(m_paymentPendingTransactions, "payment pending", transaction);
    if (m_purchaseFlowHandler.HasGranted(transaction))
    {
        transaction.m_product->OnPurchased(); // Perhaps in another save.
        m_iapManager.FinishTransaction(transaction);
    }
    else if (IsWaitingFor(transaction.m_product))
        m_outcome = Outcome{{}, transaction};
    else
        AddPendingTransaction(transaction);
}

void PurchaseManager::PaymentPending(const Transaction& transaction)
{
    Log::Info(PURCHASE_FLOW, "[Store] Purchase IAP purchase pending");
    AddOrder(m_paymentPendingTransactions, "payment pending", transaction);
    if (IsWaitingFor(transaction.m_product))
        m_outcome = Outcome{{PurchaseState::PaymentPending}, transaction};
    OnPendingTransactions.Raise();
}

void PurchaseManager::PurchaseFailed(
    const StoreProduct& product, const std::string& reason, PurchaseFailReason failReason)
{
    Log::Info(PURCHASE_FLOW, "[Store] Purchase IAP failed for reason {0}.", reason);
    const bool isCancelled = failReason == PurchaseFailReason::Cancelled;
    if (IsWaitingFor(&product))
        m_outcome = Outcome{{isCancelled ? PurchaseState::Cancelled : PurchaseState::Failed, reason, failReason}};
}

void PurchaseManager::PurchaseFinished(const Transaction& transaction)
{
    Log::Info(
        PURCHASE_FLOW, "[Store] Purchase Finished: {0}:{1}", transaction.m_transactionId,
        transaction.m_product->Identifier());
    EraseOrder(m_processingTransactions, "processing", transaction);
    OnPendingTransactions.Raise();
}

void PurchaseManager::AddPendingTransaction(const Transaction& transaction)
{
    if (AddOrder(m_pendingTransactions, "pending", transaction))
        OnPendingTransaction.Raise(transaction);
    OnPendingTransactions.Raise();
}

const Transaction* PurchaseManager::Find(const Transactions& transactions, const StoreProduct& product)
{
    const auto found = std::ranges::find(transactions, &product, &Transaction::m_product);
    return found != transactions.end() ? &*found : nullptr;
}

} // namespace Store
