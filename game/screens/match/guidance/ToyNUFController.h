#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "game/followers/GameManager.h"
#include "game/screens/match/ToyUIPart.h"

namespace Game
{

// Teaches new players in their first two matches. Before each level they see how something is done, for as long as they
// like: shooting, looking around and racing, and in the second match one boost after the other.
class ToyNUFController : public ToyUIPart
{
public:
    // For the hint's button: the player has understood.
    void SkipTutorialClicked();
    // The player needs no lessons at all, and leaves for the menu if they mean it.
    void SkipNUF();

    void Initialise(const ScreenServices& game) override;
    void OnDestroy() override;
    static void Describe(Engine::TypeBuilder<ToyNUFController>& type);

private:
    static constexpr int Lessons = 3; // In each of the two matches.

    void OnGameStageChanged(GameManager::Stage newStage, float delay);
    void OnNUFChanged();
    Engine::Task<> ShowTutorialDelayed(float delay);
    int CurrentLesson() const; // Through both matches; -1 when there is none before this level.
    Engine::Task<> AskToSkip();
    void HideAllTutorials();
    void ShowBoosts(int count);
    void ReportResults(bool areOpen);
    Engine::Task<> EndFirstMatch();

    Engine::Ref<Engine::GameObject> m_speedButton;
    Engine::Ref<Engine::GameObject> m_flightButton;
    Engine::Ref<Engine::GameObject> m_bounceButton;

    Engine::Ref<Engine::CanvasGroup> m_tutorialContainer;
    Engine::Ref<Engine::GameObject> m_answers; // All that takes taps.
    Engine::Ref<Engine::GameObject> m_shootTutorial;
    Engine::Ref<Engine::GameObject> m_cameraTutorial;
    Engine::Ref<Engine::GameObject> m_raceTutorial;
    Engine::Ref<Engine::GameObject> m_speedTutorial;
    Engine::Ref<Engine::GameObject> m_flightTutorial;
    Engine::Ref<Engine::GameObject> m_bounceTutorial;

    std::optional<int> m_resultsLevel; // While its results show.
    Engine::Tween m_fade;
};

} // namespace Game
