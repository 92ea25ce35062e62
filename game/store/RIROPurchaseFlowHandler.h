#pragma once

#include "engine/events/Event.h"
#include "game/economy/PaidOrders.h"
#include "game/economy/RewardManager.h"
#include "packages/store/Transaction.h"

#include <set>

namespace Game
{

// Gives the player what they were shown when they bought, however late they pay. Where nobody knows what that was, as
// on a new phone, it is all that the offer has ever brought.
//
// The profile remembers for which orders it has done so, and is on the disk with both before the phone's shop hears of
// it: each order is given once, whatever happens in between.
class RIROPurchaseFlowHandler : public Store::IPurchaseFlowHandler
{
public:
    // Both have to outlive it.
    RIROPurchaseFlowHandler(RewardManager& rewards, Store::IPurchaseReports& reports)
        : m_rewards(rewards),
          m_reports(reports)
    {
    }

    // Whether this application knows what the product brings. A newer one may know more, and gives then what was paid.
    bool CanGive(const Store::StoreProduct& product) const;

    bool HasGranted(const Store::Transaction& transaction) const override;
    Store::PurchaseResponse PurchaseCompleteFlow(const Store::Transaction& transaction) override;
    void PaymentPendingFlow(const Store::Transaction& transaction) override;

    // What was paid for in another save, which this one has taken the place of. Ends with whether there was anything.
    bool GiveOwed();

    // What the player has bought for good may bring more after an update, and can't be bought again. Nor is it restored
    // twice, if only then somebody lists what it brought before.
    void GiveAddedItems(const Store::StoreProduct& product);

    // Before the profile is saved.
    Engine::Event<const Store::Transaction&> OnGranted;

    // Of orders whose goods the player has, though the back-end may not know it yet. The profile keeps them. None when
    // there are no more than that.
    std::optional<std::string> FindOpenReceipt(std::size_t index) const;
    void ForgetReceipt(const std::string& receipt);

    // What the player is still to be told of.
    struct News
    {
        Store::Transaction m_transaction;
        RewardInstance m_reward;
    };
    bool HasNews() const { return !m_news.empty(); }
    std::vector<News> TakeNews() { return std::exchange(m_news, {}); }

private:
    std::optional<RewardInstance> GiveReward(const Store::Transaction& transaction);
    void GiveOwed(PaidOrder order);

    RewardManager& m_rewards;
    Store::IPurchaseReports& m_reports;
    std::vector<News> m_news;
    std::set<std::string> m_unreported; // Orders whose goods aren't on the disk yet, by their tokens.
};

} // namespace Game
