#pragma once

#include "engine/async/Task.h"

#include <string_view>

namespace Orvane
{
class OrvaneManager;
} // namespace Orvane

namespace Store
{

class ProductCatalogue;

// Gets the catalogue from the back-end's settings.
class ProductCatalogueConfig
{
public:
    static constexpr std::string_view ProductCatalogueResourceName = "ProductCatalogue";

    // Both have to outlive it.
    ProductCatalogueConfig(ProductCatalogue& catalogue, Orvane::OrvaneManager& online)
        : m_catalogue(catalogue),
          m_online(online)
    {
    }

    // Asks once a minute until the back-end has answered. Calls meanwhile do nothing.
    Engine::Task<> Download();

private:
    Engine::Task<bool> HasAnswered() const;
    void LoadCatalogueFromResource();

    ProductCatalogue& m_catalogue;
    Orvane::OrvaneManager& m_online;
    bool m_isUnderWay = false;
};

} // namespace Store
