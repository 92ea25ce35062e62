#pragma once

#include "game/interface/RIROPopup.h"
#include "game/screens/store/StoreContext.h"

namespace Game
{

// The tab where coins become chests. New players are led to their first one.
class StorePopup : public RIROPopup, public Flow::IStateExitHandler
{
public:
    using IContext = IStoreContext;

    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& context) override;
    Engine::Task<> OnExit(Flow::FlowContext& context) override;

    static void Describe(Engine::TypeBuilder<StorePopup>& type) { type.Base<RIROPopup>(); }

private:
    void ShowCoinTutorial();
    void OnCoinTutorialClicked() const;
};

} // namespace Game
