#include "engine/objects/Instantiate.h"
#include "engine/scenes/Assets.h"
#include "game/interface/widgets/ButtonContents.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "packages/ui/text/SmartText.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

using ButtonTest = ScreensTest;

TEST_F(ButtonTest, ItsPartsGiveWayUnderAFingerAndSpringBack)
{
    auto& button = *Find<RIROSuperButton>("PlayButton");
    Pass(1);
    const auto parts = button.GetGameObject().GetComponentsInChildren<ButtonTweenRef>();
    ASSERT_EQ(parts.size(), 2); // The top and the text.
    const auto expectMoved = [&](float distance)
    {
        for (const ButtonTweenRef* part : parts)
            EXPECT_NEAR(part->LocalY(), 7 + distance, 1e-3F);
    };
    Engine::PointerEventData finger;
    button.OnPointerUp(finger);
    expectMoved(0);
    for (const bool isTakenAway : {false, true})
    {
        button.OnPointerDown(finger);
        Pass(0.17F);
        expectMoved(-10);
        if (isTakenAway)
            button.SetEnabled(false);
        else
            button.OnPointerUp(finger);
        Pass(1);
        expectMoved(0);
    }
}

TEST_F(ButtonTest, TriggersCarryTexts)
{
    std::string context;
    const Engine::Subscription<const Flow::FlowContext&> changes{
        Flow().OnStateChangeStart(),
        [&](const Flow::FlowContext& change) { context = change.GetUserData<std::string>(); }};
    struct Case
    {
        std::string m_text;
        std::string m_context;
        int m_warnings;
    };
    for (const Case& given :
         {Case{"QuitPopup-menu", "menu", 0}, {"QuitPopup-a-b", "a", 0}, {"QuitPopup-", "", 1}, {"QuitPopup", "", 1}})
    {
        SCOPED_TRACE(given.m_text);
        const auto warnings = m_console.Count(Engine::MessageType::Warning);
        Find<RIROSuperButton>("PlayButton")->FlowManagerTriggerWithContext(given.m_text);
        Rest();
        EXPECT_EQ(Active(), "QuitPopup");
        EXPECT_EQ(context, given.m_context);
        EXPECT_EQ(m_console.Count(Engine::MessageType::Warning) - warnings, given.m_warnings);
        Fire("Back");
    }
}

TEST_F(ButtonTest, ATabLeadsNowhereWhereItIsOn)
{
    auto& tab = *Find<RIROSuperToggle>("MenuTab");
    tab.SetIsOnWithoutNotify(true);
    tab.FlowManagerTrigger("Store");
    Rest();
    EXPECT_EQ(Active(), "MainMenu");
    tab.SetIsOnWithoutNotify(false);
    tab.FlowManagerTrigger("Store");
    Rest();
    EXPECT_EQ(Active(), "Store");
}

TEST_F(ButtonTest, BadgesCountToNine)
{
    using Type = SuperButtonBadgeContent::Type;
    auto& button = *Find<RIROSuperButton>("PlayButton");
    struct Case
    {
        Type m_type;
        int m_count;
        std::string m_text; // Empty: no badge.
    };
    for (const Case& given :
         {Case{Type::Count, 9, "9"},
          {Type::Count, 10, "9+"},
          {Type::Count, -3, "0"},
          {Type::Off, 5, ""},
          {Type::Exclamation, 5, "!"}})
    {
        button.SetContent(SuperButtonBadgeContent(given.m_type, given.m_count));
        button.ForceVisualUpdate();
        std::string text;
        for (const auto* label : button.GetGameObject().GetComponentsInChildren<UI::SmartText>())
            if (label->Name() == "Count")
                text = label->GetText();
        EXPECT_EQ(text, given.m_text);
    }
}

} // namespace Game
