#pragma once

#include "game/interface/GenericMessagePopup.h"
#include "packages/orvane/manager/ForceUpgradeHandler.h"

namespace Game
{

class LocalPlayer;

// Shuts the game behind a message that leads to the store, once the back-end refuses this version.
class RIROForceUpgradeHandler : public Orvane::ForceUpgradeHandler
{
public:
    // Set before the back-end is asked for anything.
    GenericMessagePopup* m_messages = nullptr;
    const LocalPlayer* m_player = nullptr;

    Engine::Task<Orvane::ErrorResponses> ConsumeAsync(Orvane::Error error) override;

private:
    bool m_hasError = false;
};

} // namespace Game
