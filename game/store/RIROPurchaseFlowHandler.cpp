#include "game/store/RIROPurchaseFlowHandler.h"

#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/data/RewardBalancingData.h"
#include "game/liveservices/RIROIAPManager.h"
#include "game/profile/RIROSave.h"
#include "game/store/PurchaseLog.h"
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

// What an order is to bring that somebody is still to pay for. Tables may be others by then.
struct PromisedGoods
{
    std::string m_token;
    std::string m_product; // As the shop calls it. It takes one order at a time.
    std::vector<PrizeInstance> m_prizes;

    void Visit(Engine::Archive& archive)
    {
        archive.Require("token", m_token);
        archive.Field("product", m_product);
        archive.Field("prizes", m_prizes);
    }
};
constexpr ProfileRecords<PromisedGoods> s_promises{ProfileKind::Note, "PromisedGoods"};

void Promise(const Transaction& transaction, const RewardInstance& reward)
{
    std::vector<PromisedGoods> promises = s_promises.Get();
    std::erase_if(
        promises, [&](const PromisedGoods& other) { return other.m_product == transaction.m_productIdentifier; });
    const std::span<const PrizeInstance> prizes = reward.GetPrizes();
    promises.push_back({transaction.m_purchaseToken, transaction.m_productIdentifier, {prizes.begin(), prizes.end()}});
    s_promises.Set(promises);
}

std::optional<RewardInstance> FindPromise(const Transaction& transaction)
{
    const std::vector<PromisedGoods> promises = s_promises.Get();
    const auto promise = std::ranges::find(promises, transaction.m_purchaseToken, &PromisedGoods::m_token);
    return promise == promises.end() ? std::nullopt : std::optional(RewardInstance(promise->m_prizes));
}

std::string FormerReward(const Store::StoreProduct& product)
{
    return product.Property("RewardId").append(RewardBalancingData::FORMER);
}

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
    {
        Core::Log::Info(LogID::IAP, "[PREREG] User has pre-registered, and has already redeemed their gift");
        return true;
    }
    if (transaction.m_purchaseToken.empty())
        return transaction.m_product->Purchased();
    return PaidOrders::Has(transaction.m_purchaseToken);
}

PurchaseResponse RIROPurchaseFlowHandler::PurchaseCompleteFlow(const Transaction& transaction)
{
    LogPurchase(Engine::Format("Beginning PurchaseCompleteFlow. restoredPurchase:{0}", transaction.m_isAcknowledged));
    if (!HasGranted(transaction))
    {
        const PlayerProfile::PaidScope paid;
        std::optional<RewardInstance> reward;
        if (PlayerProfile::IsEnabled())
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
        if (!transaction.m_isAcknowledged)
            m_unreported.insert(transaction.m_purchaseToken);
        OnGranted.Raise(transaction);
        m_news.push_back({transaction, *std::move(reward)});
    }
    if (!PlayerProfile::SaveNow())
        return {PurchaseState::Failed, "The profile can't be saved", PurchaseFailReason::Other};
    if (m_unreported.erase(transaction.m_purchaseToken) > 0)
    {
        Core::Log::Info(LogID::IAP, "[PurchaseCompleteFlow] Sending Analytics");
        m_reports.ProductPurchased(transaction);
    }
    LogPurchase("[PurchaseCompleteFlow] Completing");
    return {};
}

void RIROPurchaseFlowHandler::PaymentPendingFlow(const Transaction& transaction)
{
    LogPurchase("Payment pending: " + transaction.m_productIdentifier);
    const std::string rewardID = transaction.m_product->Property("RewardId");
    if (m_rewards.CanGive(rewardID))
        Promise(transaction, *m_rewards.TryCreateRewardInstance(rewardID));
    Core::Log::Info(LogID::IAP, "[PaymentPendingFlow] Sending Analytics");
    m_reports.PaymentPending(transaction);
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
    if (!PlayerProfile::IsEnabled() || !product.Purchased())
        return;
    m_rewards.GiveMissingItems(product.Property("RewardId"));
    const auto isRestored = [&product](const PaidOrder& order)
    { return order.m_isRestored && order.m_product == product.Identifier(); };
    if (std::ranges::any_of(PaidOrders::GetAll(), isRestored))
        m_rewards.GiveMissingItems(FormerReward(product));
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
    const std::string source = "IAP~" + product.Identifier();
    const auto promise = transaction.m_isAcknowledged ? std::nullopt : FindPromise(transaction);
    if (promise)
    {
        m_rewards.GiveRewards(*promise, {.m_source = source});
        return promise;
    }
    if (!CanGive(product))
        return std::nullopt;
    const std::string rewardID = product.Property("RewardId");
    if (rewardID.empty())
        return RewardInstance();
    std::optional<RewardInstance> reward =
        transaction.m_isAcknowledged ? m_rewards.TryRestoreRewards(rewardID, {}) // The rest was used up elsewhere.
                                     : m_rewards.TryGiveRewards(rewardID, {.m_source = source});
    if (const std::string former = FormerReward(product); !transaction.m_isBoughtNow && m_rewards.CanGive(former))
        *reward += m_rewards.TryRestoreRewards(former, {}).value();
    return reward;
}

} // namespace Game
