#include "game/screens/menu/RIROTitleFramePopup.h"

#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RIROTitleFramePopup> s_type;
const Engine::ApplicationState<RIROTitleFramePopup::State> s_currentState;
} // namespace

RIROTitleFramePopup::State RIROTitleFramePopup::CurrentState()
{
    return *s_currentState;
}

std::array<RIROTitleFramePopup::Tab, 3> RIROTitleFramePopup::Tabs() const
{
    return {
        {{State::Customization, m_customizationToggle.Get(), "Customization"},
         {State::Menu, m_menuToggle.Get(), "MainMenu"},
         {State::Store, m_storeToggle.Get(), "Store"}}};
}

Engine::Task<> RIROTitleFramePopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    for (const Tab& tab : Tabs())
        tab.m_toggle->m_onValueChanged.Add(
            [this, screen = tab.m_screen](bool isOn)
            {
                if (!isOn || Flow().IsTransitioning() || !Flow().Trigger(screen))
                    ShowTabs(); // As they were.
            });
    Listen(
        Flow().OnTargetStateEnter(),
        [this](const Flow::FlowContext& transition)
        {
            for (const Tab& tab : Tabs())
                if (transition.TargetActiveState()->Name() == tab.m_screen)
                    *s_currentState = tab.m_state;
            ShowTabs();
        });
    Listen(UIRefreshCallbacks::OnMainMenuRefresh(), [this] { RefreshBadges(); });
}

void RIROTitleFramePopup::RefreshBadges() const
{
    for (const auto& badge : m_badgeComponents)
        badge->Refresh();
}

void RIROTitleFramePopup::ShowTabs() const
{
    for (const Tab& tab : Tabs())
    {
        const bool isOn = tab.m_state == CurrentState();
        tab.m_toggle->SetIsOnWithoutNotify(isOn);
        tab.m_toggle->OnToggleValueChanged(isOn);
    }
}

void RIROTitleFramePopup::Describe(Engine::TypeBuilder<RIROTitleFramePopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &RIROTitleFramePopup::m_customizationToggle, &RIROTitleFramePopup::m_menuToggle,
        &RIROTitleFramePopup::m_storeToggle, &RIROTitleFramePopup::m_badgeComponents>();
}

} // namespace Game
