#pragma once

#include "engine/async/Task.h"

#include <cstdint>
#include <memory>

// What players wear. Without the databases of cosmetic items all wear the default ones; without bundles nothing is
// loaded.
namespace Game
{

struct RIROPlayer;

// By the bot's name, so that every device picks the same.
void PickBotCosmetics(RIROPlayer& bot, std::uint32_t shuffleSeed);

// Loads what has changed since the last time.
Engine::Task<> LoadAndCacheCosmetics(std::shared_ptr<RIROPlayer> player);

} // namespace Game
