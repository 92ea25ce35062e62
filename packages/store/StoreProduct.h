#pragma once

#include "engine/json/JsonValue.h"
#include "engine/objects/Archive.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Core
{
class KVSDictionary;
} // namespace Core

namespace Store
{

// What the phone's shop has told of a product. There may be a lower price for a while, the introductory one.
class PurchaseInformation
{
public:
    // In the player's language.
    const std::string& Title() const { return m_title; }
    const std::string& Description() const { return m_description; }
    // Of subscriptions, as ISO 8601 writes them: "P1M". Empty when there is none.
    const std::string& SubscriptionPeriod() const { return m_subscriptionPeriod; }
    const std::string& FreeTrialPeriod() const { return m_freeTrialPeriod; }

    // In the currency's unit.
    double GetPrice(bool includeDiscount) const;
    // As people in the player's country write it.
    const std::string& GetLocalisedPrice(bool includeDiscount) const
    {
        return includeDiscount && GetDiscounted() ? m_introductoryPrice : m_price;
    }
    const std::string& GetCurrencyCode() const { return m_currencyCode; }
    bool GetDiscounted() const { return !m_introductoryPrice.empty(); }

    void Visit(Engine::Archive& archive);

private:
    std::string m_title;
    std::string m_description;
    std::string m_subscriptionPeriod;
    std::string m_freeTrialPeriod;
    std::string m_price;
    std::string m_introductoryPrice;
    std::string m_currencyCode;
    std::int64_t m_priceMicros = 0; // Millionths.
    std::int64_t m_introductoryPriceMicros = 0;
};

// One way to buy a product. Besides the usual one there may be others, which count while a sale of their name is on.
struct Purchasing
{
    std::string m_name;
    std::string m_googlePlay; // What the phone's shop calls it.
    std::optional<PurchaseInformation> m_pricing = {};
};

// What the back-end tells of a product.
struct ProductDefinition
{
    // None when anything is missing that a product can't do without.
    static std::optional<ProductDefinition> Read(const Engine::JsonDictionary& data);

    // The class of what is no longer sold. Those who have ordered it still get it.
    static constexpr std::string_view Former = "FormerProduct";

    std::string m_identifier;
    std::string m_category;
    std::string m_description; // For developers.
    bool m_consumable = false; // It is used up, and may be bought again.
    bool m_subscription = false;
    std::vector<Purchasing> m_purchasing = {};
    std::string m_defaultPurchasing = {}; // The name of the usual one.
    std::map<std::string, std::string, std::less<>> m_properties = {};
    bool m_isFormer = false;
    std::string m_text = {}; // All of it, as it was written.
};

// Something that can be bought. What is known of it is in the save: its last definition, whether it is still sold, and
// whether the player has it for good.
class StoreProduct
{
public:
    static constexpr std::string_view StoreDictionaryKey = "qz.store";
    static constexpr std::string_view StateKeyPrefix = "st:p:";

    explicit StoreProduct(std::string identifier) { m_definition.m_identifier = std::move(identifier); }
    explicit StoreProduct(ProductDefinition definition) : m_definition(std::move(definition)) {}
    StoreProduct(const StoreProduct&) = delete;
    StoreProduct& operator=(const StoreProduct&) = delete;

    // Prices that are known stay.
    void Load(ProductDefinition definition);
    // What it was loaded from.
    Engine::JsonDictionary Save() const;
    // As it was loaded last, in this or an earlier run. False when it never was.
    bool LoadSaved();

    const std::string& Identifier() const { return m_definition.m_identifier; }
    const std::string& Category() const { return m_definition.m_category; }
    const std::string& Description() const { return m_definition.m_description; }
    bool Consumable() const { return m_definition.m_consumable; }
    bool Subscription() const { return m_definition.m_subscription; }
    // Empty when there is none of that name.
    std::string Property(std::string_view name) const;

    std::vector<Purchasing>& ProductPurchasing() { return m_definition.m_purchasing; }
    const std::vector<Purchasing>& ProductPurchasing() const { return m_definition.m_purchasing; }
    // How it is bought now, and how when there is no sale. Null for what is free.
    const Purchasing* PurchaseInformation() const;
    const Purchasing* DefaultPurchaseInformation() const { return FindPurchasing(m_definition.m_defaultPurchasing); }
    const Purchasing* FindPurchasing(std::string_view name) const;

    // The name of the sale that counts for it now; empty for none.
    const std::string& Sale() const { return m_sale; }
    void SetSale(std::string name) { m_sale = std::move(name); }
    bool OnSale() const { return PurchaseInformation() != DefaultPurchaseInformation(); }

    // Whether it is still sold.
    bool Enabled() const { return GetFlag(EnabledKey, true); }
    void SetEnabled(bool enabled) { SetFlag(EnabledKey, enabled); }
    // Whether the player has it for good; never what is used up.
    bool Purchased() const { return !Consumable() && GetFlag(PurchasedKey, false); }
    void OnPurchased();
    // For shops that point out what is new, or what will soon be gone. Each product is new until they say otherwise.
    bool New() const { return GetFlag(NewKey, true); }
    void SetNew(bool isNew) { SetFlag(NewKey, isNew); }
    bool Discontinued() const { return GetFlag(DiscontinuedKey, false); }
    void SetDiscontinued(bool discontinued) { SetFlag(DiscontinuedKey, discontinued); }

private:
    // Where the state is kept.
    static constexpr std::string_view EnabledKey = "e";
    static constexpr std::string_view PurchasedKey = "p";
    static constexpr std::string_view NewKey = "n";
    static constexpr std::string_view DiscontinuedKey = "d";

    bool GetFlag(std::string_view key, bool defaultValue) const;
    void SetFlag(std::string_view key, bool value);
    std::shared_ptr<Core::KVSDictionary> State(bool createIfDoesntExist) const;

    ProductDefinition m_definition;
    std::string m_sale;
};

// For the log.
std::string ToText(const StoreProduct& product);

} // namespace Store
