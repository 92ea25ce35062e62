#pragma once

#include "game/match/GamePhase.h"
#include "game/screens/flow/RIROPopup.h"
#include "game/screens/match/LeaderboardUI.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Shows who is in the room until the match begins, and hands over to the match's own screen then.
class LobbyUI : public RIROPopup
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    void OnDestroy() override;

    // For buttons.
    void OnLeaveButtonPressed() { Flow().LeaveGameAndGoToMainMenu().Forget(); }

    static void Describe(Engine::TypeBuilder<LobbyUI>& type);

private:
    void SimulationUpdated();
    void ShowPlayers();
    Engine::Task<> HandOver();

    Engine::Ref<LeaderboardUI> m_leaderboard;
    Engine::Ref<UI::LocaliseSmartText> m_startsIn;

    ToyRoomController::JoinRoomContext m_context;
    GamePhase m_cachePhase = GamePhase::Undefined;
    std::int64_t m_shownSeconds = -1;
    std::vector<ListedPlayer> m_players; // As they are shown.
    Engine::Subscription<> m_simulationUpdated;
    Engine::Subscription<> m_backKey;
};

} // namespace Game
