#include "game/screens/match/ToyUIController.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "game/followers/LeaderboardManager.h"
#include "game/match/GameModeManager.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

using Stage = GameManager::Stage;

namespace
{
const Engine::RegisteredType<ToyUIController> s_type;
} // namespace

Engine::Task<> ToyUIController::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    m_simulationUpdated = {Game().m_game.OnSimulationUpdated(), [this] { SimulationUpdated(); }};
    m_backKey = {Flow().OnBackKey(), [this] { BackKeyPressed(); }};
    m_now = {};
    SimulationUpdated();
    Game().m_loadingScreen.HideAsync().Forget();
}

void ToyUIController::OnDestroy()
{
    m_pulse.Kill();
    m_simulationUpdated.Reset();
    m_backKey.Reset();
}

void ToyUIController::BackKeyPressed()
{
    if (Flow().ActiveState()->Name() != "ToyUI")
        return;
    if (m_now.m_stage == Stage::GameResults && m_now.IsFinalRound())
        OnQuitButtonPressed();
    else
        Flow().TriggerWithContext("Settings", "game");
}

// ---- Looking -------------------------------------------------------------------------------------------------------

ToyUIController::Moment ToyUIController::Look() const
{
    const GameState& state = Game().m_simulation.State();
    const GameManager& game = Game().m_game;
    Moment now;
    now.m_stage = game.CurrentStage();
    now.m_round = state.m_totalCompletedLevels + 1;
    now.m_rounds = Game().m_rules.LevelsToPlay(state);
    now.m_secondsLeft = std::max(std::int64_t(game.SecondsUntilNextPhase()), std::int64_t(0));
    now.m_countdown = CountdownStep();
    const PlayerId local = Game().m_simulation.GetMatch().LocalPlayerId();
    const LeaderboardEntry* entry = Game().m_leaderboard.GetUserLeaderboardEntry(local);
    if (entry && entry->DidFinish())
        now.m_place = Game().m_leaderboard.GetUserPlacing(local, LeaderboardManager::BySinkOrder);
    return now;
}

// It runs until a second after the start.
int ToyUIController::CountdownStep() const
{
    constexpr std::int64_t Second = 1000;
    constexpr int RoundTitle = 3;

    const GameManager& game = Game().m_game;
    const Stage stage = game.CurrentStage();
    if (stage < Stage::Countdown || stage > Stage::Spectating)
        return -1;
    const std::int64_t start = stage == Stage::Countdown ? game.NextPhaseTimeMS() : game.CurrentPhaseStartTimeMS();
    const std::int64_t left = start + Second - game.CurrentTimeMS();
    return left < 0 ? -1 : int(std::min(left / Second, std::int64_t(RoundTitle)));
}

// ---- Showing -------------------------------------------------------------------------------------------------------

void ToyUIController::SimulationUpdated()
{
    const Moment now = Look();
    const Moment before = std::exchange(m_now, now);
    if (now == before)
        return;
    m_play->SetActive(!now.IsResults());
    m_results->SetActive(now.IsResults());
    if (now.IsResults())
        ShowResults();
    else
        ShowPlay();
    if (now.m_countdown != before.m_countdown)
        ShowCountdown();
}

void ToyUIController::ShowPlay()
{
    const bool isPlaying = m_now.m_stage > Stage::Countdown;
    m_round->SetText("toy.round", {std::int64_t(m_now.m_round), std::int64_t(m_now.m_rounds)});
    m_timerObject->SetActive(isPlaying);
    m_timer->SetText("toy.timer", {m_now.m_secondsLeft});

    const bool isWaiting = m_now.m_stage == Stage::WaitingForPlayers;
    const bool isIn = isPlaying && m_now.m_place > 0;
    m_notice->SetActive(isWaiting || isIn);
    if (isIn)
        m_noticeText->SetText("toy.sunk", {std::int64_t(m_now.m_place)});
    else if (isWaiting)
        m_noticeText->SetKey("toy.waiting");
}

void ToyUIController::ShowCountdown()
{
    constexpr float PulseTime = 0.35F;
    constexpr float Largest = 1.6F;

    m_countdown->GetGameObject().SetActive(m_now.m_countdown >= 0);
    if (m_now.m_countdown < 0)
        return;
    if (m_now.m_countdown == 0)
        m_countdown->SetKey("toy.go");
    else if (m_now.m_countdown < 3)
        m_countdown->SetText("toy.countdown", {std::int64_t(m_now.m_countdown)});
    else if (m_now.IsFinalRound())
        m_countdown->SetKey("toy.final_round");
    else
        m_countdown->SetText("toy.round_title", {std::int64_t(m_now.m_round)});

    Engine::Transform& transform = m_countdown->GetTransform();
    transform.SetLocalScale({Largest, Largest, Largest});
    m_pulse.Kill();
    m_pulse = Engine::Tween::To(
                  transform, &Engine::Transform::LocalScale, &Engine::Transform::SetLocalScale,
                  Engine::Vector3{1, 1, 1}, PulseTime)
                  .SetEase(Engine::Ease::OutBack);
}

void ToyUIController::ShowResults()
{
    const bool isOver = m_now.IsFinalRound();
    if (isOver)
        m_resultsTitle->SetKey("toy.final_results");
    else
        m_resultsTitle->SetText("toy.results", {std::int64_t(m_now.m_round), std::int64_t(m_now.m_rounds)});
    m_nextGameTimer->GetGameObject().SetActive(!isOver);
    m_nextGameTimer->SetText("toy.next_round", {m_now.m_secondsLeft});
    m_finalReturnButton->SetActive(isOver && m_now.m_stage == Stage::GameResults);
    ShowStandings();
}

void ToyUIController::ShowStandings()
{
    const std::span<const LeaderboardEntry> entries = Game().m_leaderboard.Entries();
    std::vector<LeaderboardEntry> standings(entries.begin(), entries.end());
    std::ranges::stable_sort(standings, LeaderboardManager::ByTotalPoints);
    std::vector<ListedPlayer> players;
    for (const LeaderboardEntry& entry : standings)
        players.push_back(
            {.m_name = entry.m_alias,
             .m_slot = entry.m_playerIndex,
             .m_isLocal = entry.m_isLocal,
             .m_place = std::to_string(players.size() + 1),
             .m_gained = entry.m_pointsEarned > 0 ? Engine::Format("+{0}", entry.m_pointsEarned) : "",
             .m_score = std::to_string(entry.m_currentPoints)});
    m_leaderboard->Show(players);
}

void ToyUIController::Describe(Engine::TypeBuilder<ToyUIController>& type)
{
    type.Base<RIROPopup>();
    type.Field<&ToyUIController::m_play>("m_play");
    type.Field<&ToyUIController::m_round>("m_round");
    type.Field<&ToyUIController::m_timerObject>("m_timerObject");
    type.Field<&ToyUIController::m_timer>("m_timer");
    type.Field<&ToyUIController::m_countdown>("m_countdown");
    type.Field<&ToyUIController::m_notice>("m_notice");
    type.Field<&ToyUIController::m_noticeText>("m_noticeText");
    type.Field<&ToyUIController::m_results>("m_results");
    type.Field<&ToyUIController::m_resultsTitle>("m_resultsTitle");
    type.Field<&ToyUIController::m_nextGameTimer>("m_nextGameTimer");
    type.Field<&ToyUIController::m_finalReturnButton>("m_finalReturnButton");
    type.Field<&ToyUIController::m_leaderboard>("m_leaderboard");
    type.Method<&ToyUIController::OnLeaveButtonPressed>("_OnLeaveButtonPressed");
    type.Method<&ToyUIController::OnQuitButtonPressed>("_OnQuitButtonPressed");
}

} // namespace Game
