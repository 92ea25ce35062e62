#pragma once

#include "game/interface/PopupQueue.h"
#include "game/interface/ScreenServices.h"
#include "game/online/ToyRoomController.h"
#include "packages/core/singletondependencyinitialiser/SingletonDependencyInitialiser.h"
#include "packages/treeflowmanager/flow/FlowManager.h"

namespace Game
{

// Moves the player between the game's screens, into matches and out of them. The screens find here what they need of
// the game.
class RIROFlowManager : public Flow::FlowManager
{
public:
    // Set before it wakes.
    const ScreenServices* m_services = nullptr;
    using OnProgress = Core::SingletonDependencyInitialiser::ProgressChangedDelegate;
    std::function<Engine::Task<bool>(OnProgress)> m_startManagers; // For the state Boot.
    std::optional<ToyRoomController::JoinRoomContext> m_firstRoom; // Where the game begins, in place of the menu.

    bool m_hasStarted = false; // Until then, neither links nor buttons lead into a room.

    const ScreenServices& Game() const { return *m_services; }

    // For popups that open by themselves. Buttons fire triggers.
    PopupQueue& Popups() { return m_popups; }

    // These open the lobby of a match of that mode: with others, or alone in a room that friends can join.
    Engine::Task<> CreatePublicRoom(GameMode mode);
    Engine::Task<> CreatePrivateRoom(GameMode mode);
    // The next one that guides a new player.
    Engine::Task<> CreateGuidedMatch();
    // The same on the course that is set.
    Engine::Task<> EnterRoom(ToyRoomController::JoinRoomContext room, ToyRoomController::EntryContext entry);

    // Leaves the match, if the player means it.
    Engine::Task<> LeaveGameAndGoToMainMenu();
    // Without asking.
    void QuitToMainMenu();
    Engine::Event<>& OnToyLeft() { return m_onToyLeft; }
    // Also on the way out of it.
    bool IsInRoom() const;

    // The back key fires "Back" when the active state has that trigger itself. Otherwise it is the screen's.
    Engine::Event<>& OnBackKey() { return m_onBackKey; }

    // Players may go on pressing while screens change: the loading screen takes what isn't meant for anybody.
    void BeginDisableAllInput() override {}
    void EndDisableAllInput() override {}
    void OnLedBack() override;

    // The trigger and its data of a link that the phone has opened the game by, and that can be followed now.
    std::optional<Flow::TriggerCommand> TakeDeepLink();

    void OnUpdate() override;

private:
    void FollowDeepLink();
    void HandleBackKey();
    void OnBackButtonPressed();
    void SetCourse(GameMode mode) const;

    PopupQueue m_popups{*this};
    Engine::Event<> m_onToyLeft;
    Engine::Event<> m_onBackKey;
};

} // namespace Game
