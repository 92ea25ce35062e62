/*
 * Checks a palette of named colours and the items that paint graphics, shadows and renderers with
 * them. The fixture registers its list with the ConfigManager, and the items find it without being
 * handed it. Override sets replace single colours, and enabled items follow such a change by
 * themselves.
 */
#include "engine/diagnostics/Console.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/ui/colours/MasterColourItem.h"
#include "tests/engine/ui/UITest.h"

using namespace UI;
using Engine::Colour;

namespace
{

class ColourTest : public Engine::UITest
{
protected:
    ColourTest()
    {
        // The false lets an item's own alpha replace the palette's: body with 0.5 gives 0.5 and
        // not 0.25. Title keeps its alpha of 1 although its item also asks for 0.5.
        m_list.m_masterColours = {{"title", {1, 0, 0, 1}}, {"body", {0, 1, 0, 0.25F}, false}};
        m_list.m_overrideColourSets = {{"night", {{"title", {0, 0, 1, 1}}}}, {"empty", {}}};
        Core::ConfigManager::Instance().SetConfig(m_list);
    }

    MasterColourList& m_list = Engine::Asset::Create<MasterColourList>();
    Engine::ConsoleCapture m_console;
};

} // namespace

TEST_F(ColourTest, SetsReplaceSomeOfThePalette)
{
    EXPECT_EQ(m_list.GetColour("title").m_colour, (Colour{1, 0, 0, 1}));
    m_list.SetActiveOverride("night");
    EXPECT_EQ(m_list.GetColour("title").m_colour, (Colour{0, 0, 1, 1}));
    // The set has no entry for body, so the palette's own colour is used.
    EXPECT_EQ(m_list.GetColour("body").m_colour, (Colour{0, 1, 0, 0.25F}));

    // There are two sets, so 2 is just past the end. Each of these three calls warns and leaves
    // the set at index 0 active.
    m_list.SetActiveOverride(2);
    m_list.SetActiveOverride(-1);
    m_list.SetActiveOverride("day");
    EXPECT_EQ(m_list.ActiveOverrideIndex(), 0);
    EXPECT_EQ(m_console.Count(Engine::MessageType::Warning), 3U);
    EXPECT_TRUE(m_console.Contains("Couldn't find colour override set with name 'day'"));

    // Names are case-sensitive. A missing one gives magenta and a message, not an exception.
    EXPECT_EQ(m_list.GetColour("Title").m_colour, (Colour{1, 0, 1, 1}));
    EXPECT_TRUE(m_console.Contains("Couldn't find Colour: Title"));
}

TEST_F(ColourTest, ItemsFollowThePaletteWhileTheyAreEnabled)
{
    auto& image = AddImage("image", {0, 0, 10, 10});
    auto& shadow = image.GetGameObject().AddComponent<Engine::Shadow>();
    auto& imageItem = image.GetGameObject().AddComponent<MasterColourUIGraphic>();
    imageItem.m_target = &image;
    imageItem.SetColour("title", 0.5F);
    auto& shadowItem = image.GetGameObject().AddComponent<MasterColourShadowOrOutline>();
    shadowItem.m_target = &shadow;
    shadowItem.SetColour("body", 0.5F);
    shadowItem.UpdateColour();
    EXPECT_EQ(shadow.EffectColour(), (Colour{0, 1, 0, 0.5F}));

    m_list.SetActiveOverride("night");
    EXPECT_EQ(image.GetColour(), (Colour{0, 0, 1, 1}));
    imageItem.SetEnabled(false);
    m_list.UnsetActiveOverride();
    // A disabled item misses the change and keeps its colour; enabling it makes it catch up.
    EXPECT_EQ(image.GetColour(), (Colour{0, 0, 1, 1}));
    imageItem.SetEnabled(true);
    EXPECT_EQ(image.GetColour(), (Colour{1, 0, 0, 1}));
}

TEST_F(ColourTest, RenderersTakeAColourForThemselvesAlone)
{
    auto& material = Engine::Material::Create(*Engine::Shader::Find("Surface"));
    const Colour before = material.GetColour("_Colour");
    auto& renderer = Engine::GameObject::Create("ball").AddComponent<Engine::MeshRenderer>();
    renderer.SetMaterial(&material);
    auto& item = renderer.GetGameObject().AddComponent<MasterColourRenderer>();
    item.m_target = &renderer;
    item.m_propertyName = "_Colour";
    item.SetColour("title", 1);
    item.UpdateColour();
    // The renderer now has a material of its own with the new colour. The one it was given must
    // stay as it was, since other renderers could share it.
    EXPECT_EQ(renderer.SharedMaterial()->GetColour("_Colour"), (Colour{1, 0, 0, 1}));
    EXPECT_EQ(material.GetColour("_Colour"), before);
}
