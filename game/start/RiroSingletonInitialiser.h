#pragma once

#include "packages/core/singletondependencyinitialiser/SingletonDependencyManager.h"

namespace Game
{

// Names the managers that the game starts with, in every program.
class RiroSingletonInitialiser : public Core::SingletonDependencyManager
{
protected:
    void OnSetupInitialiser(Core::SingletonDependencyInitialiser& initialiser) override;
};

} // namespace Game
