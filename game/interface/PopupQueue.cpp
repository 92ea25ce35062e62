#include "game/interface/PopupQueue.h"

#include "game/followers/GameManager.h"
#include "game/interface/GenericMessagePopup.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/interface/RIROFlowManager.h"
#include "game/start/RIROLinkManager.h"

#include <algorithm>
#include <cassert>

namespace Game
{

PopupQueue::PopupQueue(RIROFlowManager& flow)
    : m_flow(flow),
      m_stateChanges(flow.OnStateChangeStart(), [this](const Flow::FlowContext& change) { OnStateChange(change); }),
      m_transitionEnds(flow.OnTransitionCompleted(), [this] { OpenNext(); }),
      m_restarts(flow.OnRestartFlow(), [this] { m_popups.clear(); }) // They were another player's.
{
}

void PopupQueue::Add(Flow::TriggerCommand popup)
{
    const Flow::FlowState* state = m_flow.m_flowMachine->FindState(popup.m_trigger);
    assert(state);
    m_popups.push_back({std::move(popup), state});
    Update();
}

void PopupQueue::GiveWay(const Flow::FlowState& popup)
{
    m_givesWay = &popup;
    std::erase_if(m_popups, [&popup](const Popup& open) { return open.m_isOpen && open.m_state == &popup; });
    Update();
}

void PopupQueue::Update()
{
    if (!m_flow.IsTransitioning())
        OpenNext();
}

// At the end of a transition it follows at once, so that nobody presses anything in between.
void PopupQueue::OpenNext()
{
    constexpr int MostAttempts = 5; // Some can't be shown.

    for (Popup& popup : m_popups)
        popup.m_isOpen &= popup.m_state->Parent() != nullptr;
    std::erase_if(m_popups, [](const Popup& popup) { return !popup.m_isOpen && popup.m_attempts == MostAttempts; });
    const auto next = std::ranges::find_if(m_popups, [this](const Popup& popup) { return CanOpen(popup); });
    if (next == m_popups.end())
        return;
    next->m_isOpen = true;
    ++next->m_attempts;
    m_flow.ReliableTrigger(next->m_trigger);
}

bool PopupQueue::CanOpen(const Popup& popup) const
{
    const ScreenServices& game = m_flow.Game();
    Flow::FlowState* active = m_flow.ActiveState();
    if (popup.m_isOpen || !m_flow.m_hasStarted || !active || game.m_messages.IsShowing() ||
        game.m_loadingScreen.IsStaying())
        return false;
    const bool leadsThere = active->GetTrigger(popup.m_trigger.m_trigger);
    if (m_flow.IsInRoom()) // Nobody is disturbed while they play.
        return leadsThere && game.m_game.CurrentState() == GamePhase::Results;
    if (game.m_links.IsWaiting()) // In the next frame it leads elsewhere.
        return false;
    return leadsThere || active == m_givesWay || !active->ParentDynamicState();
}

// Back to what it lies over: it has been closed.
void PopupQueue::OnStateChange(const Flow::FlowContext& transition)
{
    m_givesWay = nullptr;
    std::erase_if(
        m_popups, [&transition](const Popup& popup)
        { return popup.m_isOpen && popup.m_state->Parent() == transition.TargetActiveState(); });
}

} // namespace Game
