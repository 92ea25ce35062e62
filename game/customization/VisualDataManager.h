#pragma once

#include "game/customization/VisualDatabases.h"
#include "packages/assetbundles/AssetBundlePreloadScope.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"
#include "packages/core/singletons/Singleton.h"

#include <tuple>

namespace Game
{

struct PrizeInstance;

// The icons of prizes that are no cosmetic items.
class IIconVisuals
{
public:
    virtual ~IIconVisuals() = default;
    // Null when the prize has none.
    virtual Engine::Sprite*
    GetSpriteFromPrizeType(PrizeType prizeType, std::int32_t prizeData, std::int32_t prizeSecondaryData) const = 0;
};

// Has the cosmetic items of every kind, and from the game's start on holds the asset bundle with their art.
class VisualDataManager : public Core::Singleton<VisualDataManager>, public Core::ISingletonInitialiser<>
{
public:
    static constexpr std::string_view AssetBundleName = "customisation";

    template<class Database>
    const Database& Get() const
    {
        return *std::get<Engine::Ref<Database>>(m_databases);
    }
    const AVisualDatabase& GetCustomisationDatabase(CustomizationType type) const;

    // The item's icon, or none when it can't be loaded. An unknown item is an error.
    Engine::Task<Engine::Sprite*> GetSpriteForCustomisation(CustomizationType type, std::int32_t id) const;
    // Coins that replace an item are shown as the item first, and as coins in their final state.
    Engine::Task<Engine::Sprite*> GetSpriteForPrize(PrizeInstance prize, bool finalState) const;

    void OnWake() override;
    void OnDestroy() override;
    Engine::Task<bool> Initialise() override;

    const IIconVisuals* m_iconVisuals = nullptr; // Without it, only cosmetic items have icons.

private:
    std::tuple<
        Engine::Ref<BallVisualDatabase>, Engine::Ref<FlagVisualDatabase>, Engine::Ref<BallTrailVisualDatabase>,
        Engine::Ref<GoalVFXVisualDatabase>, Engine::Ref<EmoteVisualDatabase>>
        m_databases;
    AssetBundles::AssetBundlePreloadScope m_preloadScope{std::string(AssetBundleName)};
};

} // namespace Game
