#pragma once

#include "engine/objects/Archive.h"

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Phones
{

// What the shop sells, as its list says it.
struct ShopProduct
{
    std::string m_id;
    std::string m_title;
    std::string m_description;
    double m_dollars = 0; // Other countries' prices follow from it.
    bool m_isSubscription = false;

    void Visit(Engine::Archive& archive);
};

struct Price
{
    std::string m_text;        // As people in that country write it: "4,99 €".
    std::string m_currency;    // "EUR"
    std::int64_t m_micros = 0; // Millionths of the currency's unit.
};

// Rounded as shops do it. The country is that of the phone ("DE"); those without a currency here pay in dollars.
Price PriceIn(std::string_view country, double dollars);

class PriceList
{
public:
    explicit PriceList(std::filesystem::path file) : m_file(std::move(file)) {}

    // None for what the shop doesn't sell.
    std::optional<ShopProduct> Find(std::string_view id);
    const std::vector<ShopProduct>& All();

private:
    std::filesystem::path m_file;
    std::optional<std::vector<ShopProduct>> m_products; // Read when somebody asks.
};

} // namespace Phones
