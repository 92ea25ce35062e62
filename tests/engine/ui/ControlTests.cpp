/*
 * Drives a button, toggles, a slider and a scrolling list with queued pointer and key input and
 * checks the states, values and events that come out. Input waits until the application steps,
 * while calls such as SetIsOn or SetInteractable show their effect at once. Logs are emptied
 * between stages, so an expected string covers what happened since the last look.
 */
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/ScrollRect.h"
#include "engine/ui/controls/Slider.h"
#include "tests/engine/ui/UITest.h"

namespace Engine
{

namespace
{

using Phase = PointerEvent::Phase;

// Shows its states by name.
class StateWitness : public Button
{
public:
    void DoStateTransition(SelectionState state, bool instant) override
    {
        // Picked by the enumerator's number, so the order must be that of SelectionState. An
        // exclamation mark stands for an instant change.
        constexpr const char* Names[] = {"normal", "highlighted", "pressed", "selected", "disabled"};
        m_log += std::string(Names[int(state)]) + (instant ? "! " : " ");
    }
    std::string m_log;
};

} // namespace

TEST_F(UITest, ControlsShowWhatIsDoneToThem)
{
    AddImage("elsewhere", {0, 0, 1000, 1000});
    GameObject& group = AddRect("group", {0, 0, 300, 300}).GetGameObject();
    group.AddComponent<CanvasGroup>();
    auto& control =
        AddImage("control", {0, 0, 100, 100}, &group.GetTransform()).GetGameObject().AddComponent<StateWitness>();
    int clicks = 0;
    control.m_onClick.Add([&] { ++clicks; });
    m_application.Step();
    EXPECT_EQ(std::exchange(control.m_log, ""), "normal! ");

    Tap({50, 50});
    EXPECT_EQ(std::exchange(control.m_log, ""), "highlighted selected pressed selected selected ");
    // The tap left the control selected, so Return reaches it and makes the second click.
    Input::Current().m_keys.push_back({Key::Return, U'\n'});
    m_application.Step();
    EXPECT_EQ(clicks, 2);
    Tap({500, 500});
    EXPECT_EQ(std::exchange(control.m_log, ""), "normal ");

    group.GetComponent<CanvasGroup>()->SetInteractable(false);
    EXPECT_EQ(std::exchange(control.m_log, ""), "disabled ");
    Tap({50, 50});
    EXPECT_EQ(clicks, 2);
}

TEST_F(UITest, ScenesBindWhatControlsDo)
{
    // The first handler has an argument of its own, so the slider gets 0.25 whatever the toggle's
    // value; the second has none and gets that value. Their targets, 7 and 8, come further down in
    // the text.
    const std::string text = R"({"objects": [
        {"name": "sound", "transform": {"type": "Engine::RectTransform", "sizeDelta": [100, 100]}, "components": [
            {"type": "Engine::Toggle", "m_onValueChanged": [{"target": "#7", "method": "SetValue", "float": 0.25},
                                                            {"target": "#8", "method": "SetIsOn"}]}
        ]},
        {"name": "volume", "transform": {"type": "Engine::RectTransform"}, "components": [
            {"id": 7, "type": "Engine::Slider"}]},
        {"name": "echo", "transform": {"type": "Engine::RectTransform"}, "components": [
            {"id": 8, "type": "Engine::Toggle"}]}
    ]})";
    ObjectFile::Contents contents;
    ObjectFile("scene", text).Load(contents);
    GameObject::Place(contents.m_roots, SceneList::Current().Active());

    auto& toggle = *contents.m_roots[0]->GetComponent<Toggle>();
    int changes = 0;
    toggle.m_onValueChanged.Add([&](bool) { ++changes; });
    toggle.SetIsOn(true);
    EXPECT_EQ(contents.m_roots[1]->GetComponent<Slider>()->Value(), 0.25F);
    EXPECT_TRUE(contents.m_roots[2]->GetComponent<Toggle>()->IsOn());
    EXPECT_EQ(changes, 1);

    // A copy keeps the scene's handlers and leaves those of the code.
    auto& copy = Instantiate(toggle);
    // Away from 0.25, so that the copy's handler has to run to bring it back. Its target is still
    // this slider, which lies outside the copied object.
    contents.m_roots[1]->GetComponent<Slider>()->SetValue(1);
    copy.SetIsOn(false);
    EXPECT_EQ(contents.m_roots[1]->GetComponent<Slider>()->Value(), 0.25F);
    EXPECT_EQ(changes, 1);
}

TEST_F(UITest, SlidersFollowTheFinger)
{
    RectTransform& bar = AddImage("bar", {100, 100, 200, 20}).GetRectTransform();
    auto& slider = *Load(
                        R"({"name": "slider", "transform": {"type": "Engine::RectTransform"},
            "components": [{"type": "Engine::Slider", "m_minValue": 10, "m_maxValue": 20, "m_wholeNumbers": true,
                            "m_direction": "RightToLeft", "m_fillRect": "#3"}],
            "children": [{"name": "fill",
                          "transform": {"id": 3, "type": "Engine::RectTransform", "sizeDelta": [0, 0]}}]})",
                        &bar)
                        .GetComponent<Slider>();
    auto& rect = slider.GetRectTransform();
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({1, 1});
    rect.SetSizeDelta({0, 0});
    // Events go from the object that was hit up to its parents, so a hit on the bar's image would
    // miss the slider below it.
    rect.GetGameObject().AddComponent<UIImage>();
    std::vector<float> values;
    slider.m_onValueChanged.Add([&](float value) { values.push_back(value); });
    m_application.Step();

    // Values grow leftwards from 300: x 250 is a quarter of 200 pixels, 12.5, rounded to 13; 251
    // gives 12.45, so 12. At 120 it is 19 whatever the height, and 0 lies past the end, so the
    // value stops at 20.
    Act(Phase::Down, {250, 110});
    Act(Phase::Move, {251, 110});
    Act(Phase::Move, {120, 500});
    Act(Phase::Move, {0, 110});
    Act(Phase::Up, {0, 110});
    m_application.Step();
    EXPECT_EQ(values, (std::vector<float>{13, 12, 19, 20}));
    ExpectNear(WorldRect(*RectTransform::Of(rect.Children()[0])), {100, 100, 200, 20});
}

TEST_F(UITest, ListsFollowTheFingerGlideOnAndSpringBack)
{
    m_clock->Advance(std::chrono::milliseconds(100));
    RectTransform& view = AddImage("view", {0, 0, 100, 300}).GetRectTransform();
    // The content is 700 higher than the view. At y -700 the upper edges meet, position 1; at y 0
    // the lower ones do, position 0.
    RectTransform& content = AddRect("content", {0, -700, 100, 1000}, &view);
    auto& list = view.GetGameObject().AddComponent<ScrollRect>();
    list.m_content = &content;
    list.m_horizontal = false;
    std::vector<float> positions;
    list.m_onValueChanged.Add([&](Vector2 position) { positions.push_back(position.y); });
    const auto step = [&]
    {
        m_clock->Advance(std::chrono::milliseconds(20));
        m_application.Step();
    };
    step();
    EXPECT_EQ(positions, std::vector<float>{1});
    EXPECT_EQ(list.NormalisedPosition(1), 1);

    Act(Phase::Down, {50, 100});
    step();
    // The first move starts the drag at 120, so the content follows 80 of the 100 pixels.
    for (int i = 1; i <= 5; ++i)
    {
        Act(Phase::Move, {50, 100 + 20.0F * float(i)});
        step();
    }
    // It follows from where the drag began, behind the threshold.
    EXPECT_EQ(content.AnchoredPosition(), (Vector2{0, -620}));
    EXPECT_NEAR(list.NormalisedPosition(1), 1 - 80 / 700.0F, 1e-5F);
    // The finger moved 20 pixels a frame, so the list still glides by more than 5 in the next one.
    // Within the 8 seconds of 400 steps its speed has to become exactly zero, before the content
    // reaches its other end at 0.
    Act(Phase::Up, {50, 200});
    step();
    EXPECT_GT(content.AnchoredPosition().y, -620 + 5);
    for (int i = 0; i < 400; ++i)
        step();
    EXPECT_EQ(list.m_velocity, Vector2());
    EXPECT_LT(content.AnchoredPosition().y, 0);

    // Beyond the edge it follows less and less, and comes back.
    list.SetNormalisedPosition(1, 1);
    Act(Phase::Down, {50, 250});
    // 11 pixels begin the drag, then the finger goes down another 150, of which the content may
    // follow more than 40 but less than 100.
    Act(Phase::Move, {50, 239});
    Act(Phase::Move, {50, 89});
    step();
    EXPECT_LT(content.AnchoredPosition().y, -700 - 40);
    EXPECT_GT(content.AnchoredPosition().y, -700 - 100);
    Act(Phase::Up, {50, 89});
    for (int i = 0; i < 100; ++i)
        step();
    EXPECT_NEAR(content.AnchoredPosition().y, -700, 0.001F);
    positions.clear();
    step();
    EXPECT_TRUE(positions.empty());
}

} // namespace Engine
