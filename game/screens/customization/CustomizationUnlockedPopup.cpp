#include "game/screens/customization/CustomizationUnlockedPopup.h"

#include "engine/objects/Find.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "game/customization/AVisualDatabase.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/player/NUFManager.h"
#include "game/screens/customization/CustomizationScreen.h"
#include "game/screens/customization/Equipping.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<CustomizationUnlockedPopup> s_type;
} // namespace

Engine::Task<> CustomizationUnlockedPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    if (const auto* items = context.UserDataOrNull<std::vector<Customization>>())
        m_customizations = *items;
    if (m_customizations.empty())
        co_return ClosePopup();
    DisplayCustomization(0);
}

void CustomizationUnlockedPopup::DisplayCustomization(std::size_t index)
{
    m_displayIndex = index;
    const Customization item = m_customizations[index];
    const AVisualDefinition* definition = GetDefinition(item);
    m_titleText->SetKey("custom.new_" + std::string(WordFor(item.m_type)) + "_unlocked");
    m_rarityText->SetKey("custom.tier_" + std::to_string(definition ? int(definition->m_rarity) : 0));
    m_informationComposite->Show(item);
    if (index > 0) // The first one comes with the popup.
        PopUp();
}

void CustomizationUnlockedPopup::PopUp() const
{
    Engine::Transform& items = m_informationComposite->GetTransform();
    Engine::Tween::KillAll(items);
    items.SetLocalScale(0.7F * Engine::Vector3::One);
    Engine::ScaleTo(items, Engine::Vector3::One, 0.3F).SetEase(Engine::Ease::OutBack);
}

void CustomizationUnlockedPopup::Equip()
{
    if (m_customizations.empty()) // A press that came before the items.
        return;
    Game::Equip(m_customizations[m_displayIndex], RIROAnalytics::EquipFrom::Unlock, Game().m_live.m_analytics);
    if (auto* wardrobe = Engine::FindObject<CustomizationScreen>())
        wardrobe->RefreshOptions();
    ContinueOrClose();
}

void CustomizationUnlockedPopup::ContinueOrClose()
{
    if (m_displayIndex + 1 < m_customizations.size())
        return DisplayCustomization(m_displayIndex + 1);
    if (NUFManager::GetCurrentPart() == NUFManager::FIRST_GAME)
        NUFManager::RewardsViewed.Set(true);
    ClosePopup();
}

void CustomizationUnlockedPopup::Describe(Engine::TypeBuilder<CustomizationUnlockedPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &CustomizationUnlockedPopup::m_titleText, &CustomizationUnlockedPopup::m_rarityText,
        &CustomizationUnlockedPopup::m_informationComposite>();
    type.Method<&CustomizationUnlockedPopup::Equip>("Equip");
    type.Method<&CustomizationUnlockedPopup::ContinueOrClose>("ContinueOrClose");
}

} // namespace Game
