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
    // Whether the level was cut short less than a second ago.
    bool IsAlarmed(std::int64_t end, std::int64_t now);
    void SwapColours();

    Engine::Ref<UI::LocaliseSmartText> m_playingTimerText;
    Engine::AnimationCurve m_timesAlmostUpScaleCurve;
    Engine::Ref<Engine::Graphic> m_plate;
    Engine::Colour m_alarmPlateColour; // The usual one during an alarm. So is the text's.
    Engine::Colour m_alarmTextColour;
    Sounds::AudioEventGuid m_alarmSound;

    std::int64_t m_shownSeconds = -1;
    float m_shownScale = 1;
    std::int64_t m_end = 0; // The level's, when it was last looked at.
    std::int64_t m_alarmEnd = 0;
    bool m_isAlarmed = false;
};

} // namespace Game
