#pragma once

#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

namespace Game
{

class ChestManager;
class NUFManager;

// Tells the player of news while the game isn't open.
class RIRONotificationsManager : public Core::ISingletonInitialiser<NUFManager, ChestManager>
{
public:
    // Whether the menu is to ask now if the player wants that. Once for each start, until there is an answer.
    virtual bool ShouldAskForPermissions() = 0;
    // The phone asks, too.
    virtual void RequestPermissionForNotifications() = 0;
};

} // namespace Game
