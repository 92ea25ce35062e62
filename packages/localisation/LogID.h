#pragma once

#include "packages/core/logging/EngineLog.h"
#include "packages/core/logging/Log.h"

namespace Localisation::LogID
{

inline const int LOCALISATION = Core::EngineLog::CreateCategory(
    "Localisation", Engine::Colour{0.6901961F, 0.85490197F, 1, 1}, Core::LogLevel::NoVerbose);

} // namespace Localisation::LogID
