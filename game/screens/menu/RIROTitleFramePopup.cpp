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
            [this, tab](bool isOn)
            {
                // Who presses one while a screen is still coming goes on from there.
                const bool mustWait = Flow().IsTransitioning();
                if (isOn && (mustWait || Flow().Trigger(tab.m_screen)))
                    m_wish = {tab.m_state, !mustWait};
                ShowTabs();
            });
    Listen(
        Flow().OnTargetStateEnter(),
        [this](const Flow::FlowContext& transition) { Arrive(transition.TargetActiveState()->Name()); });
    Listen(UIRefreshCallbacks::OnMainMenuRefresh(), [this] { RefreshBadges(); });
}

void RIROTitleFramePopup::Arrive(std::string_view screen)
{
    const std::array<Tab, 3> tabs = Tabs();
    const auto here = std::ranges::find(tabs, screen, &Tab::m_screen);
    if (here != tabs.end())
        *s_currentState = here->m_state;
    if (here == tabs.end() || (m_wish && (m_wish->m_isOnItsWay || m_wish->m_state == here->m_state)))
        m_wish.reset();
    if (m_wish)
    {
        m_wish->m_isOnItsWay = true;
        Flow().EnqueueTrigger(std::string(std::ranges::find(tabs, m_wish->m_state, &Tab::m_state)->m_screen));
    }
    ShowTabs();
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
        const bool isOn = tab.m_state == (m_wish ? m_wish->m_state : CurrentState());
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
