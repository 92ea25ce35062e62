#pragma once

#include "engine/async/Task.h"

namespace Game
{

// What the player has bought, and may buy.
class RIROIAPManager
{
public:
    virtual ~RIROIAPManager() = default;
    // Gives back what was bought for good on other devices. A silent one doesn't tell the player of its outcome.
    virtual Engine::Task<> RestorePurchases(bool silent) = 0;
};

} // namespace Game
