#include "game/screens/match/guidance/ToyNUFController.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "game/economy/Economy.h"
#include "game/interface/GenericMessagePopup.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/interface/RIROPopup.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/match/GameModeManager.h"
#include "game/match/RIROSimulation.h"
#include "game/player/NUFManager.h"

namespace Game
{

using Stage = GameManager::Stage;

namespace
{
const Engine::RegisteredType<ToyNUFController> s_type;
constexpr float FadeTime = 0.15F;
} // namespace

void ToyNUFController::Initialise(const ScreenServices& game)
{
    constexpr float UntilTheLevelShows = 1;

    ToyUIPart::Initialise(game);
    Listen(game.m_newUsers.OnNUFChanged(), [this] { OnNUFChanged(); });
    Listen(
        game.m_game.OnStageChanged(),
        [this](Stage stage) {
            OnGameStageChanged(stage, NUFManager::GetCurrentPart() == NUFManager::FIRST_GAME ? UntilTheLevelShows : 0);
        });
    OnGameStageChanged(game.m_game.CurrentStage(), 0);
}

void ToyNUFController::OnDestroy()
{
    m_fade.Kill();
}

void ToyNUFController::OnGameStageChanged(Stage newStage, float delay)
{
    HideAllTutorials();
    if (Game().m_simulation.State().m_mode != GameMode::NUF)
        return ShowBoosts(Lessons);
    ReportResults(newStage >= Stage::GameResultsPhase);
    if (newStage == Stage::WaitingForPlayers)
        ShowTutorialDelayed(delay).Forget();
}

void ToyNUFController::OnNUFChanged()
{
    HideAllTutorials();
    ShowBoosts(NUFManager::GetNUFCompleted() ? Lessons : 0);
}

// ---- Lessons -------------------------------------------------------------------------------------------------------

int ToyNUFController::CurrentLesson() const
{
    const GameState& state = Game().m_simulation.State();
    if (state.m_totalCompletedLevels >= Lessons)
        return -1;
    return state.m_totalCompletedLevels + (state.m_nufPart == NUFManager::FIRST_GAME ? 0 : Lessons);
}

Engine::Task<> ToyNUFController::ShowTutorialDelayed(float delay)
{
    constexpr float UntilItIsSeen = 0.35F; // Who was tapping already hasn't answered it.

    if (delay > 0)
        co_await Engine::Delay(delay);
    co_await Engine::Until([this] { return !Game().m_loadingScreen.ShowingLoadingScreen(); });
    if (Game().m_game.CurrentStage() != Stage::WaitingForPlayers)
        co_return;

    const int lesson = CurrentLesson();
    ShowBoosts(lesson < 0 ? Lessons : std::max(lesson + 1 - Lessons, 0));
    if (lesson < 0)
        co_return;
    const std::array hints{&m_shootTutorial, &m_cameraTutorial, &m_raceTutorial,
                           &m_speedTutorial, &m_flightTutorial, &m_bounceTutorial};
    for (std::size_t i = 0; i < hints.size(); ++i)
        (*hints[i])->SetActive(int(i) == lesson);
    m_fade.Kill();
    m_tutorialContainer->SetAlpha(0);
    m_tutorialContainer->GetGameObject().SetActive(true);
    m_fade = Engine::TweenSequence()
                 .Append(Engine::FadeTo(*m_tutorialContainer, 1, FadeTime))
                 .AppendInterval(UntilItIsSeen)
                 .AppendCallback([this] { m_answers->SetActive(true); });
}

void ToyNUFController::SkipTutorialClicked()
{
    static constexpr FunnelStep Dismissed[] = {FunnelStep::TutorialA1Dismiss, FunnelStep::TutorialA2Dismiss,
                                               FunnelStep::TutorialA3Dismiss, FunnelStep::TutorialB1Dismiss,
                                               FunnelStep::TutorialB2Dismiss, FunnelStep::TutorialB3Dismiss};
    if (const int lesson = CurrentLesson(); lesson >= 0)
        Game().m_live.m_analytics.FunnelNufEvent(Dismissed[lesson]);
    Game().m_simulation.QueueHostEvent({.m_type = HostEventInput::EventType::SkipTutorial});
    HideAllTutorials();
}

void ToyNUFController::SkipNUF()
{
    AskToSkip().Forget();
}

Engine::Task<> ToyNUFController::AskToSkip()
{
    GenericMessagePopup::Context question{"nuf.skip_title", "nuf.skip_text"};
    question.m_buttons = {
        {"settings.button_return_to_game", false, UI::SuperButtonType::CTA}, {"nuf.skip_button", true}};
    const Engine::Task<bool> asking = Game().m_messages.ShowAsync(std::move(question));
    if (!co_await asking)
        co_return;
    Game().m_newUsers.SkipNUF();
    RIROPopup::Of(*this).Flow().QuitToMainMenu();
}

void ToyNUFController::HideAllTutorials()
{
    m_fade.Kill();
    m_answers->SetActive(false);
    m_fade = Engine::FadeTo(*m_tutorialContainer, 0, FadeTime)
                 .OnComplete([this] { m_tutorialContainer->GetGameObject().SetActive(false); });
}

// In the order in which they are taught.
void ToyNUFController::ShowBoosts(int count)
{
    m_speedButton->SetActive(count > 0);
    m_flightButton->SetActive(count > 1);
    m_bounceButton->SetActive(count > 2);
}

void ToyNUFController::ReportResults(bool areOpen)
{
    using Step = FunnelStep;
    static constexpr std::pair<Step, Step> Scoreboards[] = {
        {Step::ScoreboardB1Begins, Step::ScoreboardB1Ends},
        {Step::ScoreboardB2Begins, Step::ScoreboardB2Ends},
        {Step::ScoreboardB3Begins, Step::ScoreboardB3Ends},
        {Step::ScoreboardB4Begins, Step::ScoreboardB4Ends},
        {Step::ScoreboardB5Begins, Step::ScoreboardB5Ends}};

    if (areOpen == m_resultsLevel.has_value())
        return;
    RIROAnalytics& analytics = Game().m_live.m_analytics;
    const GameState& state = Game().m_simulation.State();
    const bool isFirstMatch = GameModeManager::IsFirstMatch(state);
    const int level = m_resultsLevel.value_or(state.m_totalCompletedLevels);
    if (!isFirstMatch && level < int(std::size(Scoreboards)))
        analytics.FunnelNufEvent(areOpen ? Scoreboards[level].first : Scoreboards[level].second);
    if (areOpen && Game().m_rules.IsFinalLevel(state))
    {
        analytics.FunnelNufEvent(isFirstMatch ? Step::PartAEnds : Step::PartBEnds);
        if (isFirstMatch)
            EndFirstMatch().Forget();
    }
    m_resultsLevel = areOpen ? std::optional(level) : std::nullopt;
}

// With what the player has won, instead of standings. It is over when they have seen that, and they win nothing before
// all others know how it ended.
Engine::Task<> ToyNUFController::EndFirstMatch()
{
    const PlayerLevelManager& levels = Game().m_economy.m_levels;
    const RIROFlowManager& flow = RIROPopup::Of(*this).Flow();
    co_await Engine::Until(
        [&]
        {
            return NUFManager::GamePlayed.Get() && !levels.HasUnseenRewards() && !flow.IsTransitioning() &&
                   flow.ActiveState()->Name() == "ToyUI";
        });
    NUFManager::RewardsViewed.Set(true);
}

void ToyNUFController::Describe(Engine::TypeBuilder<ToyNUFController>& type)
{
    type.Base<ToyUIPart>();
    type.Fields<
        &ToyNUFController::m_speedButton, &ToyNUFController::m_flightButton, &ToyNUFController::m_bounceButton,
        &ToyNUFController::m_tutorialContainer, &ToyNUFController::m_answers, &ToyNUFController::m_shootTutorial,
        &ToyNUFController::m_cameraTutorial, &ToyNUFController::m_raceTutorial, &ToyNUFController::m_speedTutorial,
        &ToyNUFController::m_flightTutorial, &ToyNUFController::m_bounceTutorial>();
    type.Method<&ToyNUFController::SkipTutorialClicked>("SkipTutorialClicked");
    type.Method<&ToyNUFController::SkipNUF>("SkipNUF");
}

} // namespace Game
