#pragma once

#include "game/cloudsave/RiroCloudSaveFactory.h"
#include "game/liveservices/RiroCloudSaveManager.h"
#include "game/liveservices/SocialAuthenticator.h"
#include "packages/cloudsave/CloudSaveManager.h"

namespace Game
{

// Saves in the phone's games service, a few seconds after the player has won, spent or bought something, and as they
// leave the game. Looks there whether they have played elsewhere when the game starts and when it comes back.
class LiveCloudSave : public RiroCloudSaveManager, public SocialAuthenticator
{
public:
    // Both have to outlive it, and it the application.
    LiveCloudSave(CloudSave::GamesSdk& games, ICloudSaveScreens& screens)
        : m_games(games),
          m_screens(screens),
          m_factory(screens),
          m_manager(m_factory, games)
    {
    }

    Engine::Task<> FetchProfile() override;
    void SetBackEnd(Orvane::OrvaneManager& orvane) override { m_factory.m_orvane = &orvane; }
    Engine::Task<bool> Initialise() override;
    void SaveToCloud() override;
    void ShowSaveSelectionUI() override { m_manager.ShowSaveSelectionUI(); }
    Engine::Task<bool> DeleteCloudSaveData() override { return m_manager.DeleteAllSaves(); }
    Engine::Task<bool> Authenticate() override;

    auto& OnChosen() { return m_manager.OnChosen(); }

private:
    void Listen();
    Engine::Task<> SignInLater();
    Engine::Task<> KeepSaved();
    void Leave();
    void Return();

    CloudSave::GamesSdk& m_games;
    ICloudSaveScreens& m_screens;
    RiroCloudSaveFactory m_factory;
    CloudSave::CloudSaveManager m_manager;
    bool m_isListening = false;
};

} // namespace Game
