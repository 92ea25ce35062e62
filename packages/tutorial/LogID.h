#pragma once

#include "packages/core/logging/EngineLog.h"

namespace Tutorial::LogID
{

inline const int TUTORIAL =
    Core::EngineLog::CreateCategory("Utils", {219 / 255.0F, 99 / 255.0F, 195 / 255.0F, 219 / 255.0F});

} // namespace Tutorial::LogID
