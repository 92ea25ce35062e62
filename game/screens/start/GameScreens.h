#pragma once

#include "game/interface/RIROFlowManager.h"
#include "game/interface/RateGameManager.h"
#include "game/live/PhoneServices.h"
#include "game/screens/start/RiroFlowResetManager.h"
#include "game/stage/MatchStage.h"
#include "game/start/RiroGame.h"

#include <optional>

namespace Game
{

// The game as a player sees it: matches on a stage, and all screens around them, from the start on, with the services
// of the phone that it runs on.
//
//     GameScreens screens(phone.GetSdks());
//     RiroGame game(
//         {..., .m_stage = &screens.Stage(), .m_connectionScreens = screens, .m_popups = screens,
//          .m_live = screens.Services().All()},
//         connector);
//     game.Application().Do([&] { screens.Open(game); }); // In place of game.Start().
class GameScreens : public ILiveScreens
{
public:
    // The phone has to outlive the game, and so have the screens.
    explicit GameScreens(const Phones::Sdks& phone) : m_live(phone, *this) {}

    PhoneServices& Services() { return m_live; }
    IMatchStage& Stage() { return m_stage; }

    // Once. The game has to outlive the screens' last frame.
    void Open(RiroGame& game);
    // What the player is to play first, instead of what they would come to. Before it opens.
    void SetFirstRoom(ToyRoomController::JoinRoomContext room) { m_firstRoom = std::move(room); }
    RIROFlowManager& Flow() const { return *m_flow; }
    RiroFlowResetManager& Resets() { return *m_resets; }

    // The active screen's state; during a match its stage, such as "PlayerHittingBall".
    std::string State() const;

    Engine::Task<bool> ShowIssue(ConnectionIssue issue) override;
    InputBlock BlockInput(std::string_view reason, bool showLoadingSpinner) override;
    void Open(std::string trigger, Flow::UserData context) override;
    bool AreReady() const override;
    bool IsQuiet() const override;
    Engine::Task<Privacy::ConsentFlowResult> DoConsentFlow(Privacy::ConsentContext context) override;
    bool IsSettled() const override;
    bool CanAskForSave() const override;
    bool CanStartAnew() const override;
    void AskForSave(CloudConflictData question) override;
    Engine::Task<> ResetFlowCloudSave() override { return m_resets->ResetFlowCloudSave(); }
    Engine::Event<>& OnToyLeft() override { return m_flow->OnToyLeft(); }

private:
    // Covers the change of levels.
    class CoveredStage : public MatchStage
    {
    public:
        Engine::Ref<LoadingScreenUI> m_loadingScreen;
        Engine::Task<> ShowLoadingScreen(bool animated) override;
        Engine::Task<> HideLoadingScreen() override;
    };

    void OfferServices(RiroGame& game);
    void StartFlow(RiroGame& game);
    Engine::Task<> TellOfFullDisk();

    PhoneServices m_live;
    CoveredStage m_stage;
    std::optional<ToyRoomController::JoinRoomContext> m_firstRoom;
    std::optional<RateGameManager> m_rating;
    std::optional<ScreenServices> m_services;
    Engine::Ref<GenericMessagePopup> m_messages;
    Engine::Ref<RIROFlowManager> m_flow;
    std::optional<RiroFlowResetManager> m_resets;
};

} // namespace Game
