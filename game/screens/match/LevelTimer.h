#pragma once

#include "engine/animation/AnimationCurve.h"
#include "game/screens/match/ToyUIPart.h"
#include "packages/audio/AudioEventGuid.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// The time that a level goes on. Towards the end it pulses once a second. When a goal has cut it short, it jumps in
// red.
class LevelTimer : public ToyUIPart
{
public:
    void SimulationUpdated() override;
    static void Describe(Engine::TypeBuilder<LevelTimer>& type);

private:
    // Begins the alarm where the level's end has come nearer by more than the time that has passed.
    void LookForAlarm(std::int64_t end, std::int64_t now);
    void SwapColours();

    Engine::Ref<UI::LocaliseSmartText> m_playingTimerText;
    Engine::AnimationCurve m_timesAlmostUpScaleCurve;
    Engine::Ref<Engine::Graphic> m_plate;
    Engine::Colour m_otherPlateColour; // That of the alarm, and during one the usual colour.
    Engine::Colour m_otherTextColour;
    Sounds::AudioEventGuid m_alarmSound;

    std::int64_t m_shownSeconds = -1;
    float m_shownScale = 1;
    std::int64_t m_end = 0; // The level's, when it was last looked at.
    std::int64_t m_alarmEnd = 0;
    bool m_isAlarmed = false;
};

} // namespace Game
