#pragma once

#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

namespace Game
{

// Keeps the player's profile for their next device.
class RiroCloudSaveManager : public Core::ISingletonInitialiser<>
{
};

} // namespace Game
