#pragma once

#include "game/liveservices/LiveServices.h"
#include "game/liveservices/RIROIAPManager.h"
#include "game/offers/IStoreCatalogue.h"
#include "game/online/OnlineServices.h"
#include "game/store/PurchasePopups.h"
#include "game/store/RIROPurchaseFlowHandler.h"
#include "game/utils/AbsentService.h"
#include "packages/store/IAPManager_AndroidNative.h"
#include "packages/store/ProductCatalogue.h"
#include "packages/store/ProductCatalogueConfig.h"
#include "packages/store/PurchaseManager.h"
#include "packages/store/StoreManager.h"
#include "packages/store/StoreMessaging.h"

namespace Game
{

class NoPurchaseReports : public Store::IPurchaseReports, private AbsentService
{
public:
    NoPurchaseReports() : AbsentService("Reports of purchases") {}
    void ProductPurchased(const Store::Transaction& /*transaction*/) override { SayOnce(); }
    void PaymentPending(const Store::Transaction& /*transaction*/) override { SayOnce(); }
};

// What the store needs of the rest of the game.
struct StoreServices
{
    IPopups& m_popups;
    IConnectionScreens& m_screens;
    const RIROConsentManager& m_consent = AbsentConsentManager();
    RIROAdvertising& m_advertising = AbsentAdvertising();
    RiroCloudSaveManager& m_cloudSave = AbsentCloudSave();
    Store::IPurchaseReports& m_reports = Absent<NoPurchaseReports>();
};

// The store of a game that runs on a phone with a shop. The services have to outlive it, and it the game.
class RIROStore : public RIROIAPManager, public IStoreCatalogue
{
public:
    explicit RIROStore(const StoreServices& services) : m_services(services) {}

    void Start(RewardManager& rewards, Orvane::OrvaneManager* online, OfferManager* offers) override;
    std::optional<RIROStoreProduct> GetProduct(std::string_view productID) const override;
    Engine::Event<>& OnProductsChanged() override { return m_onProductsChanged; }
    Engine::Task<> PurchaseProduct(std::string productID) override;
    Engine::Task<> RestorePurchases(bool silent) override;

    bool IsLoaded() const override { return m_shop && !m_shop->m_catalogue.Products().empty(); }
    bool Sells(std::string_view productID) const override;
    bool IsOrdered(std::string_view productID) const override;

private:
    using Message = PurchaseMessageContext::PurchaseState;

    // All that stands between the game and the phone's shop.
    struct Shop
    {
        Shop(RewardManager& rewards, Store::IPurchaseReports& reports);

        Store::ProductCatalogue m_catalogue;
        Store::IAPManager_AndroidNative m_iapManager;
        Store::StoreManager m_storeManager;
        RIROPurchaseFlowHandler m_purchaseFlowHandler;
        Store::PurchaseManager m_purchaseManager;
    };
    // What the back-end has to do with it.
    struct BackEnd
    {
        BackEnd(Shop& shop, Orvane::OrvaneManager& online);

        Orvane::OrvaneManager& m_online;
        Store::ProductCatalogueConfig m_catalogueConfig;
        Store::StoreMessaging m_storeMessaging;
    };

    void OpenShop(RewardManager& rewards, OfferManager* offers);
    void GiveOwed();
    void OnChanged();
    Store::StoreProduct* FindProduct(std::string_view productID) const;
    RIROStoreProduct Describe(const Store::StoreProduct& product) const;

    Engine::Task<> TellOfOutcome(Store::PurchaseResponse response);
    Engine::Task<> TellOfGoods();
    void ShowGoods(const RIROPurchaseFlowHandler::News& news) const;
    Engine::Task<> GiveWhatIsPaid();
    void CloseReceipts();
    Engine::Task<> CloseOpenReceipts();

    StoreServices m_services;
    Engine::Event<> m_onProductsChanged;
    std::optional<Shop> m_shop;
    std::optional<BackEnd> m_backEnd;
    std::optional<Engine::Task<>> m_giving;  // What was paid outside of a purchase.
    std::optional<Engine::Task<>> m_closing; // Receipts.
};

} // namespace Game
