#pragma once

#include "engine/async/Task.h"
#include "engine/events/Event.h"
#include "engine/time/DateTime.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Store
{

class IAPManager;
class ProductCatalogue;

// For a while, some products are bought in another way: as their option of the sale's name says.
struct SaleInformation
{
    std::string m_name;
    std::int64_t m_priority = 0; // Among sales of the same product.
    Engine::DateTime m_expires;
    std::vector<std::string> m_productsIdentifiers = {};
};

// Keeps the catalogue's prices up to date: those that the phone's shop asks, and which of them count.
class StoreManager
{
public:
    // Both have to outlive the application.
    StoreManager(ProductCatalogue& catalogue, IAPManager& iapManager);

    // In place of all sales so far. Of several with the same priority, the first counts.
    void SetSales(std::vector<SaleInformation> sales);

    Engine::Event<> StoreUpdated;

private:
    Engine::Task<> KeepPrices();
    Engine::Task<> EndSales();
    void ApplySales();

    ProductCatalogue& m_catalogue;
    IAPManager& m_iapManager;
    bool m_needsPrices = false;
    std::optional<bool> m_hasPrices;      // The shop's last answer.
    std::vector<SaleInformation> m_sales; // Also those that are over: the clock may have been wrong.
};

} // namespace Store
