#include "game/screens/menu/PreRegistrationController.h"

#include "engine/objects/Values.h"
#include "game/interface/RIROPopup.h"
#include "game/liveservices/RIROIAPManager.h"
#include "game/player/NUFManager.h"
#include "game/screens/menu/MainMenuPopup.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<PreRegistrationController> s_type;
} // namespace

void PreRegistrationController::OnWake()
{
    Listen(MainMenuPopup::OnMainMenuEntered(), [this] { CheckForRewards().Forget(); });
}

Engine::Task<> PreRegistrationController::CheckForRewards()
{
    RIROIAPManager& store = RIROPopup::Of(*this).Game().m_live.m_store;
    const auto gift = store.GetProduct(ProductIDs::PRE_REGISTRATION);
    const bool isThere = gift && gift->m_state == RIROStoreProduct::TransactionState::ReadyToCollect;
    if (!isThere || m_isChecking || NUFManager::GetCurrentPart() <= NUFManager::FIRST_MENU)
        co_return;
    const Engine::Ref<PreRegistrationController> self = this;
    m_isChecking = true;
    co_await store.PurchaseProduct(std::string(ProductIDs::PRE_REGISTRATION));
    if (self)
        m_isChecking = false;
}

} // namespace Game
