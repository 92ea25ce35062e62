#include "game/store/RIROPurchaseFlowHandler.h"

#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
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

using ProfileTexts = ProfileValue<PlayerProfile::GetList, PlayerProfile::SetList, std::vector<std::string>>;
const ProfileTexts s_openReceipts{ProfileKind::Note, "OpenReceipts"}; // In the order in which they came.

void AddReceipt(const std::string& receipt)
{
    std::vector<std::string> all = s_openReceipts.Get();
    all.push_back(receipt);
    s_openReceipts.Set(all);
}

bool IsRedeemedGift(std::string_view productID)
{
    return productID == ProductIDs::PRE_REGISTRATION && RIROSave::PreRegistrationGiftRedeemed.Get();
}

void MarkPurchased(Store::StoreProduct& product)
{
    if (product.Identifier() == ProductIDs::PRE_REGISTRATION)
        RIROSave::PreRegistrationGiftRedeemed.Set(true);
    product.OnPurchased();
}

} // namespace

bool RIROPurchaseFlowHandler::CanGive(const Store::StoreProduct& product) const
{
    return product.Identifier() == ProductIDs::REMOVE_ADS || m_rewards.CanGive(product.Property("RewardId"));
}

bool RIROPurchaseFlowHandler::HasGranted(const Transaction& transaction) const
{
    if (IsRedeemedGift(transaction.m_product->Identifier()))
        return true;
    if (transaction.m_purchaseToken.empty())
        return transaction.m_product->Purchased();
    return PaidOrders::Has(transaction.m_purchaseToken);
}

PurchaseResponse RIROPurchaseFlowHandler::PurchaseCompleteFlow(const Transaction& transaction)
{
    const bool isNew = !HasGranted(transaction);
    if (isNew)
    {
        const PlayerProfile::PaidScope paid;
        std::optional<RewardInstance> reward;
        if (PlayerProfile::IsEnabled() && CanGive(*transaction.m_product))
            reward = GiveReward(transaction);
        if (!reward)
            return {PurchaseState::Failed, "The reward can't be given", PurchaseFailReason::Other};
        const std::span<const PrizeInstance> prizes = reward->GetPrizes();
        PaidOrders::Add(
            {.m_token = transaction.m_purchaseToken,
             .m_product = transaction.m_product->Identifier(),
             .m_prizes = {prizes.begin(), prizes.end()},
             .m_isRestored = transaction.m_isAcknowledged});
        if (!transaction.m_receipt.empty())
            AddReceipt(transaction.m_receipt);
        MarkPurchased(*transaction.m_product);
        OnGranted.Raise(transaction);
        m_news.push_back({transaction, *std::move(reward)});
    }
    if (!PlayerProfile::SaveNow())
        return {PurchaseState::Failed, "The profile can't be saved", PurchaseFailReason::Other};
    if (isNew && !transaction.m_isAcknowledged)
        m_reports.ProductPurchased(transaction);
    return {};
}

bool RIROPurchaseFlowHandler::GiveOwed()
{
    bool isAny = false;
    for (std::optional<PaidOrder> order; PlayerProfile::IsEnabled() && (order = PaidOrders::FindOwed()); isAny = true)
        GiveOwed(*order);
    return isAny;
}

// Items that the player has already were given back to them, or won.
void RIROPurchaseFlowHandler::GiveOwed(PaidOrder order)
{
    const PlayerProfile::PaidScope paid;
    std::vector<PrizeInstance> prizes = order.m_prizes;
    std::erase_if(
        prizes,
        [&order](const PrizeInstance& prize)
        {
            return IsRedeemedGift(order.m_product) ||
                   (prize.m_type == PrizeType::Customisation &&
                    CustomizationUtils::IsCustomizationUnlocked(GetCustomization(prize)));
        });
    m_rewards.GiveRewards(RewardInstance(prizes), {});
    Store::StoreProduct product(order.m_product); // The shop may not sell it any more.
    MarkPurchased(product);
    order.m_isOwed = false;
    PaidOrders::Add(std::move(order));
}

void RIROPurchaseFlowHandler::GiveAddedItems(const Store::StoreProduct& product)
{
    const PlayerProfile::PaidScope paid;
    if (PlayerProfile::IsEnabled() && product.Purchased())
        m_rewards.GiveMissingItems(product.Property("RewardId"));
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
