#include "game/stage/hand/ToyInputManager.h"

#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/graphics/Graphic.h"
#include "game/stage/hand/BallLocalInput.h"

namespace Game
{

using namespace Engine;

namespace
{

constexpr int BehindAllCanvases = -1000;

class TouchSurface : public Graphic
{
public:
    void OnPopulateMesh(Mesh& /*mesh*/) override {}
};

const RegisteredType<TouchSurface> s_surface;
const RegisteredType<ToyInputManager> s_manager;

} // namespace

ToyInputManager& ToyInputManager::Create(Transform& parent)
{
    GameObject& object = RectTransform::Create("Touch", &parent).GetGameObject();
    object.AddComponent<Canvas>().m_sortingOrder = BehindAllCanvases;
    object.AddComponent<TouchSurface>();
    return object.AddComponent<ToyInputManager>();
}

void ToyInputManager::SetControllers(BallLocalInput& ball, ILocalPlayerInputController& camera)
{
    m_ballLocalInput = &ball;
    m_cameraLocalInput = &camera;
}

bool ToyInputManager::IsAiming() const
{
    return m_currentInputController && m_currentInputController != m_cameraLocalInput;
}

void ToyInputManager::OnUpdate()
{
    if (m_currentInputController)
        m_currentInputController->Tick();
}

void ToyInputManager::OnPointerDown(PointerEventData& eventData)
{
    if (HasTouch())
        return;
    m_touchId = eventData.m_pointerId;
    m_currentInputController = FindController(eventData.m_position);
    if (m_currentInputController)
        m_currentInputController->InputScreenPress(eventData.m_position);
    m_onScreenPressed.Raise();
}

// A finger at a ball that can't be shot yet was not meant for the camera.
ILocalPlayerInputController* ToyInputManager::FindController(Vector2 screenPosition) const
{
    if (!m_ballLocalInput->IsInBallTouchRange(screenPosition))
        return m_cameraLocalInput;
    return m_ballLocalInput->IsValidStateForControl() ? m_ballLocalInput : nullptr;
}

void ToyInputManager::OnInitialisePotentialDrag(PointerEventData& eventData)
{
    eventData.m_useDragThreshold = false;
}

void ToyInputManager::OnDrag(PointerEventData& eventData)
{
    if (m_touchId == eventData.m_pointerId && m_currentInputController)
        m_currentInputController->InputScreenMove(eventData.m_position);
}

void ToyInputManager::OnPointerUp(PointerEventData& eventData)
{
    if (m_touchId != eventData.m_pointerId)
        return;
    if (auto* controller = std::exchange(m_currentInputController, nullptr))
        eventData.m_isCancelled ? controller->InputScreenCancel()
                                : controller->InputScreenRelease(eventData.m_position);
    m_onScreenReleased.Raise();
    m_touchId.reset();
}

} // namespace Game
