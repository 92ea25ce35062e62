#pragma once

#include "engine/async/Task.h"
#include "engine/events/Event.h"
#include "packages/store/Transaction.h"

#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace Store
{

class IAPManager;

// Buys and restores, one thing at a time:
//
//     const PurchaseResponse response = co_await purchases.PurchaseProduct(product);
//
// An order is first given to the player and only then finished with the shop, so whatever is interrupted comes again.
// What comes outside of a purchase, or too late for it, waits here until the player restores what they have, or buys
// the product once more. The shop is asked again then, since they may have collected it on another device.
class PurchaseManager
{
public:
    // Both have to outlive the application.
    PurchaseManager(IAPManager& iapManager, IPurchaseFlowHandler& purchaseFlowHandler);

    Engine::Task<PurchaseResponse> PurchaseProduct(StoreProduct& product);
    // Gives the player all that the shop knows to be theirs. Ends with whether it has answered.
    Engine::Task<bool> RestorePurchases();
    bool Busy() const { return m_isBusy; }

    bool HasPending() const { return !m_pendingTransactions.empty(); }
    // Paid, but not collected.
    bool IsPending(const StoreProduct& product) const { return Find(m_pendingTransactions, product) != nullptr; }
    // Still to be paid.
    bool IsPaymentPending(const StoreProduct& product) const
    {
        return Find(m_paymentPendingTransactions, product) != nullptr;
    }
    // One of these two has changed, or an order is finished.
    Engine::Event<> OnPendingTransactions;
    // It is paid, and begins to wait.
    Engine::Event<const Transaction&> OnPendingTransaction;

private:
    using Transactions = std::vector<Transaction>;

    // What the shop has said of the purchase that waits for it.
    struct Outcome
    {
        PurchaseResponse m_response;
        Transaction m_transaction = {};
    };

    Engine::Task<PurchaseResponse> Purchase(StoreProduct& product);
    Engine::Task<Outcome> AskShop(StoreProduct& product);
    Engine::Task<PurchaseResponse> LookForOrder(const StoreProduct& product, PurchaseResponse failure);
    std::optional<PurchaseResponse> TakeOrder(const StoreProduct& product);
    PurchaseResponse Complete(Transaction transaction);

    Engine::Task<bool> AskForOrders();

    void OrdersTold(std::span<const Transaction> paid, std::span<const Transaction> unpaid);
    void PurchaseSucceeded(const Transaction& transaction);
    void PaymentPending(const Transaction& transaction);
    void PurchaseFailed(const StoreProduct& product, const std::string& reason, PurchaseFailReason failReason);
    void PurchaseFinished(const Transaction& transaction);
    bool IsWaitingFor(const StoreProduct* product) const { return product == m_purchasing && !m_outcome; }
    void AddPendingTransaction(const Transaction& transaction);
    static const Transaction* Find(const Transactions& transactions, const StoreProduct& product);

    IAPManager& m_iapManager;
    IPurchaseFlowHandler& m_purchaseFlowHandler;
    Transactions m_pendingTransactions;
    Transactions m_processingTransactions; // From when the shop tells of them until it knows that they are finished.
    Transactions m_paymentPendingTransactions;
    bool m_isBusy = false;
    const StoreProduct* m_purchasing = nullptr;
    std::optional<Outcome> m_outcome;
};

} // namespace Store
