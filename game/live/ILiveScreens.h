#pragma once

#include "game/cloudsave/ICloudSaveScreens.h"
#include "game/economy/EconomyServices.h"
#include "game/online/OnlineServices.h"
#include "packages/consent/providers/OrvaneConsentProvider.h"

namespace Game
{

// What live services ask and tell the player.
class ILiveScreens : public IConnectionScreens, public IPopups, public Privacy::IConsentFlow, public ICloudSaveScreens
{
};

} // namespace Game
