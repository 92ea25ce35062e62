#pragma once

#include "game/interface/RIROPopup.h"

namespace Game
{

// Tells the player what notifications are good for, before the phone asks whether they are allowed.
class RIRONotificationPopup : public RIROPopup
{
public:
    // For its button.
    void OnNotificationButton();

    static void Describe(Engine::TypeBuilder<RIRONotificationPopup>& type);
};

} // namespace Game
