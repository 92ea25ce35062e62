#pragma once

#include "packages/core/singletondependencyinitialiser/SingletonDependencyManager.h"

namespace Game
{

struct GameManagers;

// Names the managers that the game starts with, in every program, and what the player reads meanwhile.
class RiroSingletonInitialiser : public Core::SingletonDependencyManager
{
public:
    const GameManagers* m_managers = nullptr; // Set before it runs.

    // The key of the text that tells what an initialiser does, by its name in the progress. Empty when it has none.
    static std::string LoadingKeyOf(const std::string& initialiser);

protected:
    void OnSetupInitialiser(Core::SingletonDependencyInitialiser& initialiser) override;
};

} // namespace Game
