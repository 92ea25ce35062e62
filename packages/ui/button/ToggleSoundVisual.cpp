#include "packages/ui/button/ToggleSoundVisual.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<ToggleSoundVisual> s_type;
} // namespace

void ToggleSoundVisual::Describe(Engine::TypeBuilder<ToggleSoundVisual>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ToggleSoundVisual::m_on, &ToggleSoundVisual::m_off>();
}

void ToggleSoundVisual::OnSelectionStateChanged(int selectionState, int, bool immediate)
{
    const bool isOn = (selectionState & ToggleOn) != 0;
    if (std::exchange(m_isOn, isOn) != isOn && !immediate)
        (isOn ? m_on : m_off).PlayOneShot();
}

} // namespace UI
