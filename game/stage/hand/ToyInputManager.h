#pragma once

#include "engine/events/Event.h"
#include "engine/ui/events/EventData.h"
#include "game/stage/hand/ILocalPlayerInputController.h"
#include "packages/core/singletons/Singleton.h"

namespace Game
{

class BallLocalInput;

// The screen behind all buttons. It follows one finger at a time: one that comes down near the player's ball aims, any
// other turns the camera.
class ToyInputManager : public Core::SceneSingleton<ToyInputManager>,
                        public Engine::IPointerDownHandler,
                        public Engine::IPointerUpHandler,
                        public Engine::IInitialisePotentialDragHandler,
                        public Engine::IDragHandler
{
public:
    static ToyInputManager& Create(Engine::Transform& parent);

    // Once. Both have to outlive it.
    void SetControllers(BallLocalInput& ball, ILocalPlayerInputController& camera);

    bool HasTouch() const { return m_touchId.has_value(); }
    bool IsAiming() const;
    Engine::Event<>& OnScreenPressed() { return m_onScreenPressed; }
    Engine::Event<>& OnScreenReleased() { return m_onScreenReleased; }

    void OnUpdate() override;
    void OnPointerDown(Engine::PointerEventData& eventData) override;
    void OnInitialisePotentialDrag(Engine::PointerEventData& eventData) override;
    void OnDrag(Engine::PointerEventData& eventData) override;
    void OnPointerUp(Engine::PointerEventData& eventData) override;

private:
    ILocalPlayerInputController* FindController(Engine::Vector2 screenPosition) const;

    BallLocalInput* m_ballLocalInput = nullptr;
    ILocalPlayerInputController* m_cameraLocalInput = nullptr;
    ILocalPlayerInputController* m_currentInputController = nullptr; // None while the touch does nothing.
    std::optional<int> m_touchId;
    Engine::Event<> m_onScreenPressed;
    Engine::Event<> m_onScreenReleased;
};

} // namespace Game
