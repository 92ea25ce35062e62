#pragma once

#include "engine/events/Event.h"
#include "engine/objects/Component.h"
#include "game/profile/ProfileValue.h"
#include "game/stage/hand/ILocalPlayerInputController.h"

namespace Game
{

class CameraDolly;

// Lets a finger turn the match's camera around what it looks at.
class CameraLocalInput : public Engine::Component, public ILocalPlayerInputController
{
public:
    inline static const ProfileBool Inverted{ProfileKind::Note, "CAMERA_INVERTED"};

    // Once. It has to outlive this.
    void Follow(CameraDolly& dolly) { m_cameraDolly = &dolly; }

    // A finger went down and up without moving.
    Engine::Event<>& OnTapped() { return m_onTapped; }

    void Tick() override {}
    void InputScreenPress(Engine::Vector2 screenPosition) override;
    void InputScreenMove(Engine::Vector2 screenPosition) override;
    void InputScreenRelease(Engine::Vector2 screenPosition) override;

private:
    CameraDolly* m_cameraDolly = nullptr;
    Engine::Vector2 m_lastPosition;
    float m_distanceMoved = 0; // Pixels.
    Engine::Event<> m_onTapped;
};

} // namespace Game
