#include "game/screens/menu/MainMenuPopup.h"

#include "engine/application/Application.h"
#include "engine/objects/Values.h"
#include "game/audio/AudioManager.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<MainMenuPopup> s_menu;
const Engine::RegisteredType<QuitPopup> s_quit;
} // namespace

Engine::Task<> MainMenuPopup::OnEnter(Flow::FlowContext& /*context*/)
{
    Game().m_audio.StartMusic(AudioManager::MusicType::MainMenu);
    Game().m_loadingScreen.HideAsync().Forget();
    co_return;
}

void MainMenuPopup::OnPlayButtonPressed()
{
    if (!Game().m_loadingScreen.ShowingLoadingScreen()) // Once is enough.
        Flow().CreatePublicRoom(GameMode::BestOf).Forget();
}

void MainMenuPopup::Describe(Engine::TypeBuilder<MainMenuPopup>& type)
{
    type.Base<RIROPopup>();
    type.Method<&MainMenuPopup::OnPlayButtonPressed>("_OnPlayButtonPressed");
}

void QuitPopup::OnQuitButtonPressed()
{
    Engine::Application::RequestQuit();
}

void QuitPopup::Describe(Engine::TypeBuilder<QuitPopup>& type)
{
    type.Base<RIROPopup>();
    type.Method<&QuitPopup::OnQuitButtonPressed>("_OnQuitButtonPressed");
}

} // namespace Game
