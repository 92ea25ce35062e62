#pragma once

#include "game/liveservices/RIROAdvertising.h"
#include "packages/ui/button/SuperButton.h"

namespace Game
{

// For a button that plays a video: its second line tells whether there is one, and only then it can be pressed.
void ShowVideoState(UI::SuperButton& button, RIROAdvertising::VideoState state);

} // namespace Game
