#pragma once

#include "engine/events/Event.h"
#include "packages/treeflowmanager/behaviours/FlowStateBehaviour.h"

#include <span>
#include <string>

namespace Game
{

class RIROFlowManager;

// The state in which the game starts, and starts again with another profile: all managers come up, then the player goes
// on to the menu, where a link leads, or into the first guided match.
class Boot : public Flow::FlowStateBehaviour
{
public:
    // The start has been through at least once.
    static bool HasInitialized();
    // The managers that are at work, and the news that they are others now.
    static std::span<const std::string> LoadingText();
    static Engine::Event<>& OnBootTextChanged();

    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    // Most of the time goes by here.
    float LoadingProgress() const override { return m_loadingProgress * float(Units); }
    int TrackProgress(bool loading) const override { return loading ? Units : 0; }

    static void Describe(Engine::TypeBuilder<Boot>& type);

private:
    static constexpr int Units = 8; // Where a scene counts as one.

    Engine::Task<> BootFlow(RIROFlowManager& flow);
    Engine::Task<> Fail(RIROFlowManager& flow, std::string reason);
    void ProgressChanged(float progress, std::span<const std::string> activeInitialisers);

    float m_loadingProgress = 0;
};

} // namespace Game
