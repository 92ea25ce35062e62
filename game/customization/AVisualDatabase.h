#pragma once

#include "engine/objects/Asset.h"
#include "game/utils/Enumerations.h"
#include "packages/assetbundles/BundleResourceField.h"

#include <vector>

namespace Game
{

// What every kind of cosmetic item has. Its art lies in asset bundles, and is loaded by those who show it.
struct AVisualDefinition
{
    CustomizationType m_type; // The kind's own.
    std::int32_t m_id = -2;   // Unique within the kind.
    std::string m_name;
    bool m_available = true; // Whether it is offered to players and worn by bots.
    CustomizationRarity m_rarity = CustomizationRarity::Common;
    AssetBundles::SpriteResourceField m_iconResource;

    // Made up from the other values when it has none.
    std::string Name() const;

    void Visit(Engine::Archive& archive);

protected:
    explicit AVisualDefinition(CustomizationType type) : m_type(type) {}
};

// All cosmetic items of one kind, in the order in which they are shown.
class AVisualDatabase : public Engine::Asset
{
public:
    virtual std::size_t Count() const = 0;
    virtual const AVisualDefinition& GetAtIndex(std::size_t index) const = 0;
    // What players have who never chose. It needn't be in the list.
    virtual const AVisualDefinition& Default() const = 0;

    // The default for -1; null for an unknown id.
    const AVisualDefinition* GetFromID(std::int32_t id) const;
    // Those that are available, or all.
    std::vector<const AVisualDefinition*> GetDefinitions(bool showHidden) const;

    // What a bot wears: every peer picks the same id by the same seed. Rare items come less often; when there are none
    // of a rarity, the next lower one takes its place, and the default item, -1, in the end.
    std::int32_t GetRarityWeightedRandomIDFromSeed(std::uint32_t seed) const;
    // All items alike. The list mustn't be empty.
    std::int32_t GetRandomIDFromSeed(std::uint32_t seed) const;

    // Lets developers see the application's unavailable items everywhere.
    static bool& HiddenElementsVisible();
};

} // namespace Game
