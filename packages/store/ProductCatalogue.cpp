#include "packages/store/ProductCatalogue.h"

#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/logging/Log.h"
#include "packages/store/LogID.h"

namespace Store
{

using Engine::JsonDictionary;

namespace
{

constexpr std::string_view KnownClasses[] = {"StoreProduct", ProductDefinition::Former};

// None when it is no list.
std::optional<std::vector<ProductDefinition>> ReadProducts(const JsonDictionary& catalogue)
{
    const auto* products = catalogue.Find<Engine::JsonList>("products");
    if (!products)
        return std::nullopt;
    std::vector<ProductDefinition> definitions;
    for (const Engine::JsonValue& item : *products)
    {
        const auto* data = item.As<JsonDictionary>();
        if (!data || !data->ContainsKey("identifier") ||
            std::ranges::count(KnownClasses, data->Get<std::string>("class", "StoreProduct")) == 0)
            continue; // For other versions of the game.
        if (auto definition = ProductDefinition::Read(*data))
            definitions.push_back(*std::move(definition));
        else
            Core::Log::Error(
                LogID::STORE, "ProductCatalogue: '{0}' is not as it should be", data->Get<std::string>("identifier"));
    }
    return definitions;
}

} // namespace

void ProductCatalogue::LoadSaved(const JsonDictionary& ownList)
{
    const auto store = Core::DefaultSave::Instance().GetDictionary(StoreProduct::StoreDictionaryKey, false);
    for (const std::string& key : store ? store->Keys() : std::vector<std::string>())
        if (key.starts_with(StoreProduct::StateKeyPrefix))
        {
            const std::string identifier = key.substr(StoreProduct::StateKeyPrefix.size());
            auto product = std::make_unique<StoreProduct>(identifier);
            if (FindProduct(identifier) || !product->LoadSaved())
                continue;
            m_products.push_back(std::move(product));
            m_state = std::max(m_state, CatalogueState::Cached);
        }
    auto own = ReadProducts(ownList);
    for (ProductDefinition& definition : own ? *own : std::vector<ProductDefinition>())
        if (!FindProduct(definition.m_identifier))
            m_products.push_back(std::make_unique<StoreProduct>(std::move(definition)));
    Core::Log::Info(LogID::STORE, "ProductCatalogue: Loaded");
    CatalogueUpdated.Raise();
}

bool ProductCatalogue::Load(const JsonDictionary* catalogueDefinition)
{
    const bool isOfVersion = catalogueDefinition && catalogueDefinition->Get<int>("version", Version) == Version;
    auto definitions = isOfVersion ? ReadProducts(*catalogueDefinition) : std::nullopt;
    if (!definitions)
    {
        Core::Log::Info(
            LogID::STORE, "ProductCatalogue: load failed, {0}",
            !catalogueDefinition ? "no catalogue definition"
            : !isOfVersion       ? "version mismatch - catalogue ignored"
                                 : "cant find products");
        CatalogueUpdateFailed.Raise();
        return false;
    }

    for (const auto& product : m_products)
        product->SetEnabled(false);
    for (ProductDefinition& definition : *definitions)
    {
        StoreProduct& product = FindOrAdd(definition.m_identifier);
        const bool isSold = !definition.m_isFormer;
        product.Load(std::move(definition));
        product.SetEnabled(isSold);
    }
    Core::DefaultSave::Instance().Save();
    m_state = CatalogueState::Latest;
    Core::Log::Info(LogID::STORE, "ProductCatalogue: Updated");
    CatalogueUpdated.Raise();
    return true;
}

JsonDictionary ProductCatalogue::Export() const
{
    Engine::JsonList products;
    for (const auto& product : m_products)
        products.push_back(product->Save());
    return {{"products", std::move(products)}, {"version", Version}};
}

void ProductCatalogue::RestoreDefaults()
{
    if (const auto store = Core::DefaultSave::Instance().GetDictionary(StoreProduct::StoreDictionaryKey, false))
        store->Clear();
}

StoreProduct& ProductCatalogue::FindOrAdd(const std::string& identifier)
{
    StoreProduct* product = FindProduct(identifier);
    return product ? *product : *m_products.emplace_back(std::make_unique<StoreProduct>(identifier));
}

StoreProduct* ProductCatalogue::FindProduct(std::string_view identifier) const
{
    const auto found = std::ranges::find(
        m_products, identifier, [](const auto& product) -> const std::string& { return product->Identifier(); });
    return found != m_products.end() ? found->get() : nullptr;
}

StoreProduct* ProductCatalogue::GetProductFromPurchaseProductIdentifier(std::string_view productIdentifier) const
{
    for (const auto& product : m_products)
        if (std::ranges::count(product->ProductPurchasing(), productIdentifier, &Purchasing::m_googlePlay) > 0)
            return product.get();
    return nullptr;
}

} // namespace Store
