#include "game/stage/hand/ToyInputBlockingGroup.h"

#include "engine/ui/canvas/CanvasGroup.h"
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
    m_pressed = manager.OnScreenPressed().Add([this] { SetBlocksRaycasts(false); });
    m_released = manager.OnScreenReleased().Add([this] { SetBlocksRaycasts(true); });
}

void ToyInputBlockingGroup::OnDisable()
{
    if (!ToyInputManager::Exists())
        return;
    ToyInputManager& manager = *ToyInputManager::Instance();
    manager.OnScreenPressed().Remove(m_pressed);
    manager.OnScreenReleased().Remove(m_released);
}

void ToyInputBlockingGroup::SetBlocksRaycasts(bool blocks)
{
    if (auto* group = GetComponent<Engine::CanvasGroup>())
        group->m_blocksRaycasts = blocks;
}

} // namespace Game
