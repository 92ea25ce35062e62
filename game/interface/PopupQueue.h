#pragma once

#include "engine/events/Event.h"
#include "packages/treeflowmanager/flow/FlowTrigger.h"

#include <vector>

namespace Flow
{
class FlowContext;
class FlowState;
} // namespace Flow

namespace Game
{

class RIROFlowManager;

// The popups that open by themselves, rather than by a press on what shows: what the player has won, is offered or is
// asked. They wait for each other, and for whatever the player has open. Each stays until it is closed; one that goes
// with its screen, because a match begins or ends, say, comes again.
class PopupQueue
{
public:
    explicit PopupQueue(RIROFlowManager& flow);

    // The trigger has the name of its popup.
    void Add(Flow::TriggerCommand popup);
    // Neither does one wait, nor is one open.
    bool IsEmpty() const { return m_popups.empty(); }

    // That popup has done its work. It needn't be closed before the next one, which takes its place.
    void GiveWay(const Flow::FlowState& popup);

    // Once a frame: opens the next one when it is time.
    void Update();

private:
    struct Popup
    {
        Flow::TriggerCommand m_trigger;
        const Flow::FlowState* m_state;
        bool m_isOpen = false; // Or opening.
        int m_attempts = 0;
    };

    void OpenNext();
    bool CanOpen(const Popup& popup) const;
    void OnStateChange(const Flow::FlowContext& transition);

    RIROFlowManager& m_flow;
    std::vector<Popup> m_popups;
    const Flow::FlowState* m_givesWay = nullptr;
    Engine::Subscription<const Flow::FlowContext&> m_stateChanges;
    Engine::Subscription<> m_transitionEnds;
    Engine::Subscription<> m_restarts;
};

} // namespace Game
