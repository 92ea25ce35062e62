#include "engine/scenes/Assets.h"
#include "engine/scenes/ObjectFile.h"
#include "packages/tutorial/manager/TutorialManager.h"
#include "packages/tutorial/view/TutorialViewController.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

namespace
{

// Shows the player the way to the store, where "Back" leads to the customisation this once.
const std::map<std::string, std::string, std::less<>> Tour{
    {"Tour/All.json", R"({"asset": {"type": "Tutorial::TutorialDataFile", "m_allTutorials": ["Tour/Store"]}})"},
    {"Tour/Store.json", R"({"asset": {"type": "Tutorial::TutorialData", "name": "Store",
        "m_conditions": ["Tour/InMenu"], "m_actions": ["Tour/Darken", "Tour/Point", "Tour/Wait", "Tour/Clear",
            "Tour/Redirect", "Tour/Settle", "Tour/Return"]}})"},
    {"Tour/InMenu.json",
     R"({"asset": {"type": "Tutorial::TreeFlowCondition", "m_flowState": "MainMenu", "m_type": "ScreenVisible"}})"},
    {"Tour/Darken.json", R"({"asset": {"type": "Tutorial::ShowDarkenatorAction", "m_targetTag": "Tour"}})"},
    {"Tour/Point.json",
     R"({"asset": {"type": "Tutorial::ShowArrowAction", "m_targetTag": "Tour", "m_orientation": "Below"}})"},
    {"Tour/Wait.json",
     R"({"asset": {"type": "Tutorial::WaitForTreeFlowTriggerAction", "m_fromState": "MainMenu", "m_trigger": "Store"}})"},
    {"Tour/Clear.json", R"({"asset": {"type": "Tutorial::HideAllViewsAction"}})"},
    {"Tour/Settle.json",
     R"({"asset": {"type": "Tutorial::WaitForTreeFlowTransitionStateAction", "m_type": "ScreenVisible"}})"},
    {"Tour/Redirect.json", R"({"asset": {"type": "Tutorial::OverrideTreeFlowTriggerAction", "m_triggers": [
        {"m_fromState": "Store", "m_trigger": {"m_name": "Back", "m_targetState": "Customization"}}]}})"},
    {"Tour/Return.json", R"({"asset": {"type": "Tutorial::TreeFlowTriggerAction", "m_flowTrigger": "MainMenu",
        "m_type": "ScreenVisible"}})"}};

} // namespace

TEST_F(ScreensTest, ATutorialOutOfDataLeadsThroughTheScreens)
{
    Engine::GameObject& button = Find<Engine::Button>("PlayButton")->GetGameObject();
    button.SetActive(false);
    button.AddComponent<Tutorial::TutorialTarget>().m_targetTag = "Tour";
    button.SetActive(true);
    Engine::Assets& assets = Engine::Assets::Current();
    assets.SetSource(std::make_shared<Engine::JoinedSource>(std::vector<std::shared_ptr<const Engine::AssetSource>>{
        std::make_shared<Engine::MemorySource>(Tour), assets.Source()}));
    Engine::ObjectFile::Contents scene;
    Engine::ObjectFile("Tour", R"({"objects": [{"name": "Tour", "components": [
        {"type": "Tutorial::PreferencesTutorialInitialiser", "m_tutorialData": "Tour/All"}]}]})")
        .Load(scene);
    scene.m_roots[0]->Place(Engine::SceneList::Current().Active());

    const Tutorial::TutorialViewController& views = Flow().Game().m_tutorial;
    Step();
    EXPECT_TRUE(views.Darkenator().Visible());
    EXPECT_TRUE(views.Arrows().Visible());
    Fire("Customization"); // Not the way that is shown.
    Fire("MainMenu");
    EXPECT_TRUE(views.AnyVisible());
    Fire("Store");
    EXPECT_FALSE(views.AnyVisible());
    EXPECT_EQ(Active(), "Store");
    Step();
    Fire("Back");
    EXPECT_EQ(Active(), "Customization");
    Step();
    Rest();
    EXPECT_EQ(Active(), "MainMenu");
    Step();
    EXPECT_TRUE(Tutorial::TutorialManager::Instance()->IsTutorialFinished("Store"));
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 0);
}

} // namespace Game
