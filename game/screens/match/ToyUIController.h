#pragma once

#include "game/interface/RIROPopup.h"
#include "game/interface/UIStateRules.h"
#include "game/screens/match/ChestEarnedUI.h"
#include "game/screens/match/ToyUIPart.h"
#include "game/screens/match/standings/LeaderboardUIControlComponent.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// The match's display: a level while it is played, the standings after it, and the way out at the end. After each step
// of the match it decides what is there; what that shows is up to its parts.
class ToyUIController : public RIROPopup
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;

    // The local player's row on the board that shows; null when there is none.
    LeaderboardIndexComponent* GetLocalPlayerLeaderboardIndexComponent() const
    {
        return m_leaderboard->GetLocalPlayerLeaderboardIndexComponent();
    }

    // For buttons.
    void OnSendLinkButtonPressed();
    void OnLeaveButtonPressed() { Flow().LeaveGameAndGoToMainMenu().Forget(); }
    void OnQuitButtonPressed() { Flow().QuitToMainMenu(); }

    static void Describe(Engine::TypeBuilder<ToyUIController>& type);

private:
    // What is there in a stage.
    struct View
    {
        std::string_view m_rules; // Their tag.
        LeaderboardUI::LeaderboardUIType m_board = LeaderboardUI::LeaderboardUIType::Running;
        bool m_hasEmotes = false;
        bool m_hasFinalEmotes = false;
        bool m_hasRound = false;
        bool m_isAlone = false; // There is nobody to wait for: bots are there at once.

        bool operator==(const View&) const = default;
    };
    View Look() const;
    View LookAtResults() const;

    void SimulationUpdated();
    void Show(const View& view);
    void ShowSecondsLeft();
    void ShowRoomCode();
    void BackKeyPressed();
    bool IsInFinalResults() const;

    Engine::Ref<UIStateRules> m_states;
    Engine::Ref<Engine::GameObject> m_waitingNote;
    Engine::Ref<Engine::GameObject> m_emoteContainer;
    Engine::Ref<Engine::GameObject> m_finalEmoteContainer;
    Engine::Ref<Engine::GameObject> m_roundDisplayObject;
    Engine::Ref<Engine::GameObject> m_finalReturnButton;
    Engine::Ref<ChestEarnedUI> m_chestRewardedContainer;
    Engine::Ref<Engine::GameObject> m_roomCodeObject;
    Engine::Ref<UI::SmartText> m_roomCodeText;
    Engine::Ref<LeaderboardUIControlComponent> m_leaderboard;

    std::vector<Engine::Ref<UI::LocaliseSmartText>> m_nextPhaseTexts; // They take the seconds until then.

    std::vector<ToyUIPart*> m_parts;
    View m_view;
    std::int64_t m_secondsLeft = -1;
};

} // namespace Game
