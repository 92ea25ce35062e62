#pragma once

#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

namespace Orvane
{
class OrvaneManager;
} // namespace Orvane

namespace Game
{

// Keeps the player's profile for their next device.
class RiroCloudSaveManager : public Core::ISingletonInitialiser<>
{
public:
    // Before anybody reads the profile: goes on with what the player has made of it on another phone.
    virtual Engine::Task<> FetchProfile() = 0;
    // Called once the player is signed in there, before it starts. Progress without an account can't be saved.
    virtual void SetBackEnd(Orvane::OrvaneManager& orvane) = 0;
    // In its own time, when there is anything new.
    virtual void SaveToCloud() = 0;
    // Lets the player pick what is saved there, or delete it.
    virtual void ShowSaveSelectionUI() = 0;
    // Ends with whether nothing is left there.
    virtual Engine::Task<bool> DeleteCloudSaveData() = 0;
};

} // namespace Game
