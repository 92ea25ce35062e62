#pragma once

#include "game/stage/Backdrop.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"

namespace Game
{

class BallBoostVisualsComponent;
class GoalFlag;
struct ScreenServices;

// What is seen behind the menus: the player's own ball before their own flag, from a camera that sways
// a little. Now and then the ball takes a jump.
class MainMenuBackground : public Backdrop, public Flow::IStatePushHandler, public Flow::IStatePopHandler
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnPop(Flow::FlowContext& context) override;
    void OnUpdate() override;

    // After a change of what the player wears. The flag's can be seen to change.
    void RefreshVisuals() { RefreshVisualsAsync(true).Forget(); }
    Engine::Task<> RefreshVisualsAsync(bool playFlagAnim);

    static void Describe(Engine::TypeBuilder<MainMenuBackground>& type);

private:
    Engine::Task<> ShowCourse() const;
    void AddBall();
    void AddFlag();
    void MoveCamera() const;
    void MoveBall() const;

    std::string m_environment;
    std::string m_level;
    int m_node = 0;
    int m_ballPlayerIndex = 1; // Whose colour the ball has, if it is the plain one.
    Engine::Vector3 m_ballPlace;
    Engine::Vector3 m_flagPlace; // At the foot of its pole.
    Engine::Vector3 m_eye;       // In the middle of the camera's sway around the ball.
    Engine::Vector3 m_lookAt;

    const ScreenServices* m_game = nullptr; // From the push on.
    Engine::Ref<BallBoostVisualsComponent> m_ball;
    Engine::Ref<GoalFlag> m_flag;
};

} // namespace Game
