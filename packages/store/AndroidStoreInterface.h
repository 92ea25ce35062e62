#pragma once

#include "engine/objects/Component.h"
#include "engine/plugins/PluginObject.h"
#include "packages/store/StoreProduct.h"
#include "packages/store/Transaction.h"

namespace Store
{

// An order as the phone's shop describes it.
struct AndroidPurchase
{
    enum class AndroidPurchaseState
    {
        Purchased = 0,
        Canceled = 1,
        Refunded = 2
    };

    // Of an order in JSON. The signature stands beside it or in it.
    AndroidPurchase(std::string json, std::string signature);

    std::string m_json;
    std::string m_signature;
    std::string m_orderId;
    std::string m_productId;
    std::string m_purchaseToken;
    AndroidPurchaseState m_purchaseState = AndroidPurchaseState::Purchased;
    bool m_isAcknowledged = false;
};

// What the phone's shop tells of a product.
struct AndroidSkuInfo
{
    std::string m_productId;
    PurchaseInformation m_pricing;
};

// Hears the shop's answers.
class IAndroidStoreListener
{
public:
    virtual ~IAndroidStoreListener() = default;

    virtual void OnBillingSupported(bool subscriptions, bool isSupported) = 0;
    virtual void OnProductInfoReceived(const std::vector<AndroidSkuInfo>& products) = 0;
    virtual void OnProductInfoRequestFailed(const std::string& message) = 0;
    virtual void OnPurchaseSucceeded(const AndroidPurchase& purchase) = 0;
    virtual void OnPaymentPending(const AndroidPurchase& purchase) = 0;
    virtual void OnPurchaseFailed(const std::string& message, PurchaseFailReason reason) = 0;
    virtual void OnIapPurchaseInfoReceived(
        const std::vector<AndroidPurchase>& owned, const std::vector<AndroidPurchase>& pending) = 0;
    virtual void OnIapPurchaseInfoFailed(const std::string& message) = 0;
    // The order was consumed or acknowledged, or not.
    virtual void OnFinished(const std::string& purchaseToken, bool isDone) = 0;
};

// The side of the phone's shop that speaks. Its messages come to the scene object of this component and carry nothing;
// what belongs to one is asked for while it is heard.
class AndroidStoreInterface : public Engine::Component
{
public:
    void SetStoreObject(const Engine::PluginObject& store, IAndroidStoreListener& listener);

    static void Describe(Engine::TypeBuilder<AndroidStoreInterface>& type);

private:
    void RequestOnIAPSupported() { m_listener->OnBillingSupported(false, true); }
    void RequestOnIAPNotSupported() { m_listener->OnBillingSupported(false, false); }
    void RequestOnSubsSupported() { m_listener->OnBillingSupported(true, true); }
    void RequestOnSubsNotSupported() { m_listener->OnBillingSupported(true, false); }
    void RequestProductInfoReceived();
    void RequestProductInfoFailed();
    void RequestPurchaseSuccess();
    void RequestPurchasePending();
    void RequestPurchaseFailed();
    void RequestPurchaseInfoReceived();
    void RequestPurchaseInfoFailed();
    void RequestConsumeSuccess() { Finish("GetConsumeData", true); }
    void RequestConsumeFailed() { Finish("GetConsumeFailedData", false); }
    void RequestAcknowledgeSuccess() { Finish("GetAcknowledgeData", true); }
    void RequestAcknowledgeFailed() { Finish("GetAcknowledgeFailedData", false); }

    AndroidPurchase ReadPurchase(std::string_view getter) const;
    std::vector<AndroidPurchase> ReadPurchases(std::string_view getter) const;
    void Finish(std::string_view getter, bool isDone);

    Engine::PluginPointer m_interface;
    IAndroidStoreListener* m_listener = nullptr;
};

} // namespace Store
