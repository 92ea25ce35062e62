#include "engine/objects/Transform.h"
#include "engine/time/Clock.h"
#include "engine/ui/controls/Button.h"
#include "packages/treeflowmanager/window/LoadingScreen.h"
#include "packages/treeflowmanager/window/TweenedTransitions.h"
#include "packages/treeflowmanager/window/Window.h"
#include "tests/engine/ui/UITest.h"

namespace Flow
{

namespace
{

using namespace Engine;

class WindowTest : public UITest
{
protected:
    Window& AddWindow(const std::string& name, Window::Type type, int layer = 0)
    {
        RectTransform& root = RectTransform::Create(name);
        Canvas& canvas = root.GetGameObject().AddComponent<Canvas>();
        canvas.m_sortingLayer = layer;
        RectTransform::Create("Button", &root).GetGameObject().AddComponent<Button>();
        canvas.GetGameObject().SetActive(false);
        Window& window = GameObject::Create(name + "Window").AddComponent<Window>();
        window.m_canvas = &canvas;
        window.m_windowType = type;
        m_windows.push_back(&window);
        return window;
    }

    void Run(const Task<>& task)
    {
        for (int frame = 0; !task.IsComplete() && frame < 1000; ++frame)
            Step();
        task.Result();
    }
    void Step()
    {
        m_clock->Advance(std::chrono::milliseconds(10));
        m_application.Step();
    }

    // The visible ones by their order, with a star for the one whose button works.
    std::string Shown() const
    {
        std::map<int, std::string> shown;
        for (const Window* window : m_windows)
            if (const GameObject& canvas = window->m_canvas->GetGameObject(); canvas.ActiveSelf())
                shown[window->m_canvas->m_sortingOrder] +=
                    canvas.Name() + (canvas.GetComponentInChildren<Button>()->Enabled() ? "* " : " ");
        std::string all;
        for (const auto& [order, names] : shown)
            all += names;
        return all;
    }

    FlowManager& m_manager = GameObject::Create("Flow").AddComponent<FlowManager>();
    FlowContext m_context{m_manager};
    std::vector<Window*> m_windows;
};

} // namespace

TEST_F(WindowTest, ShowsWhatNothingCovers)
{
    Window& menu = AddWindow("Menu", Window::Type::FullScreen);
    Window& title = AddWindow("Title", Window::Type::Overlay, 5);
    Window& shop = AddWindow("Shop", Window::Type::FullScreen);
    Window& news = AddWindow("News", Window::Type::Popup);
    Window& ask = AddWindow("Ask", Window::Type::Popup);
    const auto open = [&](Window& window)
    {
        Run(window.OnPush(m_context));
        Run(window.OnEnter(m_context));
        return Shown();
    };
    EXPECT_EQ(open(menu), "Menu* ");
    EXPECT_EQ(open(title), "Menu Title* ");
    EXPECT_EQ(open(shop), "Shop* Title ");
    EXPECT_EQ(open(news), "Shop News* Title ");
    EXPECT_EQ(open(ask), "Shop News Ask* Title ");
    EXPECT_LT(news.SortingOrder(), ask.SortingOrder());
    EXPECT_LT(ask.SortingOrder(), title.SortingOrder());
    EXPECT_LT(CanvasSortingOrder::Get(-1, 7), CanvasSortingOrder::Get(0, -1));
    Run(ask.OnPop(m_context));
    Run(news.OnEnter(m_context));
    EXPECT_EQ(Shown(), "Shop News* Title ");
    Run(news.OnPop(m_context));
    Run(shop.OnPop(m_context));
    Run(menu.OnEnter(m_context));
    EXPECT_EQ(Shown(), "Menu* Title ");
}

TEST_F(WindowTest, ComesAndGoesInItsOwnTime)
{
    Window& menu = AddWindow("Menu", Window::Type::FullScreen);
    RectTransform& panel = AddRect("Panel", {0, 0, 100, 200}, &menu.GetTransform());
    panel.GetGameObject().SetActive(false);
    auto& slide = panel.GetGameObject().AddComponent<WindowTransitionSlideEnter>();
    slide.m_startOffset = {0, -1};
    panel.GetGameObject().SetActive(true);
    auto& fade = panel.GetGameObject().AddComponent<WindowTransitionFadeExit>();
    fade.m_delay = 0.5F;
    Clock::Current().SetTimeScale(0);

    const Task<> opening = menu.OnPush(m_context);
    EXPECT_EQ(panel.AnchoredPosition(), Vector2(0, -200));
    Run(opening);
    EXPECT_EQ(panel.AnchoredPosition(), Vector2(0, 0));

    const double start = Clock::Current().UnscaledTime();
    Run(menu.OnPop(m_context));
    EXPECT_NEAR(Clock::Current().UnscaledTime() - start, 0.75, 0.05);
    EXPECT_EQ(panel.GetComponent<CanvasGroup>()->Alpha(), 0);
    EXPECT_EQ(Shown(), "");

    // At once, when the trigger says so, or when its scene is about to go.
    m_context.SetUserData(SkipTransitionContext());
    EXPECT_TRUE(menu.OnPush(m_context).IsComplete());
    m_context.ClearUserData();
    menu.m_waitForExitTransition = false;
    EXPECT_TRUE(menu.OnPop(m_context).IsComplete());
    Step();
    EXPECT_EQ(Shown(), "Menu* ");
    const Task<> unloading = menu.OnUnload();
    Step();
    Step();
    EXPECT_TRUE(unloading.IsComplete());
    EXPECT_EQ(Shown(), "");
}

TEST_F(WindowTest, TheLoadingBarSpansSeveralTransitions)
{
    auto& screen = GameObject::Create("Loading").AddComponent<LoadingScreen>();
    screen.m_progressBar = &RectTransform::Create("Bar").GetGameObject().AddComponent<Slider>();
    screen.m_expectedLoops = 4;
    Run(screen.OnPush(m_context));
    const auto progress = [&]
    {
        Step();
        return screen.m_progressBar->NormalisedValue();
    };
    EXPECT_EQ(progress(), 0.25F); // An idle flow has made its way.
    m_manager.OnStateChangeEnd().Raise(m_context);
    m_manager.OnStateChangeEnd().Raise(m_context);
    EXPECT_EQ(progress(), 0.75F);
    Run(screen.OnPop(m_context));
    EXPECT_TRUE(m_manager.OnStateChangeEnd().Empty());
}

} // namespace Flow
