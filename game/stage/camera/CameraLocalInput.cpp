#include "game/stage/camera/CameraLocalInput.h"

#include "engine/objects/Transform.h"
#include "game/stage/camera/CameraDolly.h"

#include <numbers>

namespace Game
{

using namespace Engine;
using OrbitState = CameraDolly::OrbitState;

namespace
{
const RegisteredType<CameraLocalInput> s_input;
} // namespace

void CameraLocalInput::InputScreenPress(Vector2 screenPosition)
{
    m_lastPosition = screenPosition;
    m_distanceMoved = 0;
    const OrbitState state = m_cameraDolly->ControlState();
    if (state != OrbitState::Introduction && state != OrbitState::Tracker)
        return;
    m_cameraDolly->SetOrbitState(OrbitState::Player);
    m_cameraDolly->SetIsFocusingEntity(false);
    m_cameraDolly->CancelRotation();
}

void CameraLocalInput::InputScreenMove(Vector2 screenPosition)
{
    const Vector3 centre = m_cameraDolly->GetCamera().WorldToScreenPoint(m_cameraDolly->GetTransform().Position());
    const Vector2 from = m_lastPosition - Vector2{centre.x, centre.y};
    const Vector2 to = screenPosition - Vector2{centre.x, centre.y};
    const float turn = std::atan2(from.x * to.y - from.y * to.x, from.x * to.x + from.y * to.y);
    const float degrees = turn * 180 / std::numbers::pi_v<float>;
    m_cameraDolly->RotateAroundY(Inverted.Get() ? -degrees : degrees);
    m_distanceMoved += Length(screenPosition - m_lastPosition);
    m_lastPosition = screenPosition;
}

void CameraLocalInput::InputScreenRelease(Vector2 /*screenPosition*/)
{
    if (m_distanceMoved < 1)
        m_onTapped.Raise();
}

} // namespace Game
