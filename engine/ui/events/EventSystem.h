#pragma once

#include "engine/objects/Component.h"
#include "engine/ui/events/EventData.h"

#include <vector>

namespace Engine
{

// Takes what the person does, finds what it is meant for, and calls the handlers there. While it is disabled, the
// interface doesn't react.
class EventSystem : public Component
{
public:
    // Before all other components.
    static constexpr int ExecutionOrder = -30000;

    // The enabled one; none without. Of several, the first in their execution order takes all input.
    static EventSystem* Current();

    // A pointer that has moved no further than this, in pixels, still clicks.
    int m_pixelDragThreshold = 10;

    GameObject* CurrentSelected() const { return m_selected.Get(); }
    void SetSelected(GameObject* selected);

    // What a press at a place on the screen would reach, and the camera that shows it.
    struct Hit
    {
        GameObject* m_object = nullptr;
        Camera* m_camera = nullptr;
    };
    static Hit Raycast(Vector2 screenPoint);

    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnEnable() override;
    void OnDisable() override;
    static void Describe(TypeBuilder<EventSystem>& type);

private:
    std::shared_ptr<PointerEventData> PointerOf(const PointerEvent& event);
    void Process(const PointerEvent& event);
    void LetGo();
    void Hover(PointerEventData& pointer, GameObject* over);
    void Press(PointerEventData& pointer);
    void Release(PointerEventData& pointer, bool clicks);
    void Move(PointerEventData& pointer);
    void ProcessKeys();

    std::vector<std::shared_ptr<PointerEventData>> m_pointers;
    Ref<GameObject> m_selected;
};

} // namespace Engine
