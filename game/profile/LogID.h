/*
 * Registers the log category that the profile's warnings and errors go under.
 */
#pragma once

#include "packages/core/logging/EngineLog.h"

namespace Game::LogID
{

inline const int PLAYER_PROFILE = Core::EngineLog::CreateCategory("PLAYER PROFILE", {0.25F, 0.9F, 0.5F, 1});

} // namespace Game::LogID
