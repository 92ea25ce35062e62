#pragma once

#include "apps/play/Servers.h"
#include "engine/window/Window.h"
#include "game/screens/start/GameScreens.h"
#include "services/phone/Phone.h"

// The game on a phone, in a window, for as long as somebody plays.
class PlayedGame
{
public:
    // The options have to outlive it.
    explicit PlayedGame(const PlayOptions& options);

    // Ends when the player quits, or when their script does.
    void Run();

private:
    void Leave(std::chrono::milliseconds absence);
    Engine::Task<> Start();
    void OfferCheats();

    const PlayOptions& m_options;
    Time m_time;
    std::optional<std::chrono::milliseconds> m_absence; // That comes after this frame.
    Servers m_servers;
    Phones::Phone m_phone;
    Game::GameScreens m_screens;
    Game::RiroGame m_game;
    Engine::Window m_window;
};
