#pragma once

#include "engine/events/Event.h"
#include "game/effects/PoolableVFX.h"
#include "game/stage/Backdrop.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"

namespace Game
{

class BallBoostVisualsComponent;
class GoalFlag;
struct RIROPlayer;
struct ScreenServices;

// What is seen behind the menus: the player's own ball before their own flag, from a camera that sways
// a little. Now and then the ball takes a jump, and whenever it shows something new.
class MainMenuBackground : public Backdrop,
                           public Flow::IStatePushHandler,
                           public Flow::IStatePopHandler,
                           private IVFXOwner
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnPop(Flow::FlowContext& context) override;
    void OnUpdate() override;
    void OnDestroy() override;

    // After a change of what the player wears. The flag's can be seen to change.
    void RefreshVisuals() { RefreshVisualsAsync(true).Forget(); }
    Engine::Task<> RefreshVisualsAsync(bool playFlagAnim);

    // Lets the ball fly around its flag and come back to the viewer, with its trail behind it.
    void TakeLoop();

    static void Describe(Engine::TypeBuilder<MainMenuBackground>& type);

private:
    Engine::Task<> ShowCourse() const;
    void AddBall();
    void AddFlag();
    void MoveCamera();
    void MoveBall() const;
    void PlayGoalEffect(const RIROPlayer& player);
    void OnVFXEnded(PoolableVFX& effect) override;
    void OnVFXDespawned(PoolableVFX&) override {}

    std::string m_environment;
    std::string m_level;
    int m_node = 0;
    int m_ballPlayerIndex = 1; // Whose colour the ball has, if it is the plain one.
    Engine::Vector3 m_ballPlace;
    Engine::Vector3 m_flagPlace; // At the foot of its pole.
    Engine::Vector3 m_eye;       // In the middle of the camera's sway around the ball.
    Engine::Vector3 m_lookAt;
    Engine::Vector3 m_lookAtInWardrobe;

    const ScreenServices* m_game = nullptr; // From the push on.
    Engine::Ref<BallBoostVisualsComponent> m_ball;
    Engine::Ref<GoalFlag> m_flag;
    float m_wardrobe = 0; // How far the camera has turned to it, up to 1.
    double m_lastJump = 0;
    Engine::Vector3 m_loop;     // To the side of the loop that the ball takes. None when it jumps.
    std::int32_t m_trailId = 0; // These were shown last.
    std::int32_t m_goalVfxId = 0;
    Engine::Subscription<> m_customizationChanged;
};

} // namespace Game
