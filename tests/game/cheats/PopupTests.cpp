#include "game/cheats/CheatsConfirmationPopup.h"
#include "tests/engine/ui/UITest.h"

using namespace Game;

class PopupTest : public Engine::UITest
{
};

TEST_F(PopupTest, ButtonsAreThereForWhatCanHappen)
{
    auto& popup = *Load(
                       R"({"name": "popup", "active": false, "components": [
        {"id": 1, "type": "Game::CheatsConfirmationPopup", "m_submitButton": "#2", "m_cancelButton": "#3"}],
        "transform": {"type": "Engine::RectTransform"}, "children": [
            {"name": "submit", "transform": {"type": "Engine::RectTransform", "anchoredPosition": [0, 200]},
             "components": [{"type": "Engine::UIImage"}, {"id": 2, "type": "Engine::Button",
                             "m_onClick": [{"target": "#1", "method": "_OnSubmitButtonPressed"}]}]},
            {"name": "cancel", "transform": {"type": "Engine::RectTransform", "anchoredPosition": [0, -200]},
             "components": [{"type": "Engine::UIImage"}, {"id": 3, "type": "Engine::Button",
                             "m_onClick": [{"target": "#1", "method": "_OnCancelButtonPressed"}]}]}]})",
                       &m_canvas.GetTransform())
                       .GetComponent<CheatsConfirmationPopup>();
    const auto children = popup.GetTransform().Children();
    std::string log;
    popup.Show("Really?", [&] { log += "submit "; }, {});
    m_application.Step();
    EXPECT_FALSE(children[1]->GetGameObject().ActiveSelf());
    Tap({500, 1200});
    EXPECT_EQ(log, "submit ");
    EXPECT_FALSE(popup.GetGameObject().ActiveSelf());

    popup.Show("Really?", {}, [&] { popup.Show("Sure?", {}, {}); });
    m_application.Step();
    EXPECT_FALSE(children[0]->GetGameObject().ActiveSelf());
    Tap({500, 800});
    EXPECT_TRUE(popup.GetGameObject().ActiveSelf());
    EXPECT_FALSE(children[1]->GetGameObject().ActiveSelf());
}
