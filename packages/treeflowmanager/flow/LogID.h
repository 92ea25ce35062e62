#pragma once

#include "packages/core/logging/EngineLog.h"
#include "packages/core/logging/Log.h"

namespace Flow::LogID
{

inline const int FLOW_SYSTEM = Core::EngineLog::CreateCategory("Flow");

} // namespace Flow::LogID
