#pragma once

#include "packages/core/logging/EngineLog.h"

namespace Telemetry::LogID
{

inline const int ANALYTICS = Core::EngineLog::CreateCategory("Analytics");
inline const int ATTRIBUTION_SDK = Core::EngineLog::CreateCategory("AttributionSdk");

} // namespace Telemetry::LogID
