#include "packages/store/StoreManager.h"

#include "engine/async/FrameLoop.h"
#include "packages/core/application/Application.h"
#include "packages/core/logging/Log.h"
#include "packages/orvane/services/TimeService.h"
#include "packages/store/IAPManager.h"
#include "packages/store/LogID.h"
#include "packages/store/ProductCatalogue.h"

namespace Store
{

using Core::Log;

namespace
{

// After failures in a row, in seconds: 0, 30, 60, 120, 240, 480, 960, 600, 600...
int NextDelay(int delay)
{
    constexpr int First = 30;
    constexpr int Usual = 600;
    return delay <= 0 ? First : delay < Usual ? 2 * delay : Usual;
}

} // namespace

StoreManager::StoreManager(ProductCatalogue& catalogue, IAPManager& iapManager)
    : m_catalogue(catalogue),
      m_iapManager(iapManager)
{
    m_catalogue.CatalogueUpdated.Add(
        [this]
        {
            m_needsPrices = true;
            ApplySales();
        });
    m_iapManager.ProductInformationRequestSucceeded.Add(
        [this]
        {
            m_hasPrices = true;
            StoreUpdated.Raise();
        });
    m_iapManager.ProductInformationRequestFailed.Add(
        [this](const std::string& error)
        {
            Log::Error(LogID::STORE, "StoreManager: OnProductInfoRequestFailed() error: {0}", error);
            m_hasPrices = false;
        });
    Core::Application::ApplicationPaused().Add(
        [this](bool paused)
        {
            if (!paused)
                m_needsPrices = true; // What was to be paid elsewhere may be paid now.
        });
    KeepPrices().Forget();
    EndSales().Forget();
}

// ---- Prices ---------------------------------------------------------------------------------------------------------

Engine::Task<> StoreManager::KeepPrices()
{
    constexpr double SecondsToAnswer = 30;
    int retrySecondsDelay = 0;
    while (true)
    {
        co_await Engine::Until([this] { return m_needsPrices && m_iapManager.StoreReady(); });
        m_needsPrices = false;
        m_hasPrices.reset();
        m_iapManager.RequestInfoForProducts();
        co_await Engine::Until([this] { return m_hasPrices.has_value(); }, SecondsToAnswer);
        if (m_hasPrices.value_or(false))
        {
            retrySecondsDelay = 0;
            continue;
        }
        m_needsPrices = true;
        Log::Info(LogID::STORE, "StoreManager: RetryProductInfoOnFail()");
        co_await Engine::Delay(float(retrySecondsDelay));
        retrySecondsDelay = NextDelay(retrySecondsDelay);
    }
}

// ---- Sales ----------------------------------------------------------------------------------------------------------

void StoreManager::SetSales(std::vector<SaleInformation> sales)
{
    for (const SaleInformation& sale : sales)
        if (std::ranges::count(m_sales, sale.m_name, &SaleInformation::m_name) == 0)
            Log::Info(LogID::STORE, "StoreManager: Enabling Sale - {0}", sale.m_name);
    std::ranges::stable_sort(sales, std::ranges::greater(), &SaleInformation::m_priority);
    m_sales = std::move(sales);
    ApplySales();
}

Engine::Task<> StoreManager::EndSales()
{
    constexpr float SecondsBetweenLooks = 60;
    while (true)
    {
        co_await Engine::DelayRealtime(SecondsBetweenLooks);
        if (!m_sales.empty())
            ApplySales();
    }
}

void StoreManager::ApplySales()
{
    const Engine::DateTime now = Orvane::TimeService::ComputedCurrentServerTime();
    for (const auto& product : m_catalogue.Products())
    {
        const auto sale = std::ranges::find_if(
            m_sales,
            [&](const SaleInformation& each)
            {
                return each.m_expires >= now && product->FindPurchasing(each.m_name) &&
                       std::ranges::count(each.m_productsIdentifiers, product->Identifier()) > 0;
            });
        product->SetSale(sale != m_sales.end() ? sale->m_name : "");
    }
    StoreUpdated.Raise();
}

} // namespace Store
