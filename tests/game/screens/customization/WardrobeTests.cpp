#include "engine/objects/Instantiate.h"
#include "engine/scenes/Assets.h"
#include "engine/ui/graphics/UIImage.h"
#include "game/customization/CustomizationUtils.h"
#include "game/customization/VisualDataManager.h"
#include "game/interface/customization/CustomizationIconElement.h"
#include "game/interface/widgets/ButtonContentHandlers.h"
#include "game/profile/RIROSave.h"
#include "game/screens/customization/CustomizationScreen.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

namespace
{

using enum CustomizationType;

constexpr std::int32_t Checkers = 1;
constexpr std::int32_t Pirate = 3;
constexpr std::int32_t Dragon = 4;
constexpr std::int32_t Crown = 5;

class WardrobeTest : public ScreensTest
{
protected:
    WardrobeTest()
    {
        const VisualDataManager& visuals = Flow().Game().m_visuals;
        for (const AVisualDefinition* flag : visuals.GetCustomisationDatabase(Flags).GetDefinitions(true))
            LearnIcon(visuals, *flag);
        LearnIcon(visuals, visuals.GetCustomisationDatabase(Flags).Default());
    }

    void LearnIcon(const VisualDataManager& visuals, const AVisualDefinition& flag)
    {
        const Engine::Task<Engine::Sprite*> icon = visuals.GetSpriteForCustomisation(Flags, flag.m_id);
        while (!icon.IsComplete())
            Step();
        m_icons[icon.Result()] = flag.m_name;
    }

    void Open(const std::string& tab)
    {
        if (Active() != "Customization")
            Fire("Customization");
        Press(tab);
        Pass(1);
    }

    std::string Shown(const Engine::Component& part)
    {
        const auto* icon = part.GetGameObject().GetComponentInChildren<CustomizationIconElement>();
        const auto* image = icon ? icon->GetGameObject().GetComponentInChildren<Engine::UIImage>() : nullptr;
        const auto found = m_icons.find(image ? image->ActiveSprite() : nullptr);
        return found == m_icons.end() ? "" : found->second;
    }
    // The items of the open tab, as they lie there.
    static std::vector<RIROSuperToggle*> Cells()
    {
        const auto* grid = Engine::FindObject<UI::ScrollGrid>();
        std::vector<RIROSuperToggle*> cells;
        for (int i = grid->FirstVisibleObjIndex(); i <= grid->LastVisibleObjIndex(); ++i)
            cells.push_back(grid->GetVisibleObjectAtIndex(i)->GetComponent<RIROSuperToggle>());
        return cells;
    }
    std::string Items()
    {
        std::string names;
        for (const RIROSuperToggle* cell : Cells())
            names += Shown(*cell) + " ";
        return names;
    }
    void PressItem(std::string_view name)
    {
        for (RIROSuperToggle* cell : Cells())
        {
            Engine::PointerEventData press;
            if (Shown(*cell) == name)
                cell->OnPointerClick(press);
        }
        Step();
    }
    // As analytics hear of it, with a ! for what was put on as soon as the player had it.
    std::string TakeWorn()
    {
        std::string worn;
        for (const SentEvent& event : TakeEvents("Equip"))
            worn += (event.m_values.Get<std::string>("Action") == "Equip" ? "+" : "-") +
                    event.m_values.Get<std::string>("EquipmentName") +
                    (event.m_values.Get<std::string>("EquipFrom") == "Menu" ? " " : "! ");
        return worn;
    }
    std::map<const Engine::Sprite*, std::string> m_icons;

    // Empty without one.
    static std::string BadgeOf(std::string_view tab)
    {
        const auto* badge =
            Find<RIROSuperToggle>(tab)->GetGameObject().GetComponentInChildren<SuperButtonBadgeHandler>();
        const auto* count = badge ? badge->GetGameObject().GetComponentInChildren<UI::SmartText>() : nullptr;
        return count ? count->GetText() : "";
    }
    static std::string Text(std::string_view name) { return Find<UI::SmartText>(name)->GetText(); }
};

} // namespace

TEST_F(WardrobeTest, OwnItemsComeFirstThenThoseThatAreNearest)
{
    CustomizationUtils::UnlockCustomization({Flags, Pirate});
    CustomizationUtils::AddDuplicates({Flags, Checkers}, 9);
    CustomizationUtils::AddDuplicates({Flags, Dragon}, 2);
    CustomizationUtils::AddDuplicates({Flags, Crown}, 1);
    Open("FlagsTab");
    EXPECT_TRUE(Items().starts_with("Pirate Stripes Plain Checkers Dragon Crown Waves ")) << Items();
    const std::size_t others = Flow().Game().m_visuals.Get<FlagVisualDatabase>().Count(); // Than the default one.
    EXPECT_EQ(Text("OwnedCount"), Engine::Format("3 of {0} flags", others + 1));
}

TEST_F(WardrobeTest, WhatIsPressedIsWornAndSeen)
{
    CustomizationUtils::UnlockCustomization({Flags, Pirate});
    Open("FlagsTab");
    EXPECT_EQ(BadgeOf("FlagsTab"), "1");
    PressItem("Pirate");
    Pass(0.1F);
    EXPECT_EQ(BadgeOf("FlagsTab"), "");
    EXPECT_EQ(RIROSave::CustomizationFlagID.Get(), Pirate);
    EXPECT_FALSE(CustomizationUtils::IsCustomizationUnseen({Flags, Pirate}));
    EXPECT_EQ(TakeWorn(), "-Plain +Pirate ");

    PressItem("Checkers"); // Isn't the player's.
    EXPECT_EQ(Text("Condition"), "Find it in chests");
    PressItem("Pirate");
    EXPECT_EQ(RIROSave::CustomizationFlagID.Get(), Pirate);
    EXPECT_EQ(TakeWorn(), "");

    PressItem("Plain");
    EXPECT_EQ(RIROSave::CustomizationFlagID.Get(), Customization::DEFAULT_ID);
}

// Cells that come into the window had others before.
TEST_F(WardrobeTest, ScrollingShowsNoItemInAnothersPlace)
{
    Open("FlagsTab");
    auto& grid = *Engine::FindObject<UI::ScrollGrid>();
    const int count = grid.Provider()->ScrollGridItemCount();
    std::map<int, std::string> items;
    for (const float wait : {0.5F, 0.0F}) // At leisure first, to learn what lies where.
        for (int top = 0; top < count; top += 3)
        {
            grid.MoveToIndex(top, 0);
            Step();
            Pass(wait);
            for (int i = grid.FirstVisibleObjIndex(); i <= grid.LastVisibleObjIndex(); ++i)
            {
                const std::string shown = Shown(*grid.GetVisibleObjectAtIndex(i));
                if (wait > 0)
                    items[i] = shown;
                else
                    EXPECT_TRUE(shown.empty() || shown == items[i]) << shown << " instead of " << items[i];
            }
        }
    EXPECT_EQ(items.size(), count);
}

// They pop up one after the other only when the screen opens.
TEST_F(WardrobeTest, ItemsAreThereAtOnceWhereOneScrollsAfterAPopup)
{
    for (const std::string trigger : {"Customization", "CustomizationUnlockedPopup", "Back"})
        Fire(trigger);
    Pass(2);
    Engine::FindObject<UI::ScrollGrid>()->MoveToIndex(30, 0);
    Step();
    Step();
    for (const RIROSuperToggle* cell : Cells())
        EXPECT_EQ(cell->GetTransform().LocalScale(), Engine::Vector3::One);
}

TEST_F(WardrobeTest, AViewShowsTheItemThatItWasToldLast)
{
    Fire("Customization");
    auto& view = Engine::Instantiate(
        *Engine::LoadResource<CustomizationIconElement>("Interface/Items/Icon"),
        &Engine::FindObject<CustomizationScreen>()->GetTransform());
    const auto show = [&view](std::int32_t id) { view.Show(Customization{Flags, id}); };
    show(Pirate);
    Pass(0.5F);
    EXPECT_EQ(Shown(view), "Pirate");
    show(Crown); // Still loads when the other one comes back.
    show(Pirate);
    Pass(0.5F);
    EXPECT_EQ(Shown(view), "Pirate");
}

TEST_F(WardrobeTest, EachNewItemIsAnnouncedOnceAndCanBeWorn)
{
    for (const std::int32_t id : {Checkers, Pirate, Crown})
        CustomizationUtils::UnlockCustomization({Flags, id});
    Flow().TriggerWithContext("CustomizationUnlockedPopup", CustomizationUtils::TakeNewCustomizations());
    Rest();
    EXPECT_EQ(Text("Title"), "New flag!");
    EXPECT_TRUE(CustomizationUtils::GetNewCustomizations().empty());
    Press("ContinueButton");
    Press("EquipButton");
    EXPECT_EQ(RIROSave::CustomizationFlagID.Get(), Pirate);
    EXPECT_EQ(TakeWorn(), "-Plain! +Pirate! ");
    EXPECT_EQ(Active(), "CustomizationUnlockedPopup");
    Press("ContinueButton");
    WaitFor("MainMenu");
    EXPECT_EQ(CustomizationUtils::GetUnseenCustomizationForType(Flags), (std::vector{Checkers, Crown}));
}

} // namespace Game
