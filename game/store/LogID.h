#pragma once

#include "packages/core/logging/EngineLog.h"

namespace Game::LogID
{

inline const int IAP = Core::EngineLog::CreateCategory("IAP");

} // namespace Game::LogID
