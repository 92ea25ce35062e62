#pragma once

#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

namespace Game
{

class NUFManager;

// Tells the player of news while the game isn't open.
class RIRONotificationsManager : public Core::ISingletonInitialiser<NUFManager>
{
};

} // namespace Game
