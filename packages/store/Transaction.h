#pragma once

#include "engine/json/JsonValue.h"
#include "engine/text/EnumNames.h"

#include <string>

namespace Store
{

class PurchaseInformation;
class StoreProduct;

// An order that the phone's shop has told of. Products are there as long as their catalogue.
struct Transaction
{
    StoreProduct* m_product = nullptr;    // Null when the catalogue doesn't know it.
    std::string m_productIdentifier = {}; // As the shop calls it.
    std::string m_transactionId = {};     // For people; it may be empty.
    std::string m_purchaseToken = {};     // Names the order. Empty only for what is free.
    std::string m_receipt = {};           // The order as the shop wrote it, in JSON,
    std::string m_signature = {};         // and signed it.
    // The shop knows that the player has the goods, if only on another device.
    bool m_isAcknowledged = false;
    bool m_isBoughtNow = false; // The player has seen just before what it brings.

    bool IsSameOrder(const Transaction& other) const
    {
        return m_purchaseToken == other.m_purchaseToken && m_product == other.m_product;
    }
    // What was paid, as far as the shop has told its prices. Null otherwise.
    const PurchaseInformation* FindPurchaseInformation() const;
    // For analytics.
    Engine::JsonDictionary ToDictionary() const;
};

enum class PurchaseFailReason
{
    Success = 0,
    Cancelled = 1, // By the player.
    StoreUnavailable = 2,
    UnknownProduct = 3,
    Other = 6
};

enum class PurchaseState
{
    Success,
    Failed,
    Cancelled,
    PaymentPending
};
constexpr auto EnumNames(PurchaseState)
{
    return Engine::NamesBetween<PurchaseState::Success, PurchaseState::PaymentPending>();
}

// How buying has ended.
struct PurchaseResponse
{
    PurchaseState m_state = PurchaseState::Success;
    std::string m_errorMessage = {};
    PurchaseFailReason m_failReason = PurchaseFailReason::Success;
    bool m_isRestored = false; // It was bought before, on another device.
};

// What analytics learn of purchases.
class IPurchaseReports
{
public:
    virtual ~IPurchaseReports() = default;
    // Once for each order, when the player has the goods.
    virtual void ProductPurchased(const Transaction& transaction) = 0;
    virtual void PaymentPending(const Transaction& transaction) = 0;
};

// Gives the player what they have paid for.
class IPurchaseFlowHandler
{
public:
    virtual ~IPurchaseFlowHandler() = default;

    // Whether the order's goods are the player's already. It is only to be finished then.
    virtual bool HasGranted(const Transaction& transaction) const = 0;
    // Success means that the goods are the player's whatever happens, and marked as such: the shop is told next, and
    // forgets the order. After a failure it comes again.
    virtual PurchaseResponse PurchaseCompleteFlow(const Transaction& transaction) = 0;
    // Somebody is still to pay for it elsewhere.
    virtual void PaymentPendingFlow(const Transaction& transaction) = 0;
};

} // namespace Store
