#include "services/backend/calls/SoldProducts.h"

#include "engine/json/JSON.h"

#include <set>

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::JsonValue;

namespace
{

constexpr const char* Ways = "purchaseInformation";

void AddFormer(JsonList& products, const std::string& name, JsonDictionary definition)
{
    const auto identifier = definition.Get<std::string>("identifier");
    auto product = std::ranges::find(
        products, identifier, [](const JsonValue& other) { return AsObject(other).Get<std::string>("identifier"); });
    if (product == products.end())
    {
        definition["class"] = "FormerProduct";
        definition[Ways] = JsonList();
        definition["defaultPurchasing"] = "";
        product = products.insert(product, std::move(definition));
    }
    JsonDictionary& fields = *product->As<JsonDictionary>();
    auto ways = fields.Get<JsonList>(Ways);
    ways.push_back(JsonDictionary{{"name", ""}, {"GooglePlay", name}});
    fields[Ways] = std::move(ways);
}

} // namespace

JsonDictionary KeepSoldProducts(JsonDictionary catalogue, Database& database)
{
    database.Execute("CREATE TABLE IF NOT EXISTS sold_products (name TEXT PRIMARY KEY, definition TEXT NOT NULL)");
    auto products = catalogue.Get<JsonList>("products");
    std::set<std::string> names;
    for (const JsonValue& product : products)
        for (const JsonValue& way : AsObject(product).Get<JsonList>(Ways))
        {
            const auto name = AsObject(way).Get<std::string>("GooglePlay");
            const std::string definition = Engine::JSON::Serialise(product);
            // Whoever only reads finds it as it is.
            if (names.insert(name).second &&
                database.Find<std::string>("SELECT definition FROM sold_products WHERE name = ?", name) != definition)
                database.Execute(
                    "INSERT OR REPLACE INTO sold_products (name, definition) VALUES (?, ?)", name, definition);
        }
    for (const auto& [name, definition] :
         database.List<std::string, std::string>("SELECT name, definition FROM sold_products ORDER BY name"))
        if (!names.contains(name))
            AddFormer(products, name, AsObject(Engine::JSON::Deserialise(definition)));
    catalogue["products"] = std::move(products);
    return catalogue;
}

} // namespace Backend
