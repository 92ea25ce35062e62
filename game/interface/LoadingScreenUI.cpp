#include "game/interface/LoadingScreenUI.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;

namespace
{
const Engine::RegisteredType<LoadingScreenUI> s_type;
} // namespace

Engine::Task<> LoadingScreenUI::ShowAsync()
{
    if (m_state == LoadingState::Inactive)
    {
        Log::Info(LogID::GAME, "Showing Loading Screen");
        m_group->SetAlpha(0);
        m_group->GetGameObject().SetActive(true);
        Fade(LoadingState::LoadIn, 1);
        m_inputScope.reset();
        m_inputScope.emplace(false, "Loading screen");
    }
    while (m_state == LoadingState::LoadIn)
        co_await Engine::NextFrame();
}

Engine::Task<> LoadingScreenUI::HideAsync()
{
    if (m_isHiding || m_state == LoadingState::Inactive)
        co_return;
    m_isHiding = true;
    while (m_state != LoadingState::Loaded)
        co_await Engine::NextFrame();
    Log::Info(LogID::GAME, "Hiding Loading screen");
    Fade(LoadingState::LoadOut, 0);
    while (m_state == LoadingState::LoadOut)
        co_await Engine::NextFrame();
    m_state = LoadingState::Inactive;
    m_isHiding = false;
    m_group->GetGameObject().SetActive(false);
    m_inputScope.reset();
}

void LoadingScreenUI::ShowInstant()
{
    m_fade.Kill();
    m_group->GetGameObject().SetActive(true);
    m_group->SetAlpha(1);
    m_state = LoadingState::Loaded;
}

void LoadingScreenUI::Fade(LoadingState state, float alpha)
{
    m_state = state;
    m_fade = Engine::FadeTo(*m_group, alpha, m_fadeTime)
                 .IgnoreTimeScale()
                 .OnComplete([this] { m_state = LoadingState::Loaded; });
}

void LoadingScreenUI::Describe(Engine::TypeBuilder<LoadingScreenUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LoadingScreenUI::m_group, &LoadingScreenUI::m_fadeTime>();
}

} // namespace Game
