#pragma once

#include "engine/animation/AnimationCurve.h"
#include "game/screens/match/ToyUIPart.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// The time that a level goes on. Towards the end it pulses once a second.
class LevelTimer : public ToyUIPart
{
public:
    void SimulationUpdated() override;
    static void Describe(Engine::TypeBuilder<LevelTimer>& type);

private:
    Engine::Ref<UI::LocaliseSmartText> m_playingTimerText;
    Engine::AnimationCurve m_timesAlmostUpScaleCurve;

    std::int64_t m_shownSeconds = -1;
    float m_shownScale = 1;
};

} // namespace Game
