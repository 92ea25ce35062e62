#pragma once

#include "packages/store/AndroidStoreInterface.h"
#include "packages/store/IAPManager.h"

namespace Store
{

class ProductCatalogue;

// The shop of Android phones, as the phone's own class "com.tavelu.AndroidStore" offers it.
class IAPManager_AndroidNative : public IAPManager, private IAndroidStoreListener
{
public:
    static constexpr const char* AndroidStoreMessageObjectName = "AndroidStoreMessageObject";

    // Has to outlive the application, and the catalogue it.
    explicit IAPManager_AndroidNative(ProductCatalogue& catalogue) : m_catalogue(catalogue) {}

    void Init() override;
    bool StoreReady() const override { return m_iapBillingSupported || m_subsBillingSupported; }
    void RequestInfoForProducts() override;
    bool PurchaseProduct(StoreProduct& product) override;
    void RestorePurchases() override;
    void FinishTransaction(const Transaction& transaction) override;

private:
    void OnBillingSupported(bool subscriptions, bool isSupported) override;
    void OnProductInfoReceived(const std::vector<AndroidSkuInfo>& products) override;
    void OnProductInfoRequestFailed(const std::string& message) override;
    void OnPurchaseSucceeded(const AndroidPurchase& purchase) override;
    void OnPaymentPending(const AndroidPurchase& purchase) override;
    void OnPurchaseFailed(const std::string& message, PurchaseFailReason reason) override;
    void OnIapPurchaseInfoReceived(
        const std::vector<AndroidPurchase>& owned, const std::vector<AndroidPurchase>& pending) override;
    void OnIapPurchaseInfoFailed(const std::string& message) override;
    void OnFinished(const std::string& purchaseToken, bool isDone) override;

    Transaction TransactionForAndroidPurchase(const AndroidPurchase& purchase) const;
    void Tell(const AndroidPurchase& purchase, const Engine::Event<const Transaction&>& event);
    bool IsAskedFor(const AndroidPurchase& purchase) const;
    void AddKnown(std::vector<Transaction>& transactions, const AndroidPurchase& purchase) const;
    Engine::Task<> Finish(Transaction transaction);
    bool IsFinishing(const Transaction& transaction) const;

    ProductCatalogue& m_catalogue;
    Engine::PluginPointer m_storeObject;
    bool m_iapBillingSupported = false;
    bool m_subsBillingSupported = false;
    bool m_restoringPurchases = false;
    StoreProduct* m_purchasing = nullptr; // What the shop's sheet was opened for,
    std::string m_purchasingIdentifier;   // and the name under which it was asked for.
    std::vector<Transaction> m_finishing; // Which the shop hasn't confirmed yet.
};

} // namespace Store
