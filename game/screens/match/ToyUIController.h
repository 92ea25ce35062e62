#pragma once

#include "engine/animation/Tween.h"
#include "game/followers/GameManager.h"
#include "game/screens/flow/RIROPopup.h"
#include "game/screens/match/LeaderboardUI.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// The heads-up display of a match: the round and its time while the player plays, the standings after each level, and
// the way out at the end. It looks at the match after each of its steps and changes what has become different.
class ToyUIController : public RIROPopup
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    void OnDestroy() override;

    // For buttons.
    void OnLeaveButtonPressed() { Flow().LeaveGameAndGoToMainMenu().Forget(); }
    void OnQuitButtonPressed() { Flow().QuitToMainMenu(); }

    static void Describe(Engine::TypeBuilder<ToyUIController>& type);

private:
    // All that the display depends on.
    struct Moment
    {
        GameManager::Stage m_stage = GameManager::Stage::Unknown;
        int m_round = 0; // From 1.
        int m_rounds = 0;
        std::int64_t m_secondsLeft = 0; // Until the next phase.
        int m_countdown = -1;           // The step that shows: 3 for the round's title, down to 0 at the start.
        int m_place = 0;                // In this level; 0 until the ball is in.

        bool operator==(const Moment&) const = default;
        bool IsResults() const { return m_stage >= GameManager::Stage::GameResultsPhase; }
        bool IsFinalRound() const { return m_round == m_rounds; }
    };
    Moment Look() const;
    int CountdownStep() const;

    void SimulationUpdated();
    void ShowPlay();
    void ShowCountdown();
    void ShowResults();
    void ShowStandings();
    void BackKeyPressed();

    Engine::Ref<Engine::GameObject> m_play; // What is there during a level.
    Engine::Ref<UI::LocaliseSmartText> m_round;
    Engine::Ref<Engine::GameObject> m_timerObject;
    Engine::Ref<UI::LocaliseSmartText> m_timer;
    Engine::Ref<UI::LocaliseSmartText> m_countdown;
    Engine::Ref<Engine::GameObject> m_notice;
    Engine::Ref<UI::LocaliseSmartText> m_noticeText;

    Engine::Ref<Engine::GameObject> m_results;
    Engine::Ref<UI::LocaliseSmartText> m_resultsTitle;
    Engine::Ref<UI::LocaliseSmartText> m_nextGameTimer;
    Engine::Ref<Engine::GameObject> m_finalReturnButton;
    Engine::Ref<LeaderboardUI> m_leaderboard;

    Moment m_now;
    Engine::Tween m_pulse;
    Engine::Subscription<> m_simulationUpdated;
    Engine::Subscription<> m_backKey;
};

} // namespace Game
