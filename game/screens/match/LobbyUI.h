#pragma once

#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "game/match/GamePhase.h"
#include "game/screens/match/LobbyStage.h"
#include "game/screens/match/standings/LeaderboardUIControlComponent.h"

namespace Game
{

struct RIROPlayerEvent;

// Shows who is in the room until the match begins, and hands over to the match's own screen then.
class LobbyUI : public RIROPopup
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    void OnDestroy() override { m_simulationUpdated.Reset(); }

    // For buttons.
    void OnLeaveButtonPressed() { Flow().LeaveGameAndGoToMainMenu().Forget(); }
    void OnStartButtonPressed();
    void OnSendLinkButtonPressed();

    static void Describe(Engine::TypeBuilder<LobbyUI>& type);

private:
    void SimulationUpdated();
    void Refresh();
    Engine::Task<> Open();
    Engine::Task<> HandOver();

    Engine::Ref<LobbyStage> m_stage;
    Engine::Ref<LeaderboardUIControlComponent> m_leaderboard;
    Engine::Ref<Engine::GameObject> m_emoteContainer;
    Engine::Ref<RIROSuperButton> m_startGameButton;
    Engine::Ref<RIROSuperButton> m_inviteButton;
    Engine::Ref<UI::LocaliseSmartText> m_hostStarts; // For friends, in the button's place.
    Engine::Ref<Engine::GameObject> m_roomCodeObject;
    Engine::Ref<UI::SmartText> m_roomCodeText;
    Engine::Ref<UI::LocaliseSmartText> m_title;
    Engine::Ref<UI::LocaliseSmartText> m_startsIn; // Of interest only as it comes near.

    ToyRoomController::JoinRoomContext m_context;
    bool m_isOpen = false;
    GamePhase m_cachePhase = GamePhase::Undefined;
    std::int64_t m_shownSeconds = -1;
    Engine::Subscription<> m_simulationUpdated;
};

} // namespace Game
