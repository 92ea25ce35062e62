#pragma once

#include "engine/async/Task.h"

#include <cstdint>
#include <memory>

// What players wear. Without bundles nothing is loaded.
namespace Game
{

struct RIROPlayer;
class VisualDataManager;

// By the bot's name, so that every device picks the same.
void PickBotCosmetics(RIROPlayer& bot, const VisualDataManager& visuals, std::uint32_t shuffleSeed);

// Loads what has changed since the last time.
Engine::Task<> LoadAndCacheCosmetics(std::shared_ptr<RIROPlayer> player, const VisualDataManager& visuals);

} // namespace Game
