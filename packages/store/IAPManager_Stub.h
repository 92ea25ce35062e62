#pragma once

#include "packages/store/IAPManager.h"
#include "packages/store/ProductCatalogue.h"

namespace Store
{

// A shop without a phone, for tests: whatever is asked succeeds at once. It has no prices, and thinks that the player
// has all that can be had for good.
class IAPManager_Stub : public IAPManager
{
public:
    // Has to outlive it.
    explicit IAPManager_Stub(const ProductCatalogue& catalogue) : m_catalogue(catalogue) {}

    void Init() override {}
    bool StoreReady() const override { return true; }
    void RequestInfoForProducts() override { ProductInformationRequestSucceeded.Raise(); }

    bool PurchaseProduct(StoreProduct& product) override
    {
        const Purchasing* option = product.PurchaseInformation();
        PurchaseSucceeded.Raise({.m_product = &product, .m_productIdentifier = option ? option->m_googlePlay : ""});
        return true;
    }
    void RestorePurchases() override
    {
        for (const auto& product : m_catalogue.Products())
            if (!product->Consumable())
                PurchaseSucceeded.Raise({.m_product = product.get()});
        RestorePurchasesFinished.Raise();
    }
    void FinishTransaction(const Transaction& transaction) override { PurchaseFinished.Raise(transaction); }

private:
    const ProductCatalogue& m_catalogue;
};

} // namespace Store
