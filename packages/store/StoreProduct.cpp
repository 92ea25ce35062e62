#include "packages/store/StoreProduct.h"

#include "engine/json/JSON.h"
#include "engine/objects/Values.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/ForeignJson.h"
#include "packages/store/LogID.h"
#include "packages/store/Transaction.h"

namespace Store
{

using Engine::JsonDictionary;

namespace
{

// Where a product's definition is kept.
constexpr std::string_view IdentifierKey = "i";
constexpr std::string_view DefinitionKey = "df";

std::string ToText(const Engine::JsonValue& value)
{
    const auto* text = value.As<std::string>();
    return text ? *text : Engine::JSON::Serialise(value);
}

} // namespace

// ---- Prices ---------------------------------------------------------------------------------------------------------

double PurchaseInformation::GetPrice(bool includeDiscount) const
{
    constexpr double Millionth = 1'000'000;
    return double(includeDiscount && GetDiscounted() ? m_introductoryPriceMicros : m_priceMicros) / Millionth;
}

void PurchaseInformation::Visit(Engine::Archive& archive)
{
    archive.Field("title", m_title);
    archive.Field("description", m_description);
    archive.Field("subscriptionPeriod", m_subscriptionPeriod);
    archive.Field("freeTrialPeriod", m_freeTrialPeriod);
    archive.Field("price", m_price);
    archive.Field("introductoryPrice", m_introductoryPrice);
    archive.Field("price_currency_code", m_currencyCode);
    archive.Field("price_amount_micros", m_priceMicros);
    archive.Field("introductoryPriceAmountMicros", m_introductoryPriceMicros);
}

const PurchaseInformation* Transaction::FindPurchaseInformation() const
{
    if (m_product)
        for (const Purchasing& option : m_product->ProductPurchasing())
            if (option.m_googlePlay == m_productIdentifier && option.m_pricing)
                return &*option.m_pricing;
    return nullptr;
}

JsonDictionary Transaction::ToDictionary() const
{
    JsonDictionary dictionary{
        {"Product", m_product ? m_product->Identifier() : ""},
        {"Receipt", m_receipt},
        {"TransactionId", m_transactionId},
        {"ProductIdentifier", m_productIdentifier}};
    if (!m_purchaseToken.empty())
    {
        dictionary["Signature"] = m_signature;
        dictionary["PurchaseData"] = m_receipt;
        dictionary["PurchaseToken"] = m_purchaseToken;
    }
    return dictionary;
}

// ---- Definitions ----------------------------------------------------------------------------------------------------

std::optional<ProductDefinition> ProductDefinition::Read(const JsonDictionary& data)
{
    const auto* identifier = data.Find<std::string>("identifier");
    const auto* category = data.Find<std::string>("category");
    const auto* description = data.Find<std::string>("description");
    const auto consumable = data.Find<bool>("consumable");
    if (!identifier || !category || !description || !consumable)
        return std::nullopt;

    ProductDefinition product{*identifier, *category, *description, *consumable, data.Get<bool>("subscription")};
    if (const auto* options = data.Find<Engine::JsonList>("purchaseInformation"))
        for (const Engine::JsonValue& item : *options)
            if (const auto* option = item.As<JsonDictionary>())
                product.m_purchasing.push_back(
                    {option->Get<std::string>("name"), option->Get<std::string>("GooglePlay")});
    if (const auto* properties = data.Find<JsonDictionary>("properties"))
        for (const auto& [name, value] : *properties)
            product.m_properties[name] = ToText(value);
    product.m_defaultPurchasing = data.Get<std::string>("defaultPurchasing");
    product.m_isFormer = data.Get<std::string>("class") == Former;
    product.m_text = Engine::JSON::Serialise(data);

    // Or it would cost nothing.
    if (!product.m_purchasing.empty() &&
        std::ranges::count(product.m_purchasing, product.m_defaultPurchasing, &Purchasing::m_name) == 0)
        return std::nullopt;
    return product;
}

void StoreProduct::Load(ProductDefinition definition)
{
    for (Purchasing& option : definition.m_purchasing)
        for (Purchasing& known : m_definition.m_purchasing)
            if (known.m_googlePlay == option.m_googlePlay)
                option.m_pricing = known.m_pricing;
    m_definition = std::move(definition);
    const auto state = State(true);
    state->SetString(IdentifierKey, Identifier());
    state->SetString(DefinitionKey, m_definition.m_text);
}

bool StoreProduct::LoadSaved()
{
    const auto state = State(false);
    if (!state)
        return false;
    const Engine::JsonValue saved = Core::ReadForeignJson(state->GetString(DefinitionKey, ""));
    const auto* data = saved.As<JsonDictionary>();
    auto definition = data ? ProductDefinition::Read(*data) : std::nullopt;
    if (!definition || definition->m_identifier != Identifier())
        return false;
    m_definition = *std::move(definition);
    return true;
}

JsonDictionary StoreProduct::Save() const
{
    Engine::JsonValue definition = Core::ReadForeignJson(m_definition.m_text);
    auto* data = definition.As<JsonDictionary>();
    return data ? std::move(*data) : JsonDictionary();
}

std::string StoreProduct::Property(std::string_view name) const
{
    const auto found = m_definition.m_properties.find(name);
    return found != m_definition.m_properties.end() ? found->second : "";
}

const Purchasing* StoreProduct::FindPurchasing(std::string_view name) const
{
    const auto found = std::ranges::find(m_definition.m_purchasing, name, &Purchasing::m_name);
    return found != m_definition.m_purchasing.end() ? &*found : nullptr;
}

const Purchasing* StoreProduct::PurchaseInformation() const
{
    const Purchasing* sale = m_sale.empty() ? nullptr : FindPurchasing(m_sale);
    return sale ? sale : DefaultPurchaseInformation();
}

// ---- State ----------------------------------------------------------------------------------------------------------

// Looked up each time, since another save may have taken the place of the last one.
std::shared_ptr<Core::KVSDictionary> StoreProduct::State(bool createIfDoesntExist) const
{
    const auto store = Core::DefaultSave::Instance().GetDictionary(StoreDictionaryKey, createIfDoesntExist);
    return store ? store->GetDictionary(std::string(StateKeyPrefix) + Identifier(), createIfDoesntExist) : nullptr;
}

bool StoreProduct::GetFlag(std::string_view key, bool defaultValue) const
{
    const auto state = State(false);
    return state ? state->GetBool(key, defaultValue) : defaultValue;
}

void StoreProduct::SetFlag(std::string_view key, bool value)
{
    State(true)->SetBool(key, value);
}

void StoreProduct::OnPurchased()
{
    const bool isNews = !Purchased();
    SetFlag(PurchasedKey, true);
    if (isNews)
        Core::Log::Info(LogID::STORE, "StoreProduct: Purchased - {0}", *this);
}

std::string ToText(const StoreProduct& product)
{
    const auto name = [](const Purchasing* option) { return option ? std::string_view(option->m_name) : ""; };
    std::string options;
    for (const Purchasing& option : product.ProductPurchasing())
        options.append(options.empty() ? "" : ", ").append(option.m_name);
    return Engine::Format(
        "[StoreProduct: Identifier={0}, Category={1}, Description={2}, Consumable={3}, ProductPurchasing={4}, "
        "Purchased={5}, New={6}, Discontinued={7}, PurchaseInformation={8}, DefaultPurchaseInformation={9}, Sale={10}, "
        "Subscription={11}]",
        product.Identifier(), product.Category(), product.Description(), product.Consumable(), options,
        product.Purchased(), product.New(), product.Discontinued(), name(product.PurchaseInformation()),
        name(product.DefaultPurchaseInformation()), product.Sale(), product.Subscription());
}

} // namespace Store
