#pragma once

#include "game/interface/RIROPopup.h"
#include "game/screens/store/StoreContext.h"

namespace Game
{

// The tab with all that is for sale. New players are led to their first chest.
class StorePopup : public RIROPopup, public Flow::IStateExitHandler
{
public:
    using IContext = IStoreContext;

    Engine::Task<> OnEnter(Flow::FlowContext& context) override;
    Engine::Task<> OnExit(Flow::FlowContext& context) override;

    // For buttons.
    void OnRestoreButtonPressed();

    static void Describe(Engine::TypeBuilder<StorePopup>& type);

private:
    void ShowCoinTutorial();
    void OnCoinTutorialClicked() const;
};

} // namespace Game
