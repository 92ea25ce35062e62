#include "packages/store/IAPManager_AndroidNative.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Scene.h"
#include "engine/plugins/Plugins.h"
#include "packages/core/logging/Log.h"
#include "packages/store/LogID.h"
#include "packages/store/ProductCatalogue.h"

namespace Store
{

using Core::Log;
using LogID::IAP_MANAGER;

namespace
{

constexpr const char* Unavailable = "Store is currently unavailable.";

} // namespace

void IAPManager_AndroidNative::Init()
{
    m_storeObject = Engine::Plugins::Current().Create("com.tavelu.AndroidStore");
    Engine::GameObject& receiver = Engine::GameObject::Create(AndroidStoreMessageObjectName);
    Engine::KeepOnLoad(receiver);
    m_storeObject->Call("Init", false, receiver.Name());
    receiver.AddComponent<AndroidStoreInterface>().SetStoreObject(*m_storeObject, *this);
}

void IAPManager_AndroidNative::OnBillingSupported(bool subscriptions, bool isSupported)
{
    Log::Verbose(
        IAP_MANAGER, "On{0}Billing{1}", subscriptions ? "Subs" : "", isSupported ? "Supported" : "NotSupported");
    (subscriptions ? m_subsBillingSupported : m_iapBillingSupported) = isSupported;
}

// ---- Prices ---------------------------------------------------------------------------------------------------------

void IAPManager_AndroidNative::RequestInfoForProducts()
{
    Log::Verbose(IAP_MANAGER, "RequestInfoForProducts");
    if (!StoreReady())
        return ProductInformationRequestFailed.Raise(Unavailable);
    std::vector<std::string> products;
    std::vector<std::string> subscriptions;
    for (const auto& product : m_catalogue.Products())
        for (const Purchasing& option : product->ProductPurchasing())
            (product->Subscription() ? subscriptions : products).push_back(option.m_googlePlay);
    m_storeObject->Call("RequestProductInfo", std::move(products), std::move(subscriptions));
}

void IAPManager_AndroidNative::OnProductInfoReceived(const std::vector<AndroidSkuInfo>& products)
{
    Log::Info(IAP_MANAGER, "OnProductInfoReceived skus: {0}", products.size());
    for (const auto& product : m_catalogue.Products())
        for (Purchasing& option : product->ProductPurchasing())
            if (const auto info = std::ranges::find(products, option.m_googlePlay, &AndroidSkuInfo::m_productId);
                info != products.end())
                option.m_pricing = info->m_pricing;
    ProductInformationRequestSucceeded.Raise();
    m_storeObject->Call("QueryPurchases");
}

void IAPManager_AndroidNative::OnProductInfoRequestFailed(const std::string& message)
{
    Log::Info(IAP_MANAGER, "OnProductInfoRequestFailed {0}", message);
    ProductInformationRequestFailed.Raise(message);
}

// ---- Buying ---------------------------------------------------------------------------------------------------------

bool IAPManager_AndroidNative::PurchaseProduct(StoreProduct& product)
{
    Log::Info(IAP_MANAGER, "PurchaseProduct | product {0}", product.Identifier());
    if (!(product.Subscription() ? m_subsBillingSupported : m_iapBillingSupported))
    {
        PurchaseFailed.Raise(product, Unavailable, PurchaseFailReason::StoreUnavailable);
        return StoreReady();
    }
    m_purchasing = &product;
    m_purchasingIdentifier = product.PurchaseInformation()->m_googlePlay;
    m_storeObject->Call("Purchase", m_purchasingIdentifier, product.Subscription());
    return true;
}

Transaction IAPManager_AndroidNative::TransactionForAndroidPurchase(const AndroidPurchase& purchase) const
{
    return {
        m_catalogue.GetProductFromPurchaseProductIdentifier(purchase.m_productId),
        purchase.m_productId,
        purchase.m_orderId,
        purchase.m_purchaseToken,
        purchase.m_json,
        purchase.m_signature,
        purchase.m_isAcknowledged};
}

void IAPManager_AndroidNative::OnPurchaseSucceeded(const AndroidPurchase& purchase)
{
    Log::Info(IAP_MANAGER, "OnPurchaseSucceeded purchase {0}", purchase.m_productId);
    Tell(purchase, PurchaseSucceeded);
}

void IAPManager_AndroidNative::OnPaymentPending(const AndroidPurchase& purchase)
{
    Log::Info(IAP_MANAGER, "OnPaymentPending | purchase {0}", purchase.m_productId);
    Tell(purchase, PaymentPending);
}

// The shop may tell of any order while its sheet is open for another one. An order for what the catalogue doesn't know
// stays with the shop, until it does.
void IAPManager_AndroidNative::Tell(const AndroidPurchase& purchase, const Engine::Event<const Transaction&>& event)
{
    const Transaction transaction = TransactionForAndroidPurchase(purchase);
    if (!transaction.m_product)
    {
        const std::string message =
            "Purchase succeeded but product " + purchase.m_productId + " not found in dictionary!";
        Log::Error(IAP_MANAGER, "IAPManager: {0}", message);
        if (IsAskedFor(purchase))
            OnPurchaseFailed(message, PurchaseFailReason::UnknownProduct);
        return;
    }
    event.Raise(transaction);
}

bool IAPManager_AndroidNative::IsAskedFor(const AndroidPurchase& purchase) const
{
    return m_purchasing && purchase.m_productId == m_purchasingIdentifier;
}

void IAPManager_AndroidNative::OnPurchaseFailed(const std::string& message, PurchaseFailReason reason)
{
    if (StoreProduct* product = std::exchange(m_purchasing, nullptr))
        PurchaseFailed.Raise(*product, message, reason);
}

// ---- What was bought before -----------------------------------------------------------------------------------------

void IAPManager_AndroidNative::RestorePurchases()
{
    Log::Verbose(IAP_MANAGER, "RestorePurchases");
    if (!StoreReady())
        return RestorePurchasesFailed.Raise(Unavailable);
    m_restoringPurchases = true;
    m_storeObject->Call("QueryPurchases");
}

void IAPManager_AndroidNative::OnIapPurchaseInfoReceived(
    const std::vector<AndroidPurchase>& owned, const std::vector<AndroidPurchase>& pending)
{
    Log::Info(
        IAP_MANAGER,
        "OnIapPurchaseInfoReceived | purchases count {0} (acknowledged: {1}) | pending count {2} | isRestoring {3}",
        owned.size(), std::ranges::count(owned, true, &AndroidPurchase::m_isAcknowledged), pending.size(),
        m_restoringPurchases);
    std::vector<Transaction> paid;
    for (const AndroidPurchase& purchase : owned)
        if (purchase.m_purchaseState == AndroidPurchase::AndroidPurchaseState::Purchased)
            AddKnown(paid, purchase);
    std::vector<Transaction> unpaid;
    for (const AndroidPurchase& purchase : pending)
        AddKnown(unpaid, purchase);
    std::erase_if(
        m_finishing, [&paid](const Transaction& finishing) // Its answer has got lost.
        { return std::ranges::none_of(paid, std::bind_front(&Transaction::IsSameOrder, &finishing)); });
    OrdersTold.Raise(paid, unpaid);
    for (const Transaction& transaction : paid)
        if (m_restoringPurchases || !transaction.m_isAcknowledged)
            PurchaseSucceeded.Raise(transaction);
    if (std::exchange(m_restoringPurchases, false))
        RestorePurchasesFinished.Raise();
}

void IAPManager_AndroidNative::AddKnown(std::vector<Transaction>& transactions, const AndroidPurchase& purchase) const
{
    if (const Transaction transaction = TransactionForAndroidPurchase(purchase); transaction.m_product)
        transactions.push_back(transaction);
}

void IAPManager_AndroidNative::OnIapPurchaseInfoFailed(const std::string& message)
{
    Log::Info(IAP_MANAGER, "OnIapPurchaseInfoFailed | message {0}", message);
    if (std::exchange(m_restoringPurchases, false))
        RestorePurchasesFailed.Raise(message);
}

// ---- Finishing ------------------------------------------------------------------------------------------------------

void IAPManager_AndroidNative::FinishTransaction(const Transaction& transaction)
{
    Log::Info(IAP_MANAGER, "FinishTransaction | product {0}", transaction.m_productIdentifier);
    const bool isFinished = transaction.m_isAcknowledged && !transaction.m_product->Consumable();
    if (transaction.m_purchaseToken.empty() || isFinished)
        return PurchaseFinished.Raise(transaction);
    if (IsFinishing(transaction))
        return;
    m_finishing.push_back(transaction);
    Finish(transaction).Forget();
}

// Again and again: the shop may fail to do it, or never answer.
Engine::Task<> IAPManager_AndroidNative::Finish(Transaction transaction)
{
    constexpr float SecondsBetweenTries = 30;
    while (IsFinishing(transaction))
    {
        const bool isConsumed = transaction.m_product->Consumable();
        Log::Info(
            IAP_MANAGER, isConsumed ? "[Consume]: start {0}" : "[Acknowledge]: start {0}",
            transaction.m_productIdentifier);
        m_storeObject->Call(
            isConsumed ? "Consume" : "Acknowledge", transaction.m_purchaseToken, transaction.m_productIdentifier,
            transaction.m_transactionId);
        co_await Engine::DelayRealtime(SecondsBetweenTries);
    }
}

bool IAPManager_AndroidNative::IsFinishing(const Transaction& transaction) const
{
    return std::ranges::count(m_finishing, transaction.m_purchaseToken, &Transaction::m_purchaseToken) > 0;
}

void IAPManager_AndroidNative::OnFinished(const std::string& purchaseToken, bool isDone)
{
    const auto finished = std::ranges::find(m_finishing, purchaseToken, &Transaction::m_purchaseToken);
    if (finished == m_finishing.end())
        return;
    const Transaction transaction = *finished;
    Log::Info(
        IAP_MANAGER, "On{0}Purchase{1} | transaction {2}",
        transaction.m_product->Consumable() ? "Consume" : "Acknowledge", isDone ? "Succeeded" : "Failed",
        transaction.m_transactionId);
    if (!isDone)
        return;
    m_finishing.erase(finished);
    PurchaseFinished.Raise(transaction);
}

} // namespace Store
