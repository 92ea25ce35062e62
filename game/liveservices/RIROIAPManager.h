#pragma once

#include "engine/async/Task.h"
#include "engine/events/Event.h"

#include <optional>
#include <string>
#include <string_view>

namespace Orvane
{
class OrvaneManager;
} // namespace Orvane

namespace Game
{

class OfferManager;
class RewardManager;

namespace ProductIDs
{

inline constexpr std::string_view REMOVE_ADS = "removeads";
// Those who have waited for the game's first day have this. It isn't sold.
inline constexpr std::string_view PRE_REGISTRATION = "PreRegistration";

} // namespace ProductIDs

// A product as the player finds it now.
struct RIROStoreProduct
{
    enum class TransactionState
    {
        None,
        PendingPayment, // Somebody is to pay for it elsewhere.
        ReadyToCollect  // It is paid: the next purchase costs nothing.
    };

    std::string m_identifier;
    std::string m_category;     // "CoinPack", "FirstTimeOffer", "RemoveAds", "Seasonal" or "PreRegistration".
    std::string m_rewardID;     // Of the reward that it brings, if any.
    bool m_isPurchased = false; // For good.
    TransactionState m_state = TransactionState::None;
    // In the player's currency, as the phone writes it. Empty until the phone has told them, and for what is no longer
    // sold or this version of the game couldn't give.
    std::string m_price;
    std::string m_regularPrice; // Another one when it is cheaper now.

    bool IsPriceAvailable() const { return !m_price.empty(); }
    std::string GetPrice() const { return IsPriceAvailable() ? m_price : "----"; }
};

// What the player has bought, and may buy.
//
//     const auto product = store.GetProduct("coin_pack_1");
//     button.SetInteractable(product && product->IsPriceAvailable());
//     store.PurchaseProduct("coin_pack_1").Forget(); // When it is pressed.
//
// The player learns from popups how a purchase has ended. Cards and buttons follow OnProductsChanged.
class RIROIAPManager
{
public:
    virtual ~RIROIAPManager() = default;

    // Whenever the game has started. Until then there are no products. Games without a back-end have neither it nor
    // offers.
    virtual void Start(RewardManager& rewards, Orvane::OrvaneManager* online, OfferManager* offers) = 0;

    // None for what isn't known, or not yet.
    virtual std::optional<RIROStoreProduct> GetProduct(std::string_view productID) const = 0;
    virtual Engine::Event<>& OnProductsChanged() = 0;

    // Also collects what is paid already.
    virtual Engine::Task<> PurchaseProduct(std::string productID) = 0;
    // Gives back what was bought for good on other devices. A silent one doesn't tell the player of its outcome.
    virtual Engine::Task<> RestorePurchases(bool silent) = 0;
};

} // namespace Game
