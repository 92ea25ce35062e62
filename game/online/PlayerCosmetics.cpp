#include "game/online/PlayerCosmetics.h"

#include "engine/text/Utf16.h"
#include "game/customization/VisualDataManager.h"
#include "game/online/RIROPlayer.h"
#include "game/utils/LogID.h"
#include "packages/assetbundles/AssetBundleManager.h"
#include "packages/assetbundles/BundleResourceFieldScope.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{

std::uint32_t HashText(std::u16string_view text)
{
    std::array<std::uint32_t, 2> hashes{5381, 5381}; // Of every other character.
    text = text.substr(0, text.find(u'\0'));
    for (std::size_t i = 0; i < text.size(); ++i)
        hashes[i % 2] = hashes[i % 2] * 33 ^ text[i];
    return hashes[0] + hashes[1] * 1566083941;
}

constexpr std::uint32_t Divide(std::uint32_t dividend, std::uint32_t divisor)
{
    return divisor == 0 ? 0 : dividend / divisor;
}

// Queues the asset of the player's item, or else of the default one, unless it is loaded.
template<class Definition, class T, class Owner>
void Queue(
    AssetBundles::BundleResourceFieldScope& scope, const VisualDatabase<Definition>& database, std::int32_t id,
    AssetBundles::BundleResourceField<T> Owner::*field, LoadedCosmetic<T>& loaded)
{
    const Definition* definition = database.GetFromID(id);
    const bool hasResource = definition && (definition->*field).IsValid();
    const AssetBundles::BundleResourceField<T>& resource = (hasResource ? *definition : database.Default()).*field;
    const std::int32_t hash = resource.GetHashCode();
    if (hash == loaded.m_hash)
        return;
    if (!resource.IsValid())
    {
        loaded = {}; // The item that was worn before may have had one.
        return;
    }
    scope.AddBundleResourceField(
        resource,
        [&loaded, hash](T* asset)
        {
            if (asset)
                loaded = {asset, hash};
        });
}

} // namespace

void PickBotCosmetics(RIROPlayer& bot, const VisualDataManager& visuals, std::uint32_t shuffleSeed)
{
    const std::u16string name = Engine::ToUtf16(bot.m_alias);
    const std::uint32_t seed = HashText(name) + shuffleSeed;
    std::array<std::uint32_t, 3> first{};
    std::copy_n(name.begin(), std::min(name.size(), first.size()), first.begin());

    const auto pick = [](const AVisualDatabase& database, std::uint32_t itemSeed)
    { return database.GetRarityWeightedRandomIDFromSeed(itemSeed); };
    bot.m_ballId = pick(visuals.Get<BallVisualDatabase>(), Divide(seed, first[0]));
    bot.m_ballTrailId = pick(visuals.Get<BallTrailVisualDatabase>(), seed * first[1]);
    bot.m_flagId = pick(visuals.Get<FlagVisualDatabase>(), seed * first[2]);
    bot.m_goalVfxId = pick(visuals.Get<GoalVFXVisualDatabase>(), Divide(seed, first[0] + first[1] + first[2]));
}

Engine::Task<> LoadAndCacheCosmetics(std::shared_ptr<RIROPlayer> player, const VisualDataManager& visuals)
{
    if (!AssetBundles::AssetBundleManager::Instance())
        co_return;
    const auto& goals = visuals.Get<GoalVFXVisualDatabase>();
    const auto& balls = visuals.Get<BallVisualDatabase>();
    const auto& flags = visuals.Get<FlagVisualDatabase>();

    AssetBundles::BundleResourceFieldScope scope;
    Queue(scope, goals, player->m_goalVfxId, &GoalVFXVisualDefinition::m_prefabResource, player->m_goalVfx);
    Queue(scope, balls, player->m_ballId, &BallVisualDefinition::m_iconResource, player->m_playerIcon);
    Queue(scope, flags, player->m_flagId, &FlagDefinition::m_textureResource, player->m_flagTexture);
    Queue(scope, flags, player->m_flagId, &FlagDefinition::m_materialResource, player->m_flagMaterial);
    Queue(scope, flags, player->m_flagId, &FlagDefinition::m_iconResource, player->m_flagIcon);
    co_await scope.LoadPendingBundleResourceFields();
    Core::Log::Info(LogID::CUSTOMIZATION, "Loaded Cached Cosmetics for Player {0}", player->m_orvaneId);
}

} // namespace Game
