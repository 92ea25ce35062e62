#pragma once

#include "packages/ui/button/SuperButtonVisual.h"

namespace UI
{

// Lets a button sound. Each is the path of an event, or empty.
class ButtonSoundVisual : public SuperButtonVisualHandler
{
public:
    void OnSelectionStateChanged(int selectionState, int buttonType, bool immediate) override;
    static void Describe(Engine::TypeBuilder<ButtonSoundVisual>& type);

private:
    std::string m_press;
    std::string m_release;
    std::string m_toggleOn;
    std::string m_toggleOff;

    int m_lastState = 0;
};

} // namespace UI
