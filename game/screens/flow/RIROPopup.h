#pragma once

#include "game/screens/flow/RIROFlowManager.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"

namespace Game
{

// The base of the game's screens and popups. It stands before the window on a root object of its state's scene.
class RIROPopup : public Engine::Component, public Flow::IStateEnterHandler, public Flow::IStatePushHandler
{
public:
    // What overrides this calls it first.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& /*context*/) override { co_return; }

    // For buttons.
    void ClosePopup();

    static void Describe(Engine::TypeBuilder<RIROPopup>& type);

protected:
    // These are there from the push on.
    RIROFlowManager& Flow() const { return *m_flow; }
    const ScreenServices& Game() const { return m_flow->Game(); }

private:
    RIROFlowManager* m_flow = nullptr;
};

} // namespace Game
