#pragma once

#include "game/interface/RIROPopup.h"
#include "game/screens/menu/MainMenuContext.h"

namespace Game
{

// Holds the room of a match, from the lobby to the last results: joins it, and leads back to the menu when it is lost.
class ToyRoomPopup : public RIROPopup, public Flow::IStatePopHandler
{
public:
    // What the menu learns of a player who comes back.
    struct ReturnToMenuContext : IMainMenuContext
    {
        explicit ReturnToMenuContext(bool showRateGame) : m_showRateGame(showRateGame) {}
        bool MainMenuPopup_ShowRateGame() const override { return m_showRateGame; }
        bool MainMenuPopup_FromToy() const override { return true; }

        bool m_showRateGame;
    };

    // With a ToyRoomController::JoinRoomContext.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnPop(Flow::FlowContext& context) override;
    void OnDestroy() override { StopListening(); }

    static void Describe(Engine::TypeBuilder<ToyRoomPopup>& type) { type.Base<RIROPopup>(); }

private:
    void StopListening();
    Engine::Task<> LoadMenuAsync(bool manualDisconnect);
    Engine::Task<> LoadMatchAsync(GameMode mode) const;
    Engine::Task<> PlayInterstitial() const;

    Engine::Subscription<bool> m_loadMenu;
    Engine::Subscription<GameMode> m_loadMatch;
    bool m_isGuided = false; // Then no advert follows.
};

} // namespace Game
