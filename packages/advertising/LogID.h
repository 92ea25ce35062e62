#pragma once

#include "packages/core/logging/EngineLog.h"

namespace Adverts::LogID
{

inline const int ADVERTISING =
    Core::EngineLog::CreateCategory("Advertising", Core::ColourEnum::Yellow, Core::LogLevel::NoVerbose);
inline const int AD_MEDIATION =
    Core::EngineLog::CreateCategory("AdMediation", Core::ColourEnum::Yellow, Core::LogLevel::All);

} // namespace Adverts::LogID
