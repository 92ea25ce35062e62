#include "game/screens/menu/RIROTitleFramePopup.h"

#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RIROTitleFramePopup> s_type;
} // namespace

std::array<RIROTitleFramePopup::Tab, 3> RIROTitleFramePopup::Tabs() const
{
    return {
        {{m_customizationToggle.Get(), "Customization"},
         {m_menuToggle.Get(), "MainMenu"},
         {m_storeToggle.Get(), "Store"}}};
}

Engine::Task<> RIROTitleFramePopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    for (const Tab& tab : Tabs())
        tab.m_toggle->m_onValueChanged.Add(
            [this, state = tab.m_state](bool isOn)
            {
                if (isOn && !Flow().IsTransitioning())
                    Flow().Trigger(state);
                else
                    ShowState();
            });
    m_stateChanged = {Flow().OnStateChangeEnd(), [this](const Flow::FlowContext&) { ShowState(); }};
}

void RIROTitleFramePopup::ShowState()
{
    const Flow::FlowState* active = Flow().ActiveState();
    for (const Tab& tab : Tabs())
        tab.m_toggle->SetIsOnWithoutNotify(active && active->Name() == tab.m_state);
}

void RIROTitleFramePopup::Describe(Engine::TypeBuilder<RIROTitleFramePopup>& type)
{
    type.Base<RIROPopup>();
    type.Field<&RIROTitleFramePopup::m_customizationToggle>("m_customizationToggle");
    type.Field<&RIROTitleFramePopup::m_menuToggle>("m_menuToggle");
    type.Field<&RIROTitleFramePopup::m_storeToggle>("m_storeToggle");
}

} // namespace Game
