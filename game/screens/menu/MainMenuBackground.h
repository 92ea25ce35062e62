#pragma once

#include "game/stage/StageView.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"

namespace Game
{

class IMatchStage;
class RIROFlowManager;

// What is seen behind the menus: a ball at the start of a course, from a camera that sways a little.
class MainMenuBackground : public StageView, public Flow::IStatePushHandler, public Flow::IStatePopHandler
{
public:
    std::string m_environment;
    std::string m_level;
    int m_node = 0;
    int m_ballPlayerIndex = 1; // Whose colour the ball has.

    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnPop(Flow::FlowContext& context) override;
    void OnUpdate() override;

    static void Describe(Engine::TypeBuilder<MainMenuBackground>& type);

private:
    void PlaceBall(const Engine::Vector3& place);

    Engine::Ref<Engine::Camera> m_camera;
    Engine::Ref<Engine::Camera> m_matchCamera; // Rests meanwhile.
    Engine::Vector3 m_ball;
    Engine::Vector3 m_way; // From there to the goal.
};

} // namespace Game
