#pragma once

#include "packages/core/logging/EngineLog.h"

namespace Privacy::LogID
{

inline const int CONSENT = Core::EngineLog::CreateCategory("Consent");

} // namespace Privacy::LogID
