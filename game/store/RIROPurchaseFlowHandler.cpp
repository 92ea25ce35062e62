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
const ProfileTexts s_openReceipts{"OpenReceipts"};

void Append(const ProfileTexts& texts, const std::string& text)
{
    std::vector<std::string> all = texts.Get();
    all.push_back(text);
    texts.Set(all);
}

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
        Append(s_grantedOrders, transaction.m_purchaseToken);
        if (!transaction.m_receipt.empty())
            Append(s_openReceipts, transaction.m_receipt);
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

std::optional<std::string> RIROPurchaseFlowHandler::FindOpenReceipt(std::size_t index) const
{
    const std::vector<std::string> receipts = s_openReceipts.Get();
    return index < receipts.size() ? std::optional(receipts[index]) : std::nullopt;
}

void RIROPurchaseFlowHandler::ForgetReceipt(const std::string& receipt)
{
    std::vector<std::string> receipts = s_openReceipts.Get();
    std::erase(receipts, receipt);
    s_openReceipts.Set(receipts);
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
