#include "engine/application/Application.h"
#include "engine/scenes/AssetSource.h"
#include "game/customization/CustomizationUtils.h"
#include "game/customization/VisualDataManager.h"
#include "game/profile/RIROSave.h"

#include <gmock/gmock.h>

using namespace Game;
using namespace Game::CustomizationUtils;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

// Over the items and settings that the game comes with.
class CustomizationUtilsTest : public testing::Test
{
protected:
    static constexpr Customization Marble = {CustomizationType::Balls, 0}; // Common
    static constexpr Customization Disco = {CustomizationType::Balls, 3};  // Rare: 20 copies
    static constexpr Customization Ribbon = {CustomizationType::Trails, 3};
    static constexpr Customization Waves = {CustomizationType::Flags, 2};
    static constexpr Customization Wow = {CustomizationType::Emotes, 1};
    static constexpr Customization Default = {CustomizationType::Balls, Customization::DEFAULT_ID};
    static constexpr Customization Unknown = {CustomizationType::Balls, 99}; // From another version of the game.

    Engine::Application m_application{{.m_assets = Engine::OpenContent()}};
    Engine::Context::Scope m_current{m_application.GetContext()};
};

} // namespace

TEST_F(CustomizationUtilsTest, EnoughCopiesUnlockAnItem)
{
    std::string consumed;
    DuplicatesConsumed().Add([&consumed](const std::string& item, int owned)
                             { consumed = item + Engine::Format(" {0}", owned); });

    EXPECT_FALSE(AddDuplicates(Disco, 19));
    EXPECT_EQ(GetCurrentDuplicatesForCustomization(Disco), 19);
    EXPECT_FALSE(IsCustomizationUnlocked(Disco));
    EXPECT_TRUE(AddDuplicates(Disco, 4));
    EXPECT_EQ(GetCurrentDuplicatesForCustomization(Disco), 0);
    EXPECT_TRUE(IsCustomizationUnlocked(Disco));
    EXPECT_EQ(consumed, "Parts~Balls~Rare~Disco 19");
    EXPECT_THAT(GetNewCustomizations(), ElementsAre(Disco));

    for (const Customization& item : {Disco, Marble, Wow, Default})
    {
        EXPECT_FALSE(AddDuplicates(item, 100));
        EXPECT_EQ(GetCurrentDuplicatesForCustomization(item), 0);
    }
    EXPECT_FALSE(AddDuplicates(Unknown, 100));
    EXPECT_FALSE(IsCustomizationUnlocked(Unknown));
}

TEST_F(CustomizationUtilsTest, NewItemsAreAnnouncedAndLookedAt)
{
    for (const Customization& item : {Waves, Ribbon, Disco, Disco, Wow, Default})
        UnlockCustomization(item);
    EXPECT_THAT(GetNewCustomizations(), ElementsAre(Disco, Ribbon, Waves));
    EXPECT_EQ(UnlockedCustomizationsCount(), 3);

    EXPECT_TRUE(RemoveUnseenCustomization(Ribbon));
    EXPECT_FALSE(RemoveUnseenCustomization(Ribbon));
    EXPECT_THAT(GetAllUnseenCustomizations(), ElementsAre(Disco, Waves));
    ClearUnseenCustomization();
    ClearNewCustomizations();
    UnlockCustomization(Disco); // Once more, with an offer.
    EXPECT_THAT(GetAllUnseenCustomizations(), IsEmpty());
    EXPECT_THAT(GetNewCustomizations(), IsEmpty());

    LockCustomization(Disco);
    EXPECT_FALSE(IsCustomizationUnlocked(Disco));
}

TEST_F(CustomizationUtilsTest, OffersWhatThePlayerLacks)
{
    const auto count = [] { return GetAcquirableCustomizationsByType().at(CustomizationType::Balls).size(); };
    const std::vector<const AVisualDefinition*> balls =
        VisualDataManager::Instance()->Get<BallVisualDatabase>().GetDefinitions(false);
    const auto rare = std::size_t(std::ranges::count_if(
        balls, [](const AVisualDefinition* ball) { return ball->m_rarity > CustomizationRarity::Common; }));
    EXPECT_EQ(count(), rare);
    UnlockCustomization(Disco);
    EXPECT_EQ(count(), rare - 1);
    EXPECT_THAT(GetAcquirableCustomizationsByType().at(CustomizationType::Emotes), IsEmpty());

    const auto byRarity = GetAcquirableCustomizationsByRarity();
    EXPECT_EQ(byRarity.size(), 4U);
    EXPECT_THAT(byRarity.at(CustomizationRarity::Rare), testing::Contains(Disco));
}

TEST_F(CustomizationUtilsTest, CopiesCountAgainWhenTheNumbersChange)
{
    RIROSave::SetDuplicates(Disco, 20);
    RIROSave::SetDuplicates(Unknown, 1000);
    VerifyDuplicateCounts();
    EXPECT_TRUE(IsCustomizationUnlocked(Disco));
    EXPECT_THAT(GetAllUnseenCustomizations(), ElementsAre(Disco));
    EXPECT_THAT(GetNewCustomizations(), IsEmpty());
}

TEST_F(CustomizationUtilsTest, WhatAnotherVersionKnowsStaysInTheProfileAlone)
{
    UnlockCustomization(Disco);
    UnlockCustomization(Unknown);
    EquipCustomization(Unknown);
    EXPECT_TRUE(IsCustomizationEquipped(Default));
    EXPECT_THAT(GetNewCustomizations(), ElementsAre(Disco));
    EXPECT_THAT(GetAllUnseenCustomizations(), ElementsAre(Disco));
    EXPECT_THAT(GetUnseenCustomizationForType(CustomizationType::Balls), ElementsAre(Disco.m_id));

    RemoveUnseenCustomization(Disco);
    EXPECT_EQ(RIROSave::CustomizationBallID.Get(), Unknown.m_id);
    EXPECT_THAT(RIROSave::BallsOwned.Get(), ElementsAre(Disco.m_id, Unknown.m_id));
    EXPECT_THAT(RIROSave::UnseenBalls.Get(), ElementsAre(Unknown.m_id));
}

TEST_F(CustomizationUtilsTest, WearsOneItemOfEachType)
{
    EXPECT_TRUE(IsCustomizationEquipped(Default));
    EquipCustomization(Disco);
    EquipCustomization(Wow);
    EXPECT_EQ(EquippedCustomizationID(CustomizationType::Balls), Disco.m_id);
    EXPECT_FALSE(IsCustomizationEquipped(Default));
    EXPECT_FALSE(IsCustomizationEquipped(Wow));
    EXPECT_THROW(IsCustomizationEquipped({CustomizationType(5), 0}), std::out_of_range);
}
