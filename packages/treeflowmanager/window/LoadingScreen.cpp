#include "packages/treeflowmanager/window/LoadingScreen.h"

#include "engine/async/FrameLoop.h"
#include "engine/graphics/Camera.h"
#include "engine/objects/Values.h"
#include "packages/core/application/SleepSupressionScope.h"

#include <numeric>

namespace Flow
{

namespace
{

const Engine::RegisteredType<LoadingScreen> s_loadingScreen;

} // namespace

void LoadingScreen::OnWake()
{
    m_transitionEnter.Collect(GetGameObject(), TransitionType::Enter, false);
    m_transitionExit.Collect(GetGameObject(), TransitionType::Exit, false);
    if (m_canvas)
        m_canvas->m_worldCamera = Engine::Camera::Main();
}

Engine::Task<> LoadingScreen::OnPush(FlowContext& context)
{
    Core::SleepSupressionScope::Push();
    m_manager = &context.Manager();
    OnShow(context);
    if (m_transitionEnter.Empty())
        co_return;
    if (!context.LastActiveState()) // The first thing that the player sees.
    {
        m_transitionEnter.Skip();
        co_return;
    }
    m_transitionEnter.Init();
    m_transitionEnter.Execute(true);
    while (m_waitForEnterTransition && m_transitionEnter.IsAnimating())
        co_await Engine::NextFrame();
    if (InputMode() == InputModeTypes::AllowInputWhenShown)
        context.Manager().EndDisableAllInput();
}

void LoadingScreen::OnShow(const FlowContext& context)
{
    m_loopProgress.assign(m_expectedLoops, 0);
    m_currentIndex = 0;
    m_stateChangeEnd = context.Manager().OnStateChangeEnd().Add(
        [this](const FlowContext&)
        {
            if (m_currentIndex < m_loopProgress.size())
                m_loopProgress[m_currentIndex++] = 1;
        });
}

void LoadingScreen::OnUpdate()
{
    if (!m_progressBar || m_loopProgress.empty())
        return;
    if (m_manager && m_currentIndex < m_loopProgress.size())
        m_loopProgress[m_currentIndex] = m_manager->TransitionProgress();
    const float sum = std::accumulate(m_loopProgress.begin(), m_loopProgress.end(), 0.0F);
    m_progressBar->SetNormalisedValue(sum / float(m_loopProgress.size()));
}

Engine::Task<> LoadingScreen::OnPop(FlowContext& context)
{
    if (InputMode() == InputModeTypes::AllowInputBeforeHiding)
        context.Manager().EndDisableAllInput();
    co_await OnBeforeHide(context);
    if (InputMode() != InputModeTypes::NoInput)
        context.Manager().BeginDisableAllInput();
    StopFollowing();
    m_transitionExit.Execute(false);
    while (m_transitionExit.IsAnimating())
        co_await Engine::NextFrame();
}

// Also when the screen goes without a proper end.
void LoadingScreen::StopFollowing()
{
    if (!m_manager)
        return;
    m_manager->OnStateChangeEnd().Remove(m_stateChangeEnd);
    m_manager = nullptr;
    Core::SleepSupressionScope::Pop();
}

void LoadingScreen::Describe(Engine::TypeBuilder<LoadingScreen>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &LoadingScreen::m_progressBar, &LoadingScreen::m_canvas, &LoadingScreen::m_waitForEnterTransition,
        &LoadingScreen::m_expectedLoops>();
}

} // namespace Flow
