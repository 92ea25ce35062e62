#include "packages/ui/button/ButtonSoundVisual.h"

#include "engine/audio/Audio.h"
#include "engine/objects/Values.h"

namespace UI
{

namespace
{

const Engine::RegisteredType<ButtonSoundVisual> s_type;

void Play(const std::string& event)
{
    Engine::Audio& audio = Engine::Audio::Current();
    if (!event.empty())
        audio.PlayOneShot(audio.IdOf(event));
}

} // namespace

void ButtonSoundVisual::Describe(Engine::TypeBuilder<ButtonSoundVisual>& type)
{
    type.Base<Engine::Component>();
    type.Field<&ButtonSoundVisual::m_press>("m_press");
    type.Field<&ButtonSoundVisual::m_release>("m_release");
    type.Field<&ButtonSoundVisual::m_toggleOn>("m_toggleOn");
    type.Field<&ButtonSoundVisual::m_toggleOff>("m_toggleOff");
}

void ButtonSoundVisual::OnSelectionStateChanged(int selectionState, int, bool immediate)
{
    const int changes = std::exchange(m_lastState, selectionState) ^ selectionState;
    if (immediate)
        return;
    if (changes & Pressed)
        Play(selectionState & Pressed ? m_press : m_release);
    if (changes & ToggleOn)
        Play(selectionState & ToggleOn ? m_toggleOn : m_toggleOff);
}

} // namespace UI
