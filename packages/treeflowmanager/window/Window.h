#pragma once

#include "engine/text/EnumNames.h"
#include "engine/ui/canvas/Canvas.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"
#include "packages/treeflowmanager/window/CanvasSortingOrder.h"
#include "packages/treeflowmanager/window/IWindowTransition.h"

#include <string>
#include <vector>

namespace Flow
{

class FlowManager;

// Data of a trigger whose windows come and go without their transitions.
class ISkipTranstions
{
public:
    virtual ~ISkipTranstions() = default;
};
struct SkipTransitionContext : ISkipTranstions
{
};

// A screen or popup, on a root object of its state's scene. It shows itself as its state is pushed, lies over the
// windows of the same sorting layer that came before, and takes the controls when its state is entered. A screen's own
// handlers stand before it on the object, so that the content is there when it opens.
class Window : public Engine::Component,
               public IStatePushHandler,
               public IStateEnterHandler,
               public IStatePopHandler,
               public IStateUnloadHandler
{
public:
    enum class Type
    {
        FullScreen, // Hides all below it.
        Popup,      // Shows what is below, down to the next full screen.
        Overlay     // The same, and isn't hidden when something below it is entered.
    };

    Engine::Ref<Engine::Canvas> m_canvas;
    // Come and go with it.
    std::vector<Engine::Ref<Engine::Canvas>> m_secondaryCanvases;
    std::vector<Engine::Ref<Engine::GameObject>> m_secondaryGameObjects;
    Type m_windowType = Type::FullScreen;
    // Otherwise the flow goes on while the window still moves.
    bool m_waitForEnterTransition = true;
    bool m_waitForExitTransition = true;

    // For buttons.
    void Trigger(const std::string& triggerName);

    CanvasSortingOrder SortingOrder() const { return CanvasSortingOrder::Get(*m_canvas); }
    // With all that comes and goes with it. The next window that opens or closes decides anew.
    void SetShown(bool shown);
    // Whether its controls work.
    void SetInteractivity(bool interactable);

    Engine::Task<> OnPush(FlowContext& context) final;
    Engine::Task<> OnEnter(FlowContext& context) final;
    Engine::Task<> OnPop(FlowContext& context) final;
    Engine::Task<> OnUnload() final;

    static void Describe(Engine::TypeBuilder<Window>& type);

protected:
    // For a window's own steps.
    virtual Engine::Task<> OnBeforeShow(const FlowContext&) { co_return; }
    virtual Engine::Task<> OnShow(const FlowContext&) { co_return; }
    virtual Engine::Task<> OnBeforeHide(const FlowContext&) { co_return; }
    virtual Engine::Task<> OnHide(const FlowContext&) { co_return; }
    virtual Engine::Task<> OnLostFocus(const FlowContext&) { co_return; }
    virtual Engine::Task<> OnGainFocus(const FlowContext&) { co_return; }

private:
    struct Shown; // All windows that are.

    void Initialise();
    void ShowWhatIsBelow(const std::vector<Engine::Ref<Window>>& windows, bool isLeaving);
    Engine::Task<> WaitAndHideSelf(FlowContext context);

    bool m_initialised = false;
    WindowTransitions m_transitionEnter;
    WindowTransitions m_transitionExit;
    FlowManager* m_manager = nullptr;
    bool m_isHiding = false;       // In the background.
    bool m_mustHideAtOnce = false; // The scene is about to go.
};
constexpr auto EnumNames(Window::Type)
{
    return Engine::NamesBetween<Window::Type::FullScreen, Window::Type::Overlay>();
}

} // namespace Flow
