#pragma once

#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

namespace Game
{

// Keeps the player's profile for their next device.
class RiroCloudSaveManager : public Core::ISingletonInitialiser<>
{
public:
    // In its own time, when there is anything new.
    virtual void SaveToCloud() = 0;
};

} // namespace Game
