#pragma once

#include "packages/core/singletondependencyinitialiser/SingletonDependencyManager.h"

namespace Orvane
{
class OrvaneManager;
} // namespace Orvane

namespace Game
{

class OnlineServiceManager;

// Names the managers that the game starts with, in every program.
class RiroSingletonInitialiser : public Core::SingletonDependencyManager
{
public:
    // Both or none: the back-end, and who signs the player in there.
    Orvane::OrvaneManager* m_orvane = nullptr;
    OnlineServiceManager* m_account = nullptr;

protected:
    void OnSetupInitialiser(Core::SingletonDependencyInitialiser& initialiser) override;
};

} // namespace Game
