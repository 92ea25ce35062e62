#pragma once

#include "packages/core/logging/EngineLog.h"

namespace Notifications::LogID
{

inline const int NOTIFICATIONS = Core::EngineLog::CreateCategory("Notifications", Core::LogLevel::NoVerbose);

} // namespace Notifications::LogID
