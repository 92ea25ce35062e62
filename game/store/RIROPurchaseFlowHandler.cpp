#include "game/store/RIROPurchaseFlowHandler.h"

#include "game/liveservices/RIROIAPManager.h"
#include "game/profile/RIROSave.h"
#include "packages/store/StoreProduct.h"

namespace Game
{

using Store::PurchaseFailReason;
using Store::PurchaseResponse;
using Store::PurchaseState;
using Store::Transaction;

namespace
{

// By their tokens, in the order in which they came.
using ProfileTexts = ProfileValue<PlayerProfile::GetList, PlayerProfile::SetList, std::vector<std::string>>;
const ProfileTexts s_grantedOrders{"GrantedOrders"};

bool IsPreRegistration(const Transaction& transaction)
{
    return transaction.m_product->Identifier() == ProductIDs::PRE_REGISTRATION;
}

} // namespace

bool RIROPurchaseFlowHandler::HasGranted(const Transaction& transaction) const
{
    if (IsPreRegistration(transaction) && RIROSave::PreRegistrationGiftRedeemed.Get())
        return true;
    if (transaction.m_purchaseToken.empty())
        return transaction.m_product->Purchased();
    return std::ranges::count(s_grantedOrders.Get(), transaction.m_purchaseToken) > 0;
}

PurchaseResponse RIROPurchaseFlowHandler::PurchaseCompleteFlow(const Transaction& transaction)
{
    const bool isNew = !HasGranted(transaction);
    if (isNew)
    {
        std::optional<RewardInstance> reward;
        if (PlayerProfile::IsEnabled())
            reward = GiveReward(transaction);
        if (!reward)
            return {PurchaseState::Failed, "The reward can't be given", PurchaseFailReason::Other};
        std::vector<std::string> orders = s_grantedOrders.Get();
        orders.push_back(transaction.m_purchaseToken);
        s_grantedOrders.Set(orders);
        if (IsPreRegistration(transaction))
            RIROSave::PreRegistrationGiftRedeemed.Set(true);
        transaction.m_product->OnPurchased();
        OnGranted.Raise(transaction);
        m_news.push_back({transaction, *std::move(reward)});
    }
    if (!PlayerProfile::SaveNow())
        return {PurchaseState::Failed, "The profile can't be saved", PurchaseFailReason::Other};
    if (isNew && !transaction.m_isAcknowledged)
        m_reports.ProductPurchased(transaction);
    return {};
}

// None when nobody knows it.
std::optional<RewardInstance> RIROPurchaseFlowHandler::GiveReward(const Transaction& transaction)
{
    const Store::StoreProduct& product = *transaction.m_product;
    const std::string rewardID = product.Property("RewardId");
    if (rewardID.empty())
        return RewardInstance();
    if (transaction.m_isAcknowledged)
        return m_rewards.TryRestoreRewards(rewardID, {}); // The player has used up the rest on another device.
    const std::string source = "IAP~" + product.Identifier();
    return m_rewards.TryGiveRewards(rewardID, {.m_source = source});
}

} // namespace Game
