#pragma once

#include "engine/ui/controls/ControlEvent.h"
#include "engine/ui/controls/Selectable.h"

namespace Engine
{

class Button : public Selectable, public IPointerClickHandler, public ISubmitHandler
{
public:
    ControlEvent<> m_onClick;

    // As a click does. For fields, say, whose text it takes.
    void Press();

    void OnPointerClick(PointerEventData& eventData) override;
    void OnSubmit(EventData& eventData) override;
    static void Describe(TypeBuilder<Button>& type);
};

// A control that is on or off.
class Toggle : public Selectable, public IPointerClickHandler, public ISubmitHandler
{
public:
    ControlEvent<bool> m_onValueChanged;

    bool IsOn() const { return m_isOn; }
    void SetIsOn(bool isOn);
    void SetIsOnWithoutNotify(bool isOn);

    void OnPointerClick(PointerEventData& eventData) override;
    void OnSubmit(EventData& eventData) override;
    void OnEnable() override;
    static void Describe(TypeBuilder<Toggle>& type);

private:
    void Flip();

    bool m_isOn = false;
    Ref<Graphic> m_graphic; // Seen while it is on.
};

} // namespace Engine
