#pragma once

#include "engine/objects/Component.h"
#include "packages/core/singletondependencyinitialiser/SingletonDependencyInitialiser.h"

namespace Core
{

// Starts the managers that its derived class names.
class SingletonDependencyManager : public Engine::Component
{
public:
    // May be run again; every run starts all managers anew.
    Engine::Task<bool> Run(SingletonDependencyInitialiser::ProgressChangedDelegate onProgressChanged = {})
    {
        SingletonDependencyInitialiser initialiser;
        OnSetupInitialiser(initialiser);
        return initialiser.Run(std::move(onProgressChanged));
    }

protected:
    virtual void OnSetupInitialiser(SingletonDependencyInitialiser& initialiser) = 0;
};

} // namespace Core
