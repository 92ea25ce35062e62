/*
 * Follows a web view from loading to closing, and checks the size of the closing area it hands to
 * the plugin. Load and Show only start the work, and the events come with the next frame. The
 * second test puts a recording plugin in place of the simulated one.
 */
#include "packages/core/platform/webview/WebView.h"
#include "tests/packages/core/platform/PlatformTest.h"

using Core::WebView;

namespace
{
class WebViewTest : public PlatformTest
{
};
} // namespace

TEST_F(WebViewTest, LoadsAndIsClosed)
{
    std::string heard;
    {
        WebView view;
        view.WebViewLoaded.Add([&](bool succeeded) { heard += succeeded ? "loaded " : "failed "; });
        view.WebViewClosed.Add([&] { heard += "closed "; });
        view.Load("https://riro.example");
        Step(1);
        EXPECT_TRUE(view.Loaded());
        view.Show();
        Step(1);
        EXPECT_TRUE(view.Closed());
        EXPECT_EQ(heard, "loaded closed ");

        m_device.m_isConnected = false;
        view.Load("https://riro.example");
        // Shown before the load has ended: Closed() is false again, and the one step below brings
        // both the failure and the closing.
        view.Show();
        EXPECT_FALSE(view.Closed());
        Step(1);
        EXPECT_FALSE(view.Loaded());
        EXPECT_EQ(heard, "loaded closed failed closed ");
    }
    // The view is gone and its receiver with it, so a late message is only logged.
    m_plugins.SendMessage("WebViewListener_1", "OnWebViewClosed");
    Step(1);
    EXPECT_TRUE(m_console.Contains("no receiver: WebViewListener_1"));
}

TEST_F(WebViewTest, ClosesByAPartOfTheScreenThatSuitsItsShape)
{
    std::vector<std::pair<float, float>> hitboxes;
    m_plugins.Class("com.tavelu.web.WebView")
        .Method(
            "new",
            [&]
            {
                const auto view = std::make_shared<Engine::PluginObject>();
                view->Method(
                    "Initialise", [&](std::string, std::string, std::string, std::string, bool, float width,
                                      float height, std::string) { hitboxes.emplace_back(width, height); });
                view->Method("SetJavaScriptEnabled", [](bool) {});
                view->Method("remove", [] {});
                return view;
            });
    const WebView portrait;
    // Swapping the sides turns the same screen to landscape for the next view.
    std::swap(m_device.m_screenWidth, m_device.m_screenHeight);
    const WebView landscape;
    const WebView custom("Close", true, {0.5F, 0.75F});
    // Portrait takes the full width and a third of the height, landscape a quarter and a half. A
    // given size is passed on unchanged.
    EXPECT_EQ(hitboxes, (std::vector<std::pair<float, float>>{{1, 0.33333334F}, {0.25F, 0.5F}, {0.5F, 0.75F}}));
}
