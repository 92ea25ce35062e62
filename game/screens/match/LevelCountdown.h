#pragma once

#include "engine/animation/AnimationCurve.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "game/screens/match/ToyUIPart.h"
#include "packages/audio/AudioEventGuid.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Counts down to a level, a step each second: the round's title, if rounds have numbers, and then the texts. The last
// one shows as play begins, until a finger comes down.
class LevelCountdown : public ToyUIPart
{
public:
    void SimulationUpdated() override;
    static void Describe(Engine::TypeBuilder<LevelCountdown>& type);

private:
    static constexpr int Over = -1;

    std::int64_t TimeLeftMS() const;
    void ShowStep(int step);
    void ShowTitle(bool isVisible);
    void PlaySound(int step) const;

    Engine::Ref<Engine::CanvasGroup> m_countdownTextContainer;
    Engine::AnimationCurve m_countdownAlphaCurve; // Its size too, by the rest of each second.
    Engine::Ref<Engine::GameObject> m_numberedRoundObject;
    Engine::Ref<Engine::GameObject> m_finalRoundObject;
    std::vector<Engine::Ref<UI::LocaliseSmartText>> m_roundCounterTexts; // They take the round's number.
    std::vector<Engine::Ref<Engine::GameObject>> m_parvoloTexts;

    Sounds::AudioEventGuid m_titleSound;
    Sounds::AudioEventGuid m_stepSound;
    Sounds::AudioEventGuid m_startSound;

    int m_countdownTimerIndex = Over; // The step that shows.
};

} // namespace Game
