/*
 * Checks how buttons build their look from templates, pass their state on to visuals and keep
 * toggle groups in order. AddVisual appends templates to one config, and AddButton gives that
 * config to a button before switching it on, so a test adds its templates first. Shown then tells
 * which templates a button has used. Changes of content, type and state reach the visuals with the
 * next application step, so tests step before they look, while toggle groups mostly answer at
 * once.
 */
#include "packages/core/gameobjectpool/ObjectPoolManager.h"
#include "packages/ui/button/SuperButtonHandlers.h"
#include "packages/ui/button/SuperToggle.h"
#include "packages/ui/cheats/CheatButtonContents.h"
#include "tests/engine/ui/UITest.h"

using namespace UI;

namespace
{

// Writes down the states that it hears of.
class Witness : public SuperButtonVisualHandler
{
public:
    void OnSelectionStateChanged(int selectionState, int buttonType, bool immediate) override
    {
        // Writes state, slash and type, with an exclamation mark for an immediate change: "1/0! "
        // is state 1 of type 0, immediately.
        m_log += std::to_string(selectionState) + "/" + std::to_string(buttonType) + (immediate ? "! " : " ");
    }
    std::string m_log;
};

class ButtonTest : public Engine::UITest
{
protected:
    // A template for the types of a mask, with more components.
    SuperButtonVisual& AddVisual(int types, const std::string& components = "")
    {
        // The extra text goes in after the first component. It begins with a comma to add
        // components, or closes their list itself to add children; the final brackets then close
        // whichever list is open.
        auto& visual = *Load(
                            R"({"name": "visual", "transform": {"type": "Engine::RectTransform"}, "components": [
                                {"type": "UI::SuperButtonVisual", "m_buttonTypeMask": )" +
                            std::to_string(types) + "}" + components + "]}")
                            .GetComponent<SuperButtonVisual>();
        m_config.m_sortedVisuals.push_back(&visual);
        return visual;
    }

    // The settings go inside the button's own component, so they have to begin with a comma too.
    template<class T>
    T& AddButton(const std::string& settings = "")
    {
        m_config.SetName("config");
        auto& button = *Load(
                            R"({"name": "button", "active": false, "transform": {"type": "Engine::RectTransform"},
                                "components": [{"type": ")" +
                                std::string(Engine::Type::Of<T>().Name()) + "\"" + settings + "}]}",
                            &m_canvas.GetTransform())
                            .template GetComponent<T>();
        // The button is loaded inactive, so that its config and image are in place before it is
        // switched on and builds its look.
        button.m_config = &m_config;
        button.GetGameObject().template AddComponent<Engine::UIImage>();
        button.GetGameObject().SetActive(true);
        return button;
    }

    // Which templates a button shows, by their places in the config.
    std::string Shown(const SuperButton& button) const
    {
        // Children are matched to templates by the id that they keep of their prefab. The digits
        // follow the order of the children, so "03" is the first template and then the fourth.
        std::string shown;
        for (const Engine::Transform* child : button.GetTransform().Children())
            for (std::size_t i = 0; i < m_config.m_sortedVisuals.size(); ++i)
                if (const auto* visual = child->GetComponent<SuperButtonVisual>())
                    if (visual->m_prefabInstanceID == m_config.m_sortedVisuals[i]->InstanceId())
                        shown += std::to_string(i);
        return shown;
    }

    Core::ObjectPoolManager& m_pool = Engine::GameObject::Create("pool").AddComponent<Core::ObjectPoolManager>();
    SuperButtonConfig& m_config = Engine::Asset::Create<SuperButtonConfig>();
};

// "#5" refers to the component with id 5, so the handler and its label have to stand in the same
// text.
constexpr const char* Text = R"(, {"type": "UI::SuperButtonTextHandler", "m_text": "#5"},
                                  {"id": 5, "type": "Engine::UIText"})";
constexpr const char* Image = R"(, {"type": "UI::SuperButtonImageHandler"})";

} // namespace

TEST_F(ButtonTest, TheLookFollowsTheTypeAndTheContents)
{
    // Each bit of the mask stands for one button type. The shift binds before the |, so this
    // template serves CTA and type 0, the type of a new button.
    AddVisual(1 << SuperButtonType::CTA | 1);
    AddVisual(1 << SuperButtonType::CTA, Image);
    AddVisual(1 << SuperButtonType::CTA | 1, Text);
    AddVisual(1);
    auto& button = AddButton<SuperButton>();
    // Type 0 rules out the second template, and the third has a text handler but no text to show,
    // which leaves 0 and 3.
    EXPECT_EQ(Shown(button), "03");

    button.SetContent(SuperButtonText("first"));
    button.SetContent(SuperButtonText("second"));
    // New content waits for the next step. Two texts set before it count as one, and the later
    // text wins.
    EXPECT_EQ(Shown(button), "03");
    m_application.Step();
    EXPECT_EQ(Shown(button), "023");
    const auto* label = button.GetTransform().Children()[1]->GetComponent<Engine::UIText>();
    EXPECT_EQ(label->GetText(), "second");

    // What stays keeps its object.
    button.SetContent(SuperButtonImage());
    button.SetContent(SuperButtonText("third"));
    // CTA drops template 3 and lets in 1, for which there is now an image. Template 2 serves both
    // types, so its label is the same object as before and merely moves from the second place to
    // the third.
    button.SetButtonType(SuperButtonType::CTA);
    m_application.Step();
    EXPECT_EQ(Shown(button), "012");
    EXPECT_EQ(button.GetTransform().Children()[2]->GetComponent<Engine::UIText>(), label);
    EXPECT_EQ(label->GetText(), "third");

    // Takes away the text alone; the image keeps template 1 until ClearContent.
    button.UnsetContent<SuperButtonText>();
    m_application.Step();
    EXPECT_EQ(Shown(button), "01");
    button.ClearContent();
    m_application.Step();
    EXPECT_EQ(Shown(button), "0");
}

TEST_F(ButtonTest, ScenesGiveButtonsTheirContents)
{
    AddVisual(1, Text);
    const auto& button = AddButton<SuperButton>(R"(, "m_contents": [{"type": "UI::SuperButtonText", "Text": "Play"}])");
    // Contents from the file are there as soon as the button is switched on, without a step.
    EXPECT_EQ(button.GetTransform().Children()[0]->GetComponent<Engine::UIText>()->GetText(), "Play");
    EXPECT_THROW(AddButton<SuperButton>(R"(, "m_contents": [{"type": "UI::Nothing"}])"), Engine::ObjectFileError);
}

TEST_F(ButtonTest, DevelopersButtonsHaveSwitches)
{
    AddVisual(1, R"(], "children": [{"name": "switch", "transform": {"type": "Engine::RectTransform"}, "components": [
        {"type": "UI::SuperButtonToggleHandler", "m_handle": "#8", "m_group": "#9"}, {"id": 9, "type": "Engine::CanvasGroup"}],
        "children": [{"name": "knob", "transform": {"id": 8, "type": "Engine::RectTransform", "anchoredPosition": [0, 3]}}]}
    )");
    auto& button = AddButton<SuperButton>(R"(, "m_contents": [{"type": "UI::SuperButtonToggle", "Value": true}])");
    const auto& group = *button.GetGameObject().GetComponentInChildren<Engine::CanvasGroup>();
    const auto& knob = *Engine::RectTransform::Of(group.GetTransform().Children()[0]);
    // On puts the knob at 10 and off at -10. The height of 3 comes from the template and is kept.
    EXPECT_EQ(knob.AnchoredPosition(), Engine::Vector2(10, 3));
    EXPECT_EQ(group.Alpha(), 1);
    button.SetContent(SuperButtonToggle(false));
    m_application.Step();
    EXPECT_EQ(knob.AnchoredPosition(), Engine::Vector2(-10, 3));
    EXPECT_EQ(group.Alpha(), 0.5F);
    // A toggle without a value hides the whole switch, and the next one with a value has to bring
    // it back.
    button.SetContent(SuperButtonToggle());
    m_application.Step();
    EXPECT_FALSE(group.GetGameObject().ActiveSelf());
    button.SetContent(SuperButtonToggle(true));
    m_application.Step();
    EXPECT_TRUE(group.GetGameObject().ActiveSelf());
}

TEST_F(ButtonTest, VisualsHearOfStatesWithTheLateUpdate)
{
    AddVisual(3).GetGameObject().AddComponent<Witness>();
    auto& toggle = AddButton<SuperToggle>();
    // The button has its own copy of the template, so the log to read is the one on its child.
    Witness& witness = *toggle.GetTransform().Children()[0]->GetComponent<Witness>();
    EXPECT_EQ(witness.m_log, "");
    m_application.Step();
    // The first report is immediate; the later ones are not.
    EXPECT_EQ(std::exchange(witness.m_log, ""), "1/0! ");

    Act(Engine::PointerEvent::Phase::Down, {500, 1000});
    m_application.Step();
    EXPECT_EQ(std::exchange(witness.m_log, ""), "4/0 ");
    Act(Engine::PointerEvent::Phase::Up, {500, 1000});
    m_application.Step();
    EXPECT_TRUE(toggle.IsOn());
    EXPECT_EQ(std::exchange(witness.m_log, ""), "40/0 ");
    toggle.SetInteractable(false);
    m_application.Step();
    EXPECT_EQ(std::exchange(witness.m_log, ""), "48/0 ");
    // A toggle that is not interactable ignores the tap and stays on.
    Tap({500, 1000});
    EXPECT_TRUE(toggle.IsOn());
}

TEST_F(ButtonTest, TintsAndObjectsFollowTheState)
{
    auto& visual = AddVisual(3, R"(, {"id": 7, "type": "Engine::UIImage"},
              {"type": "UI::ButtonTypeGraphicTintVisual", "m_graphics": ["#7"], "m_handleDisabledColour": true,
               "m_buttonTypeColourSet": [{"ButtonType": 1, "Colour": [1, 0, 0, 1]}]})");
    (void)visual;
    auto& button = AddButton<SuperButton>(R"(, "m_type": 1)");
    const auto& image = *button.GetTransform().Children()[0]->GetComponent<Engine::UIImage>();
    m_application.Step();
    EXPECT_EQ(image.GetColour(), (Engine::Colour{1, 0, 0, 1}));
    button.SetInteractable(false);
    // This step lets the visual hear of the new state and begin its fade before the clock moves.
    // Green then rises from 0 towards 0.5: it is in between after 100 ms and there after 300 more.
    m_application.Step();
    m_clock->Advance(std::chrono::milliseconds(100));
    m_application.Step();
    EXPECT_GT(image.GetColour().g, 0);
    EXPECT_LT(image.GetColour().g, 0.5F);
    m_clock->Advance(std::chrono::milliseconds(300));
    m_application.Step();
    EXPECT_EQ(image.GetColour(), (Engine::Colour{0.5F, 0.5F, 0.5F, 1}));
}

TEST_F(ButtonTest, OneToggleOfAGroupIsOn)
{
    auto& group = Engine::GameObject::Create("group").AddComponent<SuperToggleGroup>();
    std::string log;
    std::vector<SuperToggle*> toggles;
    for (const char name : {'a', 'b', 'c'})
    {
        toggles.push_back(&AddButton<SuperToggle>());
        toggles.back()->m_onValueChanged.Add([&log, name](bool on) { log += {name, on ? '+' : '-', ' '}; });
        toggles.back()->SetGroup(&group);
    }
    m_application.Step();
    // None was switched on, so the group chooses its first toggle.
    EXPECT_EQ(std::exchange(log, ""), "a+ ");
    toggles[2]->SetIsOn(true);
    toggles[2]->SetIsOn(true);
    // The old toggle reports off before the new one reports on, and setting the same value again
    // reports nothing.
    EXPECT_EQ(std::exchange(log, ""), "a- c+ ");
    toggles[2]->SetIsOn(false);
    // The last toggle that is on cannot be switched off. It stays on and reports that once more.
    EXPECT_EQ(std::exchange(log, ""), "c+ ");
    // Silent for the whole group: c goes off without a report as well.
    toggles[1]->SetIsOnWithoutNotify(true);
    EXPECT_EQ(log, "");
    EXPECT_FALSE(toggles[2]->IsOn());

    Engine::DestroyImmediate(&toggles[1]->GetGameObject());
    // The toggle that was on is gone, so the group switches on the first one left, at once and
    // with a report.
    EXPECT_EQ(std::exchange(log, ""), "a+ ");
    // Works although the group does not allow switching off, and leaves that setting as it was.
    group.SetAllTogglesOff(false);
    EXPECT_FALSE(group.AnyTogglesOn());
    EXPECT_FALSE(group.m_allowSwitchOff);
    toggles[2]->SetIsOnWithoutNotify(true);
    toggles[0]->GetGameObject().SetActive(false);
    // An inactive toggle can be on beside another. When it becomes active again, the group has to
    // settle on one, and c gives way.
    toggles[0]->SetIsOnWithoutNotify(true);
    toggles[0]->GetGameObject().SetActive(true);
    EXPECT_FALSE(toggles[2]->IsOn());
}
