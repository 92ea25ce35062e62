#pragma once

#include "engine/events/Event.h"
#include "packages/store/Transaction.h"

#include <span>

namespace Store
{

// The phone's shop. What becomes of a request comes as an event, in a later frame or within the call. The shop keeps an
// order until it is finished, and tells of it again until then.
class IAPManager
{
public:
    virtual ~IAPManager() = default;

    // Once, before anything else.
    virtual void Init() = 0;
    // Whether the phone has such a shop. It isn't known at once.
    virtual bool StoreReady() const = 0;

    // Fills in the prices of the catalogue's products. The orders that wait follow on their own.
    virtual void RequestInfoForProducts() = 0;
    Engine::Event<> ProductInformationRequestSucceeded;
    Engine::Event<const std::string&> ProductInformationRequestFailed;

    // Ends in one of the three events for that product. False when it can't even begin.
    virtual bool PurchaseProduct(StoreProduct& product) = 0;
    // Also for orders from earlier, and from elsewhere.
    Engine::Event<const Transaction&> PurchaseSucceeded;
    Engine::Event<const Transaction&> PaymentPending;
    Engine::Event<StoreProduct&, const std::string&, PurchaseFailReason> PurchaseFailed;

    // Tells of all that the player has, once more.
    virtual void RestorePurchases() = 0;
    Engine::Event<> RestorePurchasesFinished;
    Engine::Event<const std::string&> RestorePurchasesFailed;
    // Whenever the shop has told of its orders: all that are paid and not used up, and all that are still to be paid.
    // What the player may not have yet follows as PurchaseSucceeded.
    Engine::Event<std::span<const Transaction>, std::span<const Transaction>> OrdersTold;

    // The player has what they have bought. It is tried until it works.
    virtual void FinishTransaction(const Transaction& transaction) = 0;
    Engine::Event<const Transaction&> PurchaseFinished;
};

} // namespace Store
