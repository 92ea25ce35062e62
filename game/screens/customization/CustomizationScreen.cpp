#include "game/screens/customization/CustomizationScreen.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/screens/customization/Equipping.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<CustomizationScreen> s_type;
} // namespace

Engine::Task<> CustomizationScreen::OnEnter(Flow::FlowContext& context)
{
    const auto* wish = context.UserDataOrNull<IContext>();
    Game().m_live.m_analytics.MenuTracking(
        wish && wish->CustomizationScreen_Forced(), RIROAnalytics::TrackedMenu::CustomisationMenu);
    CustomizationUtils::VerifyDuplicateCounts();
    for (const Engine::Ref<CustomizationTab>& tab : m_tabContent)
        MakeProvider(*tab);
    m_ballsToggle->SetIsOn(true);
    ShowTab(CustomizationType::Balls);
    UIRefreshCallbacks::OnMainMenuRefresh().Raise();
    return RIROPopup::OnEnter(context);
}

void CustomizationScreen::MakeProvider(CustomizationTab& tab)
{
    auto provider = std::make_unique<CustomizationScrollGridProvider>(*m_buttonTemplate);
    provider->m_onButtonPress.Add([this](const AVisualDefinition* item) { OnButtonPressed(*item); });
    provider->m_onLockedPress.Add([this](const AVisualDefinition* item) { TellWhereFrom(*item); });
    provider->SetupAnimation(m_gridObjectAnimationTime, m_gridObjectAnimationDelay);
    provider->SetCustomizations(tab);
    tab.m_grid->SetProvider(provider.get());
    tab.m_provider = std::move(provider);
}

void CustomizationScreen::OnTabPressedSetType(CustomizationType type)
{
    if (type != m_currentTab)
        ShowTab(type);
}

void CustomizationScreen::ShowTab(CustomizationType type)
{
    m_currentTab = type;
    m_tip.Kill(Engine::Tween::At::End);
    ShowCount();
    for (const Engine::Ref<CustomizationTab>& tab : m_tabContent)
        tab->m_container->SetActive(tab->m_type == type);
    CurrentTab().m_provider->m_hasLoaded = false;
    CurrentTab().m_grid->ResetAll(true);
    EndAnimation(CurrentTab()).Forget();
    UIRefreshCallbacks::OnCustomizationTabChanged().Raise();
}

void CustomizationScreen::ShowCount() const
{
    const CustomizationTab& tab = CurrentTab();
    m_countText->SetText(
        "custom.unlocked_count_" + std::string(WordFor(tab.m_type)),
        {std::int64_t(tab.m_provider->UnlockedCount()), std::int64_t(tab.m_provider->ScrollGridItemCount())});
}

// Cells that come by scrolling are simply there.
Engine::Task<> CustomizationScreen::EndAnimation(CustomizationTab& tab) const
{
    Engine::FrameWait hasCells = Engine::Until([&tab] { return tab.m_grid->LastVisibleObjIndex() >= 0; });
    co_await hasCells;
    tab.m_provider->m_hasLoaded = true;
}

void CustomizationScreen::OnButtonPressed(const AVisualDefinition& definition)
{
    Core::Log::Info(LogID::CUSTOMIZATION, "Setting {0}: {1}", WordFor(definition.m_type), definition.m_id);
    Equip(GetCustomization(definition), RIROAnalytics::EquipFrom::Menu, Game().m_live.m_analytics);
    CurrentTab().m_grid->RefreshVisibleObjects();
}

void CustomizationScreen::TellWhereFrom(const AVisualDefinition& definition)
{
    constexpr float Seconds = 3;

    Engine::Transform& tip = m_whereFrom->GetTransform();
    m_tip.Kill();
    m_whereFrom->Show(GetCustomization(definition));
    tip.GetGameObject().SetActive(true);
    tip.SetLocalScale(0.7F * Engine::Vector3::One);
    Engine::TweenSequence steps;
    steps.Append(Engine::ScaleTo(tip, Engine::Vector3::One, 0.25F).SetEase(Engine::Ease::OutBack));
    steps.AppendInterval(Seconds);
    steps.AppendCallback([&tip] { tip.GetGameObject().SetActive(false); });
    m_tip = steps;
}

void CustomizationScreen::RefreshOptions()
{
    for (const Engine::Ref<CustomizationTab>& tab : m_tabContent)
    {
        if (!tab->m_provider)
            continue;
        tab->m_provider->SetCustomizations(*tab);
        tab->m_provider->m_hasLoaded = true;
        tab->m_grid->ResetAll(true);
    }
    if (CurrentTab().m_provider)
        ShowCount();
}

void CustomizationScreen::Describe(Engine::TypeBuilder<CustomizationScreen>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &CustomizationScreen::m_buttonTemplate, &CustomizationScreen::m_ballsToggle, &CustomizationScreen::m_tabContent,
        &CustomizationScreen::m_countText, &CustomizationScreen::m_whereFrom,
        &CustomizationScreen::m_gridObjectAnimationTime, &CustomizationScreen::m_gridObjectAnimationDelay>();
    type.Method<&CustomizationScreen::OnTabPressedSetType>("_OnTabPressedSetType");
}

} // namespace Game
