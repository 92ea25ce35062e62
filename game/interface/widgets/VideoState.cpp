#include "game/interface/widgets/VideoState.h"

#include "game/interface/widgets/ButtonContents.h"

namespace Game
{

void ShowVideoState(UI::SuperButton& button, RIROAdvertising::VideoState state)
{
    const auto key = [state]
    {
        switch (state)
        {
        case RIROAdvertising::VideoState::Initialising:
            return "store.ivi_state_waitingforvideo";
        case RIROAdvertising::VideoState::Available:
            return "core.riro_watch_ad";
        default:
            return "store.ivi_state_novideo";
        }
    };
    button.SetContent(SuperButtonLocalisedSubtextContent(key()));
    button.SetInteractable(state == RIROAdvertising::VideoState::Available);
}

} // namespace Game
