#include "engine/application/Application.h"
#include "engine/graphics/Sprite.h"
#include "engine/objects/Find.h"
#include "engine/objects/Scene.h"
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/ui/graphics/UIImage.h"
#include "game/interface/UIStateRules.h"

#include <gtest/gtest.h>

namespace Game
{

namespace
{

constexpr const char* Scene = R"({"objects": [
    {"name": "Rules", "components": [{"type": "Game::UIStateRules", "m_ruleSets": [
        {"Tag": "Playing", "Rules": [
            {"target": "#1", "method": "SetActive", "bool": true},
            {"target": "#3", "method": "SetSprite", "object": "Resources/Pictures/Icons/Timer"},
            {"target": "#4", "method": "SetPositionX", "float": 7}]},
        {"Tag": "Results", "Rules": [{"target": "#2", "method": "SetActive", "bool": false}]},
        {"Tag": "Playing", "Rules": [{"target": "#1", "method": "SetActive", "bool": false}]}]}]},
    {"id": 1, "name": "Hidden", "active": false},
    {"id": 2, "name": "Shown", "transform": {"type": "Engine::RectTransform", "id": 5},
     "components": [{"id": 3, "type": "Engine::UIImage", "m_Sprite": "Resources/Pictures/Icons/Ball"},
                    {"id": 4, "type": "Game::UIStateRulesNodeHelper", "m_rectTransform": "#5"}]}]})";

} // namespace

TEST(UIStateRules, EachTagBeginsWhereEverythingWasBefore)
{
    Engine::Application application{{.m_assets = Engine::OpenContent()}};
    const Engine::Context::Scope current(application.GetContext());
    Engine::ObjectFile::Contents contents;
    Engine::ObjectFile("Scene", Scene).Load(contents);
    Engine::GameObject::Place(contents.m_roots, Engine::SceneList::Current().Active());
    auto& rules = *Engine::FindObjects<UIStateRules>().front();
    const auto& image = *Engine::FindObjects<Engine::UIImage>().front();
    const Engine::GameObject& hidden = *contents.m_roots[1];
    const Engine::GameObject& shown = image.GetGameObject();
    const Engine::Sprite* ball = image.ActiveSprite();
    application.Step();

    rules.ApplyRulesWithTag("Playing");
    EXPECT_FALSE(hidden.ActiveSelf()); // The later set of the same tag.
    ASSERT_TRUE(image.ActiveSprite());
    EXPECT_NE(image.ActiveSprite(), ball);
    auto& place = *shown.GetComponent<Engine::RectTransform>();
    EXPECT_EQ(place.AnchoredPosition().x, 7);

    place.SetAnchoredPosition({});
    rules.ApplyRulesWithTag("Playing");
    EXPECT_EQ(place.AnchoredPosition().x, 0);
    rules.ApplyRulesWithTag("Playing", true);
    EXPECT_EQ(place.AnchoredPosition().x, 7);

    rules.ApplyRulesWithTag("Results");
    EXPECT_FALSE(shown.ActiveSelf());
    EXPECT_EQ(image.ActiveSprite(), ball);
    rules.RestoreDefaults();
    EXPECT_TRUE(shown.ActiveSelf());
    EXPECT_FALSE(hidden.ActiveSelf());

    constexpr std::string_view Both[]{"Results", "Playing"};
    rules.ApplyRulesWithTags(Both);
    EXPECT_FALSE(shown.ActiveSelf());
    EXPECT_NE(image.ActiveSprite(), ball);
}

} // namespace Game
