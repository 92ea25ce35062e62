#pragma once

#include "engine/events/Event.h"
#include "packages/store/StoreProduct.h"

namespace Store
{

// All that can be bought, or could once. The back-end's list counts; until it comes, the one of the last time, and for
// what nobody has ever told of, the application's own.
class ProductCatalogue
{
public:
    static constexpr int Version = 1;

    enum class CatalogueState
    {
        Defaults, // The application's own.
        Cached,   // Of an earlier run.
        Latest    // The back-end's.
    };
    CatalogueState State() const { return m_state; }

    Engine::Event<> CatalogueUpdated;
    // It stays as it was.
    Engine::Event<> CatalogueUpdateFailed;

    // Takes what the save knows, and the rest out of the application's own list.
    void LoadSaved(const Engine::JsonDictionary& ownList = {});
    // Takes the back-end's list:
    //
    //     {"version": 1, "products": [{"identifier": "coin_pack_1", ...}]}
    //
    // Products that it doesn't name are no longer sold, nor those with a fault. What is no such list changes nothing:
    // false.
    bool Load(const Engine::JsonDictionary* catalogueDefinition);
    // In that form, with all that is known.
    Engine::JsonDictionary Export() const;
    // Has the save forget all products, and which of them the player has. Those here stay until the next start.
    static void RestoreDefaults();

    // Products stay where they are as long as the catalogue. Null for one that it doesn't know.
    StoreProduct* FindProduct(std::string_view identifier) const;
    // By any of the names that the phone's shop has for it: a sale may be over before its order arrives.
    StoreProduct* GetProductFromPurchaseProductIdentifier(std::string_view productIdentifier) const;
    const std::vector<std::unique_ptr<StoreProduct>>& Products() const { return m_products; }

private:
    StoreProduct& FindOrAdd(const std::string& identifier);

    std::vector<std::unique_ptr<StoreProduct>> m_products;
    CatalogueState m_state = CatalogueState::Defaults;
};

} // namespace Store
