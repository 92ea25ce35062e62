/*
 * Runs alerts against the simulated Android plugins and checks which answers reach which alert.
 * Showing an alert or sending a plugin message only queues work. The answers arrive while Step
 * runs frames, so presses are checked after it.
 */
#include "engine/objects/GameObject.h"
#include "packages/core/platform/alertview/AlertView.h"
#include "tests/packages/core/platform/PlatformTest.h"

using Core::AlertView;

namespace
{

class AlertViewTest : public PlatformTest
{
protected:
    Engine::GameObject& m_parent = Engine::GameObject::Create("parent");
};

} // namespace

TEST_F(AlertViewTest, IsAnsweredOnce)
{
    AlertView alert(m_parent);
    std::vector<int> pressed;
    alert.ButtonPressed.Add([&](int button) { pressed.push_back(button); });
    // The simulated phone answers within three frames with the first button, reported as 0.
    alert.Show("Title", "Text", "Yes", "No");
    EXPECT_TRUE(alert.IsVisible());
    EXPECT_TRUE(m_console.Contains("Alert: Title: Text [Yes] [No]"));
    Step(3);
    EXPECT_FALSE(alert.IsVisible());
    EXPECT_EQ(pressed, std::vector{0});

    alert.ShowAlways("Title", "Text", "OK");
    // Hiding before a frame has passed withdraws the question, so the list keeps only the 0 of the
    // first showing.
    alert.Hide();
    Step(3);
    EXPECT_EQ(pressed, std::vector{0});
}

TEST_F(AlertViewTest, HearsItsOwnResponses)
{
    std::string heard;
    AlertView first(m_parent);
    AlertView second(m_parent);
    first.ButtonPressed.Add([&](int button) { heard += "first " + std::to_string(button) + " "; });
    second.ButtonPressed.Add([&](int button) { heard += "second " + std::to_string(button) + " "; });
    // Listeners are numbered in order of construction, so the later alert is _2 and hears its
    // message first.
    m_plugins.SendMessage("AlertViewListener_2", "OnAlertResponse", "2");
    m_plugins.SendMessage("AlertViewListener_1", "OnAlertResponse", "1");
    // "3" and "-1" are numbers without a button and are logged as unrecognised. The other three
    // are not whole numbers, and each raises one exception.
    for (const char* odd : {"3", "-1", "one", "1 ", ""})
        m_plugins.SendMessage("AlertViewListener_1", "OnAlertResponse", odd);
    Step(1);
    EXPECT_EQ(heard, "second 2 first 1 ");
    EXPECT_TRUE(m_console.Contains("Unrecognised AlertView Response Code: 3"));
    EXPECT_TRUE(m_console.Contains("Unrecognised AlertView Response Code: -1"));
    EXPECT_EQ(m_console.Count(Engine::MessageType::Exception), 3U);
}

TEST_F(AlertViewTest, MayGoWhileItIsShown)
{
    // The temporary alert is gone at the end of this statement, before its answer arrives.
    AlertView(m_parent).Show("Title", "Text", "OK");
    Step(3);
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 0U);
}

TEST_F(AlertViewTest, ShowsNothingElsewhere)
{
    m_device.m_platform = Engine::Platform::Desktop;
    AlertView alert(m_parent);
    alert.Show("Title", "Text", "OK");
    EXPECT_FALSE(alert.IsVisible());
}
