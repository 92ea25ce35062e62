#include "engine/application/Application.h"
#include "engine/objects/Instantiate.h"
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/Assets.h"
#include "game/interface/GenericMessagePopup.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"

#include <gtest/gtest.h>

namespace Game
{

class GenericMessagePopupTest : public testing::Test
{
protected:
    static GenericMessagePopup::Context Ask(std::string title)
    {
        GenericMessagePopup::Context context{std::move(title)};
        context.m_buttons = {{"errors.cancel", false}, {"errors.retry", true}};
        return context;
    }
    Engine::Button* Button(std::string_view name) const
    {
        for (auto* button : m_popup.GetGameObject().GetComponentsInChildren<Engine::Button>())
            if (button->Name() == name)
                return button;
        return nullptr;
    }
    void Press(std::string_view name)
    {
        Button(name)->m_onClick.Raise();
        m_application.Step();
    }

    Engine::Application m_application{{.m_assets = Engine::OpenContent()}};
    Engine::Context::Scope m_current{m_application.GetContext()};
    Core::ObjectPoolManager& m_pools = Engine::GameObject::Create("Pools").AddComponent<Core::ObjectPoolManager>();
    GenericMessagePopup& m_popup = Engine::Instantiate(*Engine::LoadResource<GenericMessagePopup>("Interface/Message"));
};

TEST_F(GenericMessagePopupTest, MessagesWaitForEachOtherButAnUpdateForNone)
{
    const Engine::Task<bool> first = m_popup.ShowAsync(Ask("first"));
    const EnableInputScope reconnecting(false, "This ends when its message is answered.");
    const Engine::Task<bool> second = m_popup.ShowAsync(Ask("second"));
    EXPECT_TRUE(EnableInputScope::EvaluateCurrentInputState());
    Press("MessageButton2");
    ASSERT_TRUE(first.IsComplete());
    EXPECT_TRUE(first.Result());
    EXPECT_FALSE(second.IsComplete());

    int presses = 0;
    GenericMessagePopup::Context update{"update"};
    update.m_staysOnTop = true;
    update.m_buttons.push_back({"force_upgrade.button"});
    update.m_buttons.back().m_onPressedAsync = [&]
    {
        ++presses;
        return Engine::CompletedTask(GenericMessagePopup::ButtonResult{false, false});
    };
    const Engine::Task<bool> forced = m_popup.ShowAsync(std::move(update));
    const Engine::Task<bool> third = m_popup.ShowAsync(Ask("third"));
    Press("MessageButton1");
    m_popup.GoBack();
    EXPECT_EQ(presses, 2);
    EXPECT_FALSE(Button("MessageButton2")); // Nothing else can be answered.
    EXPECT_FALSE(forced.IsComplete() || second.IsComplete() || third.IsComplete());
}

TEST_F(GenericMessagePopupTest, TakesTextThatIsValid)
{
    GenericMessagePopup::Context context = Ask("name");
    context.m_inputField = {
        .m_inputDefaultText = " a ",
        .m_minCharacters = 2,
        .m_maxCharacters = 5,
        .m_validation = [](const std::string& text) { return text != "bad"; }};
    const Engine::Task<bool> asking = m_popup.ShowAsync(std::move(context));
    auto& field = *m_popup.GetGameObject().GetComponentInChildren<UI::SmartTextInputField>();
    const std::pair<std::string, bool> texts[]{{" a ", false}, {"bad", false}, {" Ann ", true}};
    for (const auto& [text, isValid] : texts)
    {
        field.SetText(text);
        EXPECT_EQ(Button("MessageButton2")->IsInteractable(), isValid) << text;
    }
    Press("MessageButton2");
    EXPECT_TRUE(asking.Result());
    EXPECT_EQ(m_popup.InputText(), "Ann");
    EXPECT_FALSE(m_popup.IsShowing());
    const Engine::Task<bool> question = m_popup.ShowAsync(Ask("question"));
    m_popup.GoBack();
    EXPECT_FALSE(question.Result());
}

} // namespace Game
