#pragma once

#include "game/interface/RIROPopup.h"
#include "game/screens/replay/ReplayControls.h"

namespace Game
{

// Shows a recorded match on the stage, as the player saw it who recorded it. The developers' menu opens it.
class ReplayScreen : public RIROPopup, public Flow::IStatePopHandler
{
public:
    // With the path of the file.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnPop(Flow::FlowContext& context) override;

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<ReplayScreen>& type);

private:
    Engine::Ref<ReplayControls> m_controls;
    std::optional<Rollback::ReplayRunner> m_replay;
};

} // namespace Game
