#pragma once

#include "engine/async/Task.h"

#include <cstdint>
#include <memory>

// Players' cosmetic items. Without asset bundles nothing is loaded.
namespace Game
{

struct RIROPlayer;
class VisualDataManager;

// Derives the items from the bot's name, so that every device picks the same.
void PickBotCosmetics(RIROPlayer& bot, const VisualDataManager& visuals, std::uint32_t shuffleSeed);

// Loads the assets of the items that have changed since the last call.
Engine::Task<> LoadAndCacheCosmetics(std::shared_ptr<RIROPlayer> player, const VisualDataManager& visuals);

} // namespace Game
