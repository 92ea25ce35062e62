#pragma once

#include "game/interface/RIROPopup.h"
#include "game/screens/menu/JoinFriendsContext.h"
#include "game/screens/menu/MainMenuContext.h"
#include "packages/ui/text/SmartText.h"

namespace Game
{

// The screen between matches. When the player comes here, something else may be due first: the store, a step of their
// first visits, an offer, or the question whether they like the game.
class MainMenuPopup : public RIROPopup
{
public:
    using IContext = IMainMenuContext;

    struct JoinGameContext : IJoinFriendsContext
    {
        explicit JoinGameContext(bool forced) : m_forced(forced) {}
        bool JoinFriendsPopup_Forced() const override { return m_forced; }
        JoinFriendsState JoinFriendsPopup_State() const override { return JoinFriendsState::Main; }

        bool m_forced;
    };

    Engine::Task<> OnEnter(Flow::FlowContext& context) override;
    // At the end of each visit's beginning, unless it leads elsewhere.
    static Engine::Event<>& OnMainMenuEntered();

    // For buttons.
    void OnPlayButtonPressed();
    void OnJoinGamePressed();
    void OnShareImagePress() { Flow().Trigger("ShareScreen"); }

    static void Describe(Engine::TypeBuilder<MainMenuPopup>& type);

private:
    // Whether a step of the first visits has taken the menu over.
    bool CheckNUFState();
    bool IsSomethingOver() const;
    void NUFHighlightStoreButton() const;
    void HighlightFriendsButton();
    void ShowNews(bool showRateGame) const;
    bool IsNameMissing() const; // The back-end has made one up, and nobody has asked the player yet.

    Engine::Ref<UI::SmartText> m_playerName;
    Engine::Ref<Engine::GameObject> m_storeHint; // Says why to go there first.
    bool m_forceJoinGame = false;                // The player was shown the way to their friends.
};

class QuitPopup : public RIROPopup
{
public:
    // For buttons.
    void OnQuitButtonPressed();

    static void Describe(Engine::TypeBuilder<QuitPopup>& type);
};

} // namespace Game
