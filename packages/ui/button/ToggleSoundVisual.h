#pragma once

#include "packages/audio/AudioEventGuid.h"
#include "packages/ui/button/SuperButtonVisual.h"

namespace UI
{

// Lets a toggle sound as it changes.
class ToggleSoundVisual : public SuperButtonVisualHandler
{
public:
    void OnSelectionStateChanged(int selectionState, int buttonType, bool immediate) override;
    static void Describe(Engine::TypeBuilder<ToggleSoundVisual>& type);

private:
    Sounds::AudioEventGuid m_on;
    Sounds::AudioEventGuid m_off;

    bool m_isOn = false;
};

} // namespace UI
