/*
 * Loads the scene of each shipped level and checks that the recorded node exists, can be made
 * active and has its goal where the content says. Each of three environments is then switched to
 * the level's group and must show the one matching shape.
 */
#include "engine/application/Application.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/SceneManager.h"
#include "game/world/Environment.h"
#include "game/world/LevelGroup.h"
#include "tests/game/match/support/TestMatch.h"

#include <gtest/gtest.h>

using namespace Game;

namespace
{

TEST(LevelScenes, ShowEachShippedNodeInEachEnvironment)
{
    // The folder is relative, so the test depends on the directory it is started from.
    Engine::Application application({.m_assets = std::make_shared<Engine::FolderSource>("content")});
    const Engine::Context::Scope current(application.GetContext());
    // The explicit return type keeps this a reference to the first root's object. The scene must
    // have at least one root.
    const auto load = [](const std::string& scene) -> Engine::GameObject&
    { return Engine::SceneManager::Current().LoadAdditiveNow(scene).Roots().front()->GetGameObject(); };

    const MatchContent& content = ShippedContent();
    for (const Level& record : content.m_levels)
    {
        LevelGroup& group = *load(record.m_id).GetComponent<LevelGroup>();
        const LevelNode* node = group.GetNodeFromIndex(record.m_node);
        // A failed ASSERT ends the whole test, not just this level, so the dereference below is
        // never reached with null.
        ASSERT_TRUE(node) << record.m_id;
        group.ToggleLevelNode(*node);
        EXPECT_EQ(group.ActiveLevel(), node);
        ASSERT_TRUE(node->Goal());
        EXPECT_LT(Engine::Distance(node->Goal()->GetTransform().Position(), record.m_goal), 0.2F);

        for (const char* name : {"ENV_BEACH_01", "ENV_ISLAND_01", "ENV_REDROCK_01"})
        {
            Engine::GameObject& environment = load(name);
            environment.GetComponent<Environment>()->ToggleLevel(group.Name());
            const auto shapes = environment.GetComponentsInChildren<EnvironmentShape>();
            // Exactly one shape may be found, which also guards the call to front() below.
            ASSERT_EQ(shapes.size(), 1U) << record.m_id;
            EXPECT_EQ(shapes.front()->Name(), group.Name());
        }
    }
}

} // namespace
