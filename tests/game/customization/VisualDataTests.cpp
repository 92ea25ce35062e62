#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/scenes/Assets.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/VisualDataManager.h"
#include "packages/assetbundles/AssetBundleManager.h"

#include <gtest/gtest.h>

using namespace Game;

namespace
{

class VisualDataTest : public testing::Test
{
protected:
    template<class T>
    T Await(const Engine::Task<T>& task)
    {
        while (!task.IsComplete())
            m_application.Step();
        return task.Result();
    }

    Engine::Application m_application{{.m_assets = Engine::OpenContent()}};
    Engine::Context::Scope m_current{m_application.GetContext()};
};

class Database : public VisualDatabase<BallVisualDefinition>
{
public:
    Database& Add(std::int32_t id, CustomizationRarity rarity, bool isAvailable = true)
    {
        BallVisualDefinition& item = m_data.emplace_back();
        item.m_id = id;
        item.m_rarity = rarity;
        item.m_available = isAvailable;
        return *this;
    }
};

// Stands for all icons that don't belong to cosmetic items.
class Icons : public IIconVisuals
{
public:
    Engine::Sprite* GetSpriteFromPrizeType(PrizeType, std::int32_t, std::int32_t) const override { return m_icon; }
    Engine::Sprite* m_icon = &Engine::Asset::Create<Engine::Sprite>();
};

} // namespace

TEST_F(VisualDataTest, EveryPeerPicksTheSameItem)
{
    using enum CustomizationRarity;
    Database all;
    all.Add(10, Common)
        .Add(20, Uncommon)
        .Add(21, Uncommon)
        .Add(30, Rare)
        .Add(40, Epic)
        .Add(50, Legendary)
        .Add(70, Bundle);
    Database few;
    few.Add(10, Common).Add(20, Uncommon, false).Add(50, Legendary, false);
    EXPECT_EQ(all.GetRarityWeightedRandomIDFromSeed(0), 10);
    EXPECT_EQ(all.GetRarityWeightedRandomIDFromSeed(12345), 30); // Draws 19 of 25.

    std::map<std::int32_t, int> counts;
    for (std::uint32_t seed = 1; seed <= 25'000; ++seed)
    {
        ++counts[all.GetRarityWeightedRandomIDFromSeed(seed * 2654435761U)];
        EXPECT_EQ(few.GetRarityWeightedRandomIDFromSeed(seed), 10);
    }
    const std::map<std::int32_t, int> expected = {{10, 3000}, {20, 5000}, {21, 5000},
                                                  {30, 7000}, {40, 4000}, {50, 1000}};
    for (const auto& [id, count] : expected)
        EXPECT_NEAR(counts[id], count, 300) << id;
    EXPECT_EQ(counts.size(), expected.size());

    AVisualDatabase::HiddenElementsVisible() = true;
    EXPECT_EQ(few.GetRarityWeightedRandomIDFromSeed(12345), 20);
    EXPECT_EQ(Database().GetRarityWeightedRandomIDFromSeed(1), -1);
}

TEST_F(VisualDataTest, FindsItemsById)
{
    Database items;
    items.Add(3, CustomizationRarity::Rare);
    EXPECT_EQ(items.GetFromID(3)->Name(), "Balls~Rare~3");
    EXPECT_EQ(items.GetFromID(-1), &items.Default());
    EXPECT_EQ(items.GetFromID(4), nullptr);
}

TEST_F(VisualDataTest, ShowsPrizesAsWhatTheyAre)
{
    Engine::Device::Current().m_streamingAssetsFolder = Engine::BuiltFolder() / "streaming_assets";
    EXPECT_TRUE(Await(AssetBundles::AssetBundleManager::Initialise()));

    VisualDataManager& manager = *VisualDataManager::Instance();
    EXPECT_TRUE(Await(manager.Initialise()));
    const Icons icons;
    icons.m_icon->SetName("coin");
    manager.m_iconVisuals = &icons;

    const std::string pirate = "Bundles/customisation/Flags/Pirate";
    const std::tuple<PrizeInstance, bool, std::string> cases[] = {
        {{PrizeType::Customisation, int(CustomizationType::Flags), 3}, true, pirate},
        {{PrizeType::SoftCurrency, int(CustomizationType::Flags), 3}, false, pirate},
        {{PrizeType::SoftCurrency, int(CustomizationType::Flags), 3}, true, "coin"},
        {{PrizeType::SoftCurrency}, false, "coin"},
        {{PrizeType::Boost, int(BoostType::Speed), 3}, false, "coin"}};
    for (const auto& [prize, finalState, name] : cases)
    {
        const Engine::Sprite& sprite = *Await(manager.GetSpriteForPrize(prize, finalState));
        EXPECT_EQ(Engine::Assets::Current().PathOf(sprite).value_or(sprite.Name()), name);
    }
    EXPECT_THROW(Await(manager.GetSpriteForCustomisation(CustomizationType::Balls, 99)), std::invalid_argument);
    EXPECT_THROW(manager.GetCustomisationDatabase(CustomizationType(5)), std::out_of_range);
}
