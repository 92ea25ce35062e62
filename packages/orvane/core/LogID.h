#pragma once

#include "packages/core/logging/EngineLog.h"

namespace Orvane::LogID
{

inline const int ORVANE = Core::EngineLog::CreateCategory("Orvane", {0, 1, 0.5F, 1});
inline const int SERVER_API = Core::EngineLog::CreateCategory("SERVER_API"); // Each request and its answer.

} // namespace Orvane::LogID
