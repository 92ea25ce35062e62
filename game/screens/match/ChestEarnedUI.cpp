#include "game/screens/match/ChestEarnedUI.h"

#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<ChestEarnedUI> s_type;
} // namespace

void ChestEarnedUI::Show(bool canBeOpened)
{
    GetGameObject().SetActive(true);
    if (canBeOpened)
        m_openChestText->SetActive(true);
}

void ChestEarnedUI::Hide()
{
    GetGameObject().SetActive(false);
    m_openChestText->SetActive(false);
}

void ChestEarnedUI::Describe(Engine::TypeBuilder<ChestEarnedUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ChestEarnedUI::m_openChestText>();
}

} // namespace Game
