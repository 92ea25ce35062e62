#pragma once

#include "engine/async/Task.h"
#include "game/utils/PlayerId.h"

#include <string>
#include <string_view>

namespace Game::Utils
{

// Stands for the player's back-end id in links.
inline constexpr std::string_view ORVANE_ID_PLACEHOLDER = "$USER_ORVANE_ID$";

// Opens a link outside the application, with the player's id filled in: 0 for nobody. A malformed one is only reported.
void OpenURL(std::string url, PlayerId player);
// The button is seen to react before the browser covers it.
Engine::Task<> OpenSoon(std::string url, PlayerId player);

// An address of the back-end's own pages, encrypted, and on the test or staging site when the game's server is there.
std::string GetOrvaneNetworkURL(std::string url, std::string_view serverAddress);

} // namespace Game::Utils
