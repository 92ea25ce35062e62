#include "game/screens/match/ToyUIController.h"

#include "engine/objects/Values.h"
#include "game/economy/Economy.h"
#include "game/effects/AnimationQueue.h"
#include "game/followers/GameManager.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/match/GameModeManager.h"
#include "game/match/RIROSimulation.h"
#include "game/online/RealtimeManager.h"
#include "game/profile/RIROSave.h"

namespace Game
{

using Board = LeaderboardUI::LeaderboardUIType;
using Stage = GameManager::Stage;

namespace
{
const Engine::RegisteredType<ToyUIController> s_type;
} // namespace

Engine::Task<> ToyUIController::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    m_parts = GetGameObject().GetComponentsInChildren<ToyUIPart>(true);
    for (ToyUIPart* part : m_parts)
        part->Initialise(Game());
    m_leaderboard->Initialise(Game());
    Listen(Game().m_game.OnSimulationUpdated(), [this] { SimulationUpdated(); });
    Listen(Game().m_realtime.OnPostJoinedRoom(), [this] { ShowRoomCode(); });
    Listen(
        Game().m_economy.m_chests.OnChestEarned(),
        [this] { m_chestRewardedContainer->Show(!Game().m_economy.m_chests.HasRunningTracker()); });
    Listen(Flow().OnBackKey(), [this] { BackKeyPressed(); });
    // Who comes back may have had to load another level.
    Listen(
        Game().m_simulation.OnSimulationSynchronised(),
        [this, room = context.GetUserData<ToyRoomController::JoinRoomContext>()]
        {
            if (Game().m_simulation.State().m_phase == GamePhase::Lobby) // A new match, while they were away.
                return Flow().ReliableTriggerWithContext("LobbyUI", room);
            Game().m_loadingScreen.HideAsync().Forget();
        });
    ShowRoomCode();
    SimulationUpdated();
    Game().m_loadingScreen.HideAsync().Forget();
}

void ToyUIController::OnSendLinkButtonPressed()
{
    Game().m_realtime.CopyRoomLinkToClipboard();
}

void ToyUIController::BackKeyPressed()
{
    if (Flow().ActiveState()->Name() != "ToyUI")
        return;
    if (IsInFinalResults())
        OnQuitButtonPressed();
    else
        Flow().TriggerWithContext("Settings", "game");
}

// ---- What is there -------------------------------------------------------------------------------------------------

bool ToyUIController::IsInFinalResults() const
{
    return Game().m_game.CurrentStage() == Stage::GameResults &&
           Game().m_rules.IsFinalLevel(Game().m_simulation.State());
}

ToyUIController::View ToyUIController::Look() const
{
    const Match& match = Game().m_simulation.GetMatch();
    const bool isFirstMatch = GameModeManager::IsFirstMatch(match.State());
    const Board board = isFirstMatch ? Board::None : Board::Running;
    const Stage stage = Game().m_game.CurrentStage();
    if (stage >= Stage::GameResultsPhase)
        return LookAtResults();
    if (stage == Stage::WaitingForPlayers)
        return {.m_rules = isFirstMatch ? "WaitingForPlayersNUF" : "WaitingForPlayers", .m_board = board};
    if (stage == Stage::Spectating || !Game().m_simulation.LocalBall())
        return {
            .m_rules = isFirstMatch ? "WaitingForPlayersNUF" : "SunkBall",
            .m_board = board,
            .m_hasEmotes = !isFirstMatch && RIROSave::EmotesEnabled.Get()};

    const PlayerState* player = match.State().m_players.TryGetPlayerState(match.LocalPlayerId());
    const bool isReady = player && player->m_isReady;
    return {
        .m_rules = isReady ? "PlayingOnCourse" : "PlayingOffCourse",
        .m_board = board,
        .m_hasEmotes = !isFirstMatch && !isReady};
}

ToyUIController::View ToyUIController::LookAtResults() const
{
    const GameState& state = Game().m_simulation.State();
    if (GameModeManager::IsFirstMatch(state))
        return {.m_rules = "GameResultsPhaseNUF", .m_board = Board::None};
    const bool hasEmotes = RIROSave::EmotesEnabled.Get();
    if (Game().m_rules.IsFinalLevel(state))
        return {.m_rules = "GameResultsPhaseFinal", .m_board = Board::Final, .m_hasFinalEmotes = hasEmotes};
    return {
        .m_rules = "GameResultsPhase",
        .m_board = Board::Tally,
        .m_hasEmotes = hasEmotes,
        .m_hasRound = GameModeManager::RoundNumberVisible(state)};
}

void ToyUIController::SimulationUpdated()
{
    View view = Look();
    view.m_isAlone = std::ranges::count_if(Game().m_simulation.State().m_players.Humans(), &PlayerState::IsActive) < 2;
    if (std::exchange(m_view, view) != view)
        Show(view);
    m_leaderboard->Display(m_view.m_board);
    const Ball* ball = Game().m_simulation.LocalBall();
    if (Game().m_game.CurrentStage() == Stage::PlayerHittingBall && ball && !ball->HasSunkBall())
        m_chestRewardedContainer->Hide();
    m_finalReturnButton->SetActive(IsInFinalResults());
    const std::int64_t seconds = Game().m_game.SecondsUntilNextPhase();
    if (std::exchange(m_secondsLeft, seconds) != seconds)
        ShowSecondsLeft();
    for (ToyUIPart* part : m_parts)
        part->SimulationUpdated();
}

void ToyUIController::Show(const View& view)
{
    for (AnimationQueue* queue : GetGameObject().GetComponentsInChildren<AnimationQueue>(true))
        queue->m_isFinalRound = Game().m_rules.IsFinalLevel(Game().m_simulation.State());
    m_states->ApplyRulesWithTag(view.m_rules);
    if (view.m_isAlone)
        m_waitingNote->SetActive(false);
    m_emoteContainer->SetActive(view.m_hasEmotes);
    m_finalEmoteContainer->SetActive(view.m_hasFinalEmotes);
    m_roundDisplayObject->SetActive(view.m_hasRound);
    // The first match goes on to its next level at once.
    if (view.m_rules == "GameResultsPhaseNUF" && !Game().m_rules.IsFinalLevel(Game().m_simulation.State()))
        Game().m_loadingScreen.ShowAsync().Forget();
}

void ToyUIController::ShowSecondsLeft()
{
    for (const auto& text : m_nextPhaseTexts)
        text->UpdateParameters({m_secondsLeft});
}

void ToyUIController::ShowRoomCode()
{
    m_roomCodeObject->SetActive(GameModeManager::RoomCodeVisible(Game().m_simulation.State(), false));
    m_roomCodeText->SetText(UI::SmartTextParser::Escape(Game().m_realtime.Layer().GetRoom().RoomName()));
}

void ToyUIController::Describe(Engine::TypeBuilder<ToyUIController>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &ToyUIController::m_states, &ToyUIController::m_waitingNote, &ToyUIController::m_emoteContainer,
        &ToyUIController::m_finalEmoteContainer, &ToyUIController::m_roundDisplayObject,
        &ToyUIController::m_finalReturnButton, &ToyUIController::m_chestRewardedContainer,
        &ToyUIController::m_roomCodeObject, &ToyUIController::m_roomCodeText, &ToyUIController::m_leaderboard,
        &ToyUIController::m_nextPhaseTexts>();
    type.Method<&ToyUIController::OnSendLinkButtonPressed>("_OnSendLinkButtonPressed");
    type.Method<&ToyUIController::OnLeaveButtonPressed>("_OnLeaveButtonPressed");
    type.Method<&ToyUIController::OnQuitButtonPressed>("_OnQuitButtonPressed");
}

} // namespace Game
