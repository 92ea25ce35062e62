#pragma once

#include "engine/graphics/Camera.h"
#include "game/followers/GameManager.h"

namespace Game
{

struct Level;

// The rig that carries the match's camera. It follows a target, turned so that the hole lies ahead; the further the
// hole, the higher the camera and the more it sees.
class CameraDolly : public Engine::Component
{
public:
    static constexpr int ExecutionOrder = 100; // Once everything has moved.

    enum class OrbitState // Who turns it.
    {
        None,
        Introduction,
        Player,
        Tracker // It follows a shot.
    };
    enum class HeightState
    {
        Introduction,
        Default
    };
    enum class OffsetState
    {
        None,
        Default, // With room to pull back from the ball.
        Spectating
    };

    Engine::Camera& GetCamera() const { return *m_camera; }
    OrbitState ControlState() const { return m_orbitState; }

    // Targets have to stay until others are set. One that goes is none.
    void SetChaseTarget(const Engine::Transform* target, bool snapToPosition);
    // Introduces a level, looking the way that the balls will go.
    void ShowLevel(const Level& level, const Engine::Transform& goal);

    void SetIsFocusingEntity(bool focuses) { m_isFocusing = focuses; }
    void SetOrbitState(OrbitState state) { m_orbitState = state; }
    void SetHeightState(HeightState state);
    void SetOffsetState(OffsetState state) { m_offsetState = state; }
    void OnStageChanged(GameManager::Stage stage);

    void RotateAroundY(float degrees);
    void CancelRotation();

    void OnWake() override;
    void OnLateUpdate() override;

private:
    void SnapToTarget();
    void Focus(const Engine::Vector3& from);
    void RestartBlend();
    void UpdateHeights();
    float FindAside() const;
    void LookAtTarget();
    Engine::Quaternion Offset() const;
    float GetSwivelHeight() const;
    float GetCameraFOV() const;
    float GetOrbitHardness() const;
    float HowFar() const;

    Engine::Camera* m_camera = nullptr;
    Engine::Transform* m_swivel = nullptr;
    const Level* m_level = nullptr;
    Engine::Vector3 m_middle; // Of the course.
    Engine::Ref<Engine::Transform> m_targetObject;
    Engine::Ref<Engine::Transform> m_goalObject;

    OrbitState m_orbitState = OrbitState::Player;
    HeightState m_heightState = HeightState::Introduction;
    OffsetState m_offsetState = OffsetState::Default;
    bool m_isFocusing = true;
    Engine::Quaternion m_targRotation;
    Engine::Vector3 m_currTrackPosition;
    float m_aside = 0; // To the right, where more of the course is.

    // Heights and fields of view change together.
    struct Framing
    {
        float m_height;
        float m_fieldOfView;
    };
    Framing m_old{};
    Framing m_current{};
    float m_swivelHeightDelta = 0; // Seconds since the change began.
};

} // namespace Game
