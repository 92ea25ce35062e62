#include "packages/treeflowmanager/window/Window.h"

#include "engine/async/FrameLoop.h"
#include "engine/context/Context.h"
#include "engine/graphics/Camera.h"
#include "engine/objects/Values.h"
#include "engine/ui/controls/Selectable.h"
#include "packages/core/collections/ListUtils.h"
#include "packages/treeflowmanager/flow/FlowManager.h"
#include "packages/treeflowmanager/flow/Try.h"

namespace Flow
{

struct Window::Shown
{
    static Shown& Current();
    static const Engine::ApplicationState<Shown> s_shown;

    std::vector<Engine::Ref<Window>> m_windows; // The lowest first.
    Engine::Ref<Window> m_active;               // The one that has the controls.
};

namespace
{

const Engine::RegisteredType<Window> s_window;

} // namespace

const Engine::ApplicationState<Window::Shown> Window::Shown::s_shown;

Window::Shown& Window::Shown::Current()
{
    std::erase_if(s_shown->m_windows, [](const Engine::Ref<Window>& window) { return !window; });
    return *s_shown;
}

void Window::Trigger(const std::string& triggerName)
{
    if (m_manager)
        m_manager->Trigger(triggerName);
}

// ---- Coming --------------------------------------------------------------------------------------------------------

void Window::Initialise()
{
    m_transitionEnter.Collect(GetGameObject(), TransitionType::Enter, true);
    m_transitionExit.Collect(GetGameObject(), TransitionType::Exit, true);
    m_canvas->m_worldCamera = Engine::Camera::Main();
    m_initialised = true;
}

Engine::Task<> Window::OnPush(FlowContext& context)
{
    m_manager = &context.Manager();
    if (!m_initialised)
        Initialise();
    std::vector<Engine::Ref<Window>>& windows = Shown::Current().m_windows;
    windows.push_back(this);
    std::ranges::stable_sort(
        windows, {}, [](const Engine::Ref<Window>& window) { return window->m_canvas->m_sortingLayer; });
    for (std::size_t i = 0; i < windows.size(); ++i)
        windows[i]->m_canvas->m_sortingOrder = int(i);

    co_await OnBeforeShow(context);
    SetShown(true);
    m_transitionEnter.Init();
    co_await OnShow(context);
    if (context.UserDataCanCast<ISkipTranstions>())
    {
        m_transitionEnter.Skip();
        co_return;
    }
    m_transitionEnter.Execute(true);
    while (m_waitForEnterTransition && m_transitionEnter.IsAnimating())
        co_await Engine::NextFrame();
}

Engine::Task<> Window::OnEnter(FlowContext& context)
{
    if (Window* active = Shown::Current().m_active.Get())
    {
        co_await active->OnLostFocus(context);
        active->SetInteractivity(false);
    }
    ShowWhatIsBelow(Shown::Current().m_windows, false);
    SetInteractivity(true);
    Shown::Current().m_active = this;
    co_await OnGainFocus(context);
}

// ---- Going ---------------------------------------------------------------------------------------------------------

Engine::Task<> Window::OnPop(FlowContext& context)
{
    if (!m_initialised)
        co_return;
    if (Shown::Current().m_active.Get() == this)
    {
        co_await OnLostFocus(context);
        Shown::Current().m_active = nullptr;
    }
    ShowWhatIsBelow(Shown::Current().m_windows, true);
    std::erase(Shown::Current().m_windows, Engine::Ref<Window>(this));
    co_await OnBeforeHide(context);

    if (!context.UserDataCanCast<ISkipTranstions>())
        m_transitionExit.Execute(false);
    m_isHiding = true;
    const Engine::Task<> hiding = WaitAndHideSelf(context);
    if (m_waitForExitTransition)
        co_await hiding;
}

// With a context of its own: the manager's may belong to the next transition by then.
Engine::Task<> Window::WaitAndHideSelf(FlowContext context)
{
    while (m_transitionExit.IsAnimating() && !m_mustHideAtOnce)
        co_await Engine::NextFrame();
    SetShown(false);
    const std::exception_ptr error = co_await Try([&] { return OnHide(context); });
    m_isHiding = false;
    RethrowIf(error);
}

Engine::Task<> Window::OnUnload()
{
    m_mustHideAtOnce = true;
    while (m_isHiding)
        co_await Engine::NextFrame();
    m_mustHideAtOnce = false;
}

// ---- Among the others ----------------------------------------------------------------------------------------------

// Each window shows as long as no full screen lies over it. Those over the one that is entered give way, but for
// overlays.
void Window::ShowWhatIsBelow(const std::vector<Engine::Ref<Window>>& windows, bool isLeaving)
{
    auto window = windows.rbegin();
    bool isCovered = false;
    if (!isLeaving)
    {
        for (; window != windows.rend() && window->Get() != this; ++window)
            if ((*window)->m_windowType != Type::Overlay)
                (*window)->SetShown(false);
        if (window == windows.rend())
            return;
        isCovered = m_windowType == Type::FullScreen;
    }
    for (; window != windows.rend(); ++window)
    {
        if (window->Get() == this)
            continue;
        (*window)->SetShown(!isCovered);
        isCovered |= (*window)->m_windowType == Type::FullScreen;
    }
}

void Window::SetShown(bool shown)
{
    m_canvas->GetGameObject().SetActive(shown);
    for (const Engine::Ref<Engine::Canvas>& canvas : m_secondaryCanvases)
        canvas->GetGameObject().SetActive(shown);
    for (const Engine::Ref<Engine::GameObject>& object : m_secondaryGameObjects)
        object->SetActive(shown);
}

void Window::SetInteractivity(bool interactable)
{
    const auto set = [interactable](const Engine::Canvas& canvas)
    {
        for (auto* control : canvas.GetGameObject().GetComponentsInChildren<Engine::Selectable>(true))
            control->SetEnabled(interactable);
    };
    set(*m_canvas);
    for (const Engine::Ref<Engine::Canvas>& canvas : m_secondaryCanvases)
        set(*canvas);
}

void Window::Describe(Engine::TypeBuilder<Window>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &Window::m_canvas, &Window::m_secondaryCanvases, &Window::m_secondaryGameObjects, &Window::m_windowType,
        &Window::m_waitForEnterTransition, &Window::m_waitForExitTransition>();
    type.Method<&Window::Trigger>("Trigger");
}

} // namespace Flow
