#pragma once

#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/controls/Slider.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"
#include "packages/treeflowmanager/flow/FlowManager.h"
#include "packages/treeflowmanager/window/IWindowTransition.h"

#include <vector>

namespace Flow
{

// Covers a transition of the flow manager, on a root object of a loading scene, and tells how far it is.
class LoadingScreen : public Engine::Component, public IStatePushHandler, public IStatePopHandler
{
public:
    enum class InputModeTypes
    {
        NoInput,
        AllowInputWhenShown,
        AllowInputBeforeHiding
    };

    Engine::Ref<Engine::Slider> m_progressBar;
    Engine::Ref<Engine::Canvas> m_canvas;
    bool m_waitForEnterTransition = true;
    unsigned m_expectedLoops = 1; // So many changes of state fill the bar.

    Engine::Task<> OnPush(FlowContext& context) final;
    Engine::Task<> OnPop(FlowContext& context) override;

    void OnWake() override;
    void OnUpdate() override;
    void OnDestroy() override { StopFollowing(); }
    static void Describe(Engine::TypeBuilder<LoadingScreen>& type);

protected:
    virtual InputModeTypes InputMode() const { return InputModeTypes::NoInput; }
    virtual void OnShow(const FlowContext& context);
    virtual Engine::Task<> OnBeforeHide(const FlowContext&) { co_return; }

private:
    void StopFollowing();

    WindowTransitions m_transitionEnter;
    WindowTransitions m_transitionExit;
    std::vector<float> m_loopProgress;
    std::size_t m_currentIndex = 0;
    FlowManager* m_manager = nullptr; // While it is shown.
    Engine::HandlerId m_stateChangeEnd;
};

} // namespace Flow
