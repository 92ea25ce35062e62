#include "packages/ui/text/SmartTextFade.h"
#include "tests/engine/ui/UITest.h"

using namespace UI;

namespace
{

class FadeTest : public Engine::UITest
{
protected:
    FadeTest()
    {
        auto& text = *m_label.GetComponent<SmartText>();
        text.SetFontData(&FontData::m_font, &Engine::Asset::Create<Engine::Font>());
        text.SetText("123456789"); // With the text's end that makes ten.
        m_application.Step();
    }

    // Seconds until the effect stands still, by frames of a tenth.
    double Run()
    {
        m_application.Step(); // Begins at its end.
        for (int frames = 0;; ++frames)
        {
            const float before = m_effect.FadeOffset();
            m_clock->Advance(std::chrono::milliseconds(100));
            m_application.Step();
            if (m_effect.FadeOffset() == before || m_effect.FadeOffset() == 0)
                return frames * 0.1;
        }
    }

    Engine::GameObject& m_label = Load(
        R"({"name": "label", "transform": {"type": "Engine::RectTransform"},
        "components": [
            {"type": "UI::SmartText"},
            {"id": 2, "type": "UI::SmartTextFadeFX"},
            {"type": "UI::SmartTextFadeController", "m_fadeFX": "#2", "m_hideTimingMode": "CompleteInSeconds",
             "m_hideTiming": 1, "m_useTimeScale": false}]})",
        &m_canvas.GetTransform());
    SmartTextFadeFX& m_effect = *m_label.GetComponent<SmartTextFadeFX>();
    SmartTextFadeController& m_controller = *m_label.GetComponent<SmartTextFadeController>();
};

} // namespace

TEST_F(FadeTest, RunsByLettersOrBySeconds)
{
    EXPECT_FLOAT_EQ(m_effect.FullyVisibleOffset(), 0.5F);
    m_controller.ShowFade();
    EXPECT_EQ(m_effect.FadeOffset(), 0);
    EXPECT_NEAR(Run(), 2, 0.11);
    EXPECT_FLOAT_EQ(m_effect.FadeOffset(), 0.5F);
    m_controller.HideFade();
    EXPECT_NEAR(Run(), 1, 0.11);
    EXPECT_EQ(m_effect.FadeOffset(), 0);

    m_controller.ShowFade();
    m_application.Step();
    m_controller.StopFade(true);
    EXPECT_FLOAT_EQ(m_effect.FadeOffset(), 0.5F);
    EXPECT_EQ(Run(), 0);
}

TEST_F(FadeTest, AllLettersShowInTheEndWhateverChangesMeanwhile)
{
    m_controller.ShowFade();
    m_application.Step();
    m_effect.m_fadeInLength = 16;
    m_effect.Refresh();
    Run();
    EXPECT_FLOAT_EQ(m_effect.FadeOffset(), 26.0F / 40);
}
