#pragma once

#include "engine/graphics/Camera.h"
#include "game/followers/GameManager.h"
#include "game/world/Level.h"

namespace Game
{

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
    void SetChaseTarget(const Engine::Transform& target, bool snapToPosition);
    // Turns it to the zone's place in place of the hole, until another zone or level.
    void SetFocusOverride(const Level::CameraZone& zone);
    // Stays close for a moment, for what plays at the hole.
    void Celebrate();
    // Introduces a level at its hole, looking the way that the player's ball will go from its start.
    void ShowLevel(const Level& level, const Engine::Transform& goal, const Engine::Vector3& start);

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
    void FitFieldOfView() const;
    void Turn(float seconds);
    void LookAtTarget();
    void PlaceCamera();
    float FindAside() const;
    Engine::Vector3 FindShift() const;
    Engine::Quaternion Offset() const;
    float GetSwivelHeight() const;
    float GetCameraFOV() const;
    float GetOrbitHardness() const;
    float HowFar() const;

    Engine::Camera* m_camera = nullptr;
    Engine::Transform* m_swivel = nullptr;
    const Level* m_level = nullptr;
    Engine::Vector3 m_start;
    Engine::Vector3 m_middle; // Of the course, or of the part where the player's ball is.
    Engine::Ref<Engine::Transform> m_targetObject;
    Engine::Ref<Engine::Transform> m_goalObject;
    float m_timeAtTarget = 0; // Seconds since it got the target.
    std::optional<Engine::Vector3> m_focusOverride;

    OrbitState m_orbitState = OrbitState::Player;
    HeightState m_heightState = HeightState::Introduction;
    OffsetState m_offsetState = OffsetState::Default;
    bool m_isFocusing = true;
    Engine::Quaternion m_targRotation;
    float m_turnSpeed = 0; // Degrees a second.
    Engine::Vector3 m_currTrackPosition;
    float m_aside = 0;       // To the right, where more of the course is.
    Engine::Vector3 m_shift; // Of the camera, as it looks: to the right, up and ahead.

    // Heights and fields of view change together.
    struct Framing
    {
        float m_height;
        float m_fieldOfView;
    };
    Framing m_old{};
    Framing m_current{};
    float m_swivelHeightDelta = 0; // Seconds since the change began.
    float m_celebrationTime = 0;   // Seconds that are left of it.
};

} // namespace Game
