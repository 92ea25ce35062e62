#pragma once

#include "engine/events/Event.h"
#include "packages/treeflowmanager/behaviours/FlowStateBehaviour.h"

#include <span>
#include <string>

namespace Game
{

class RIROFlowManager;

// The first state of the flow, which is also entered anew when another profile takes the player's place. It starts all
// managers while the player sees the loading screen, then leads new players into their first guided match, others where
// a link leads, and everybody else to the menu. When a manager can't start, the player is told so and can only quit.
class Boot : public Flow::FlowStateBehaviour
{
public:
    // Whether all managers have started once since the application began.
    static bool HasInitialized();
    // The names of the managers that are starting right now, and the event when this list has changed.
    static std::span<const std::string> LoadingText();
    static Engine::Event<>& OnBootTextChanged();

    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    // The loading screen's bar counts units, one for each scene. The managers take as long as so many scenes.
    float LoadingProgress() const override { return m_loadingProgress * float(Units); }
    int TrackProgress(bool loading) const override { return loading ? Units : 0; }

    static void Describe(Engine::TypeBuilder<Boot>& type);

private:
    static constexpr int Units = 8;

    Engine::Task<> BootFlow(RIROFlowManager& flow);
    Engine::Task<> Fail(RIROFlowManager& flow, std::string reason);
    void ProgressChanged(float progress, std::span<const std::string> activeInitialisers);

    float m_loadingProgress = 0;
};

} // namespace Game
