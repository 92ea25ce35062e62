#include "game/customization/VisualDataManager.h"

#include "engine/scenes/Assets.h"
#include "game/customization/CustomizationExtensions.h"
#include "packages/assetbundles/BundleResourceFieldScope.h"

namespace Game
{

namespace
{

template<class Database>
void Load(Engine::Ref<Database>& database)
{
    const std::string_view name = Engine::Type::Of<Database>().ShortName();
    database = Engine::LoadResource<Database>("Cosmetics/" + std::string(name));
    if (!database)
        throw std::runtime_error("The application has no " + std::string(name));
}

} // namespace

void VisualDataManager::OnWake()
{
    BaseSingleton::OnWake();
    std::apply([](auto&... database) { (Load(database), ...); }, m_databases);
}

void VisualDataManager::OnDestroy()
{
    BaseSingleton::OnDestroy();
    m_preloadScope.UnloadAssetBundles();
}

Engine::Task<bool> VisualDataManager::Initialise()
{
    m_preloadScope.AddAssetBundle(std::string(AssetBundleName));
    co_await m_preloadScope.LoadAssetBundles();
    co_return true;
}

const AVisualDatabase& VisualDataManager::GetCustomisationDatabase(CustomizationType type) const
{
    switch (type)
    {
    case CustomizationType::Balls:
        return Get<BallVisualDatabase>();
    case CustomizationType::Flags:
        return Get<FlagVisualDatabase>();
    case CustomizationType::Trails:
        return Get<BallTrailVisualDatabase>();
    case CustomizationType::GoalVFX:
        return Get<GoalVFXVisualDatabase>();
    case CustomizationType::Emotes:
        return Get<EmoteVisualDatabase>();
    }
    throw std::out_of_range("There is no such type of cosmetic item");
}

Engine::Task<Engine::Sprite*>
VisualDataManager::GetSpriteForCustomisation(CustomizationType type, std::int32_t id) const
{
    const AVisualDefinition* definition = GetCustomisationDatabase(type).GetFromID(id);
    if (!definition)
        throw std::invalid_argument("There is no such cosmetic item");

    Engine::Sprite* icon = nullptr;
    AssetBundles::BundleResourceFieldScope scope;
    scope.AddBundleResourceField(definition->m_iconResource, [&icon](Engine::Sprite* loaded) { icon = loaded; });
    co_await scope.LoadPendingBundleResourceFields();
    co_return icon;
}

Engine::Task<Engine::Sprite*> VisualDataManager::GetSpriteForPrize(PrizeInstance prize, bool finalState) const
{
    const bool areCoins = prize.m_type == PrizeType::SoftCurrency;
    if (HasCustomization(prize) && !(areCoins && finalState))
    {
        const Customization item = GetCustomization(prize);
        co_return co_await GetSpriteForCustomisation(item.m_type, item.m_id);
    }
    co_return m_iconVisuals ? m_iconVisuals->GetSpriteFromPrizeType(prize.m_type, prize.m_data, prize.m_secondaryData)
                            : nullptr;
}

} // namespace Game
