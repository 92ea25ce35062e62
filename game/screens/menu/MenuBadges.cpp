#include "game/screens/menu/MenuBadges.h"

#include "engine/objects/Values.h"
#include "game/customization/CustomizationUtils.h"
#include "game/economy/Economy.h"
#include "game/profile/RIROSave.h"
#include "game/screens/menu/MainMenuPopup.h"
#include "game/screens/menu/RIROTitleFramePopup.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<CustomizationButtonBadgeComponent> s_customization;
const Engine::RegisteredType<StoreBadgeComponent> s_store;
const Engine::RegisteredType<MainMenuSettingsBadgeComponent> s_settings;

bool HasNewFreeChest(const ChestManager& chests)
{
    const ChestManager::Chest& chest = chests.FreeChest();
    return chest && chest->Tracker().HasCompleted() && RIROSave::FreeChestLastSeen.Get() < chest->Tracker().EndTime();
}

} // namespace

bool CustomizationButtonBadgeComponent::ShouldBadge()
{
    return RIROTitleFramePopup::CurrentState() != RIROTitleFramePopup::State::Customization &&
           !CustomizationUtils::GetAllUnseenCustomizations().empty();
}

bool StoreBadgeComponent::ShouldBadge()
{
    Economy& economy = RIROPopup::Of(*this).Game().m_economy;
    return RIROTitleFramePopup::CurrentState() != RIROTitleFramePopup::State::Store &&
           (HasNewFreeChest(economy.m_chests) || economy.m_currency.ShouldBadgeStore());
}

void MainMenuSettingsBadgeComponent::OnStart()
{
    InboxButtonBadgeComponent::OnStart();
    Listen(MainMenuPopup::OnMainMenuEntered(), [this] { Refresh(); });
}

} // namespace Game
