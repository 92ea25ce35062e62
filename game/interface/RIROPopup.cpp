/*
 * Links a screen to the flow that pushed it. OnPush keeps pointers to the flow manager, the
 * transition and the target state, and closing, opening and giving way all work through them, so
 * none of those may be called earlier. ClosePopup and OpenPopup send triggers to the flow, while
 * GiveWay hands the kept state to its popups.
 */
#include "game/interface/RIROPopup.h"

#include "engine/context/Context.h"
#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RIROPopup> s_type;
const Engine::ApplicationState<Engine::Event<>> s_mainMenuRefresh;
const Engine::ApplicationState<Engine::Event<>> s_customizationChanged;
const Engine::ApplicationState<Engine::Event<>> s_customizationTabChanged;
} // namespace

RIROPopup& RIROPopup::Of(const Engine::Component& part)
{
    if (auto* popup = part.GetGameObject().GetComponentInParent<RIROPopup>(true))
        return *popup;
    throw std::logic_error(Engine::Format("{0} is on no screen.", part.Name()));
}

Engine::Task<> RIROPopup::OnPush(Flow::FlowContext& context)
{
    // A cast to a reference, so a manager of another type throws std::bad_cast here and not at
    // some later use of m_flow.
    m_flow = &dynamic_cast<RIROFlowManager&>(context.Manager());
    m_transition = &context;
    m_state = context.TargetActiveState();
    m_onPushAudio.PlayOneShot();
    co_return;
}

Engine::Task<> RIROPopup::OnEnter(Flow::FlowContext& /*context*/)
{
    m_onEnterAudio.PlayOneShot();
    co_return;
}

void RIROPopup::ClosePopup()
{
    const bool isClosing = m_transition->TargetActiveState() != m_state;
    // The exchange lets the first press during a transition through to TriggerNext and sets the
    // flag, so a second one stops here. When isClosing is true the flag isn't touched.
    if (isClosing || (m_flow->IsTransitioning() && std::exchange(m_closesOnceOpen, true)))
        return;
    m_onExitAudio.PlayOneShot();
    m_flow->TriggerNext({"Back"});
}

void RIROPopup::OpenPopup(std::string trigger, Flow::UserData context) const
{
    if (!m_flow->IsCovered(*GetGameObject().GetScene()))
        m_flow->ReliableTriggerWithContext(std::move(trigger), std::move(context));
}

void RIROPopup::GiveWay() const
{
    m_flow->Popups().GiveWay(*m_state);
}

void RIROPopup::Describe(Engine::TypeBuilder<RIROPopup>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&RIROPopup::m_onPushAudio, &RIROPopup::m_onEnterAudio, &RIROPopup::m_onExitAudio>();
    type.Method<&RIROPopup::ClosePopup>("ClosePopup");
}

Engine::Event<>& UIRefreshCallbacks::OnMainMenuRefresh()
{
    return *s_mainMenuRefresh;
}

Engine::Event<>& UIRefreshCallbacks::OnCustomizationChanged()
{
    return *s_customizationChanged;
}

Engine::Event<>& UIRefreshCallbacks::OnCustomizationTabChanged()
{
    return *s_customizationTabChanged;
}

} // namespace Game
