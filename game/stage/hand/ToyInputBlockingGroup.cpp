#include "game/stage/hand/ToyInputBlockingGroup.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "game/stage/hand/ToyInputManager.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<ToyInputBlockingGroup> s_group;
} // namespace

void ToyInputBlockingGroup::OnEnable()
{
    if (!ToyInputManager::Exists())
        return;
    ToyInputManager& manager = *ToyInputManager::Instance();
    m_pressed = {
        manager.OnScreenPressed(), [this, &manager] { SetInUse(false, manager.IsAiming() ? m_alphaWhileAiming : 1); }};
    m_released = {manager.OnScreenReleased(), [this] { SetInUse(true, 1); }};
    SetInUse(!manager.HasTouch(), 1); // A finger may have gone up meanwhile.
}

void ToyInputBlockingGroup::OnDisable()
{
    m_pressed.Reset();
    m_released.Reset();
}

void ToyInputBlockingGroup::SetInUse(bool isInUse, float alpha)
{
    constexpr float FadeTime = 0.15F;

    auto* group = GetComponent<Engine::CanvasGroup>();
    if (!group)
        return;
    group->m_blocksRaycasts = isInUse;
    m_fade.Kill();
    if (group->Alpha() != alpha)
        m_fade = Engine::FadeTo(*group, alpha, FadeTime);
}

void ToyInputBlockingGroup::Describe(Engine::TypeBuilder<ToyInputBlockingGroup>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ToyInputBlockingGroup::m_alphaWhileAiming>();
}

} // namespace Game
