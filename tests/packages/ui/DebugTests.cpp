#include "packages/core/logging/Log.h"
#include "packages/ui/LogID.h"
#include "packages/ui/credits/CreditsData.h"
#include "packages/ui/debug/ConsoleViewer.h"
#include "packages/ui/debug/FPSCounter.h"
#include "tests/engine/ui/UITest.h"

using namespace UI;

namespace
{

class DebugTest : public Engine::UITest
{
protected:
    Engine::UIText& m_text = AddRect("text").GetGameObject().AddComponent<Engine::UIText>();
    Engine::ConsoleCapture m_console;
};

} // namespace

TEST_F(DebugTest, TheLastLinesOfTheLogAreSeen)
{
    auto& viewer = Engine::GameObject::Create("viewer").AddComponent<ConsoleViewer>();
    viewer.m_text = &m_text;
    viewer.m_panel = &m_text.GetGameObject();
    m_application.Step();
    EXPECT_NE(m_text.GetText().find("Console Viewer Initialized"), std::string::npos);

    for (int i = 0; i <= 30; ++i)
        Engine::Console::Current().Warning("line " + std::to_string(i));
    m_application.Step();
    const std::string& text = m_text.GetText();
    EXPECT_TRUE(text.starts_with("<color=#05F>[Warning]</color> line 1\n\n"));
    EXPECT_TRUE(text.ends_with("<color=#05F>[Warning]</color> line 30\n\n"));

    viewer.ToggleConsole();
    EXPECT_FALSE(m_text.GetGameObject().ActiveSelf());
    Engine::DestroyImmediate(&viewer);
    Engine::Console::Current().Warning("unseen");
    m_application.Step();
    EXPECT_EQ(text.find("unseen"), std::string::npos);
}

TEST_F(DebugTest, FramesAreCountedTwiceASecond)
{
    auto& counter = m_text.GetGameObject().AddComponent<FPSCounter>();
    std::vector<std::string> readings;
    for (int i = 0; i < 50; ++i)
    {
        m_clock->Advance(std::chrono::milliseconds(20));
        m_application.Step();
        if (readings.empty() || readings.back() != m_text.GetText())
            readings.push_back(m_text.GetText());
    }
    EXPECT_EQ(readings, (std::vector<std::string>{"", "50.00 fps"}));

    counter.ToggleDisplay(false);
    m_clock->Advance(std::chrono::seconds(10));
    counter.ToggleDisplay(true);
    for (int i = 0; i < 5; ++i)
    {
        m_clock->Advance(std::chrono::milliseconds(100));
        m_application.Step();
    }
    EXPECT_EQ(m_text.GetText(), "10.00 fps");
}

TEST_F(DebugTest, MissingCreditsAreAnError)
{
    EXPECT_EQ(CreditsData::LoadFromResources(), nullptr);
    EXPECT_TRUE(m_console.Contains("Unable to load credits assets!"));
    EXPECT_EQ(CreditsData::BlockFormat(std::vector<std::string>{"a", "", "b"}), "a\n\nb\n");
}
