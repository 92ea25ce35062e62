#pragma once

#include "engine/ui/canvas/UIBehaviour.h"
#include "engine/ui/events/EventData.h"
#include "engine/ui/graphics/Graphic.h"

namespace Engine
{

// The base of controls: knows whether it is pressed, selected or can be used at all, and shows it.
class Selectable : public UIBehaviour,
                   public IPointerEnterHandler,
                   public IPointerExitHandler,
                   public IPointerDownHandler,
                   public IPointerUpHandler,
                   public ISelectHandler,
                   public IDeselectHandler,
                   public IMoveHandler
{
public:
    enum class SelectionState
    {
        Normal,
        Highlighted,
        Pressed,
        Selected,
        Disabled
    };

    // Whether it can be used, as far as it and the canvas groups above say.
    bool IsInteractable() const { return m_interactable && m_groupsAllowInteraction; }
    void SetInteractable(bool interactable);

    // The graphic that takes the colour of each state. None shows nothing.
    Ref<Graphic> m_targetGraphic;
    struct Colours
    {
        Colour m_normal;
        Colour m_highlighted{0.96F, 0.96F, 0.96F, 1};
        Colour m_pressed{0.78F, 0.78F, 0.78F, 1};
        Colour m_selected{0.96F, 0.96F, 0.96F, 1};
        Colour m_disabled{0.78F, 0.78F, 0.78F, 0.5F};
        float m_fadeDuration = 0.1F;

        void Visit(Archive& archive);
    };
    Colours m_colours;

    // Makes it the one that keys go to.
    void Select();

    void OnPointerEnter(PointerEventData& eventData) override;
    void OnPointerExit(PointerEventData& eventData) override;
    void OnPointerDown(PointerEventData& eventData) override;
    void OnPointerUp(PointerEventData& eventData) override;
    void OnSelect(EventData& eventData) override;
    void OnDeselect(EventData& eventData) override;
    // Selects the nearest control on that side.
    void OnMove(EventData& eventData, MoveDirection direction) override;

    void OnEnable() override;
    void OnDisable() override;
    void OnCanvasGroupChanged() override;
    void OnCanvasHierarchyChanged() override { OnCanvasGroupChanged(); }
    void OnAnimationApplied() override;
    static void Describe(TypeBuilder<Selectable>& type);

protected:
    SelectionState CurrentSelectionState() const;
    // Shows a state. At once, or in its own time.
    virtual void DoStateTransition(SelectionState state, bool instant);

private:
    void ShowState(bool instant = false);

    bool m_interactable = true;
    bool m_groupsAllowInteraction = true;
    bool m_isPointerInside = false;
    bool m_isPointerDown = false;
    bool m_hasSelection = false;
};

} // namespace Engine
