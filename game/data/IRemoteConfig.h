#pragma once

#include "engine/collections/Dictionary.h"

#include <string>

namespace Game
{

// What the back-end has to say about the game's design data.
class IRemoteConfig
{
public:
    virtual ~IRemoteConfig() = default;

    // Without it, the application's own data counts.
    virtual bool Enabled() const = 0;

    // Texts by key: "data" has the tables and "settings" the settings, as JSON packed by Utils::GZipData. Null when the
    // back-end has sent none.
    virtual const Engine::Dictionary<std::string, std::string>* BalancingDataResource() const = 0;
};

} // namespace Game
