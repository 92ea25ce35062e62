#pragma once

#include "engine/async/Task.h"
#include "engine/events/Event.h"
#include "game/cloudsave/RiroCloudSaveIdentifier.h"

#include <functional>

namespace Game
{

// What the popup "CloudConflict" is opened with. Only the first choice counts. It closes by itself once the question is
// no longer the player's.
struct CloudConflictData
{
    RiroCloudSaveIdentifier m_cloudID;
    std::function<void()> m_selectCloud;
    RiroCloudSaveIdentifier m_localID;
    std::function<void()> m_selectLocal;
    std::function<bool()> m_isStillTheirs = [] { return true; };
};

// What cloud saves need of the game's screens.
class ICloudSaveScreens
{
public:
    virtual ~ICloudSaveScreens() = default;

    // Whether the game has started, and isn't on its way somewhere.
    virtual bool IsSettled() const = 0;
    // Whether the player has a quiet moment to choose.
    virtual bool CanAskForSave() const = 0;
    // The same, and no match to lose.
    virtual bool CanStartAnew() const = 0;
    virtual void AskForSave(CloudConflictData question) = 0;
    // After another save has taken the profile's place. Ends when the game is there again.
    virtual Engine::Task<> ResetFlowCloudSave() = 0;
    // The player has left a match for the menu.
    virtual Engine::Event<>& OnToyLeft() = 0;
};

} // namespace Game
