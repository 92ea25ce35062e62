#include "game/interface/RIRODarkenator.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "game/interface/EnableInputScope.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RIRODarkenator> s_darkenator;
const Engine::RegisteredType<ConnectionSpinner> s_spinner;
} // namespace

void RIRODarkenator::OnWake()
{
    BaseSingleton::OnWake();
    m_loadingSpinner->SetAlpha(0);
    m_loadingSpinner->GetGameObject().SetActive(false);
    Listen(
        EnableInputScope::OnChanged(),
        [this]
        {
            const EnableInputScope* scope = EnableInputScope::Newest();
            Enable(scope && scope->ShowsLoadingSpinner(), scope ? scope->DelayBeforeShowingSpinner() : 0);
        });
}

void RIRODarkenator::Enable(bool enable, float delayBeforeShowingSpinner)
{
    if (enable == m_isWanted && !(enable && m_loadingSpinner->Alpha() == 0)) // What waits to be shown starts anew.
        return;
    m_isWanted = enable;
    m_fade.Kill();
    m_fade = Engine::FadeTo(*m_loadingSpinner, enable ? 1 : 0, m_fadeTime);
    if (enable)
    {
        m_loadingSpinner->GetGameObject().SetActive(true);
        m_fade.SetDelay(delayBeforeShowingSpinner);
    }
    else
        m_fade.OnComplete([this] { m_loadingSpinner->GetGameObject().SetActive(false); });
}

void RIRODarkenator::Describe(Engine::TypeBuilder<RIRODarkenator>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&RIRODarkenator::m_loadingSpinner, &RIRODarkenator::m_fadeTime>();
}

void ConnectionSpinner::OnUpdate()
{
    const float turn = m_spinSpeed * Engine::Clock::Current().DeltaTime();
    Engine::Transform& transform = GetTransform();
    transform.SetLocalRotation(transform.LocalRotation() * Engine::AngleAxis(turn, Engine::Vector3::Forward));
}

void ConnectionSpinner::Describe(Engine::TypeBuilder<ConnectionSpinner>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ConnectionSpinner::m_spinSpeed>();
}

} // namespace Game
