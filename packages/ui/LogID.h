#pragma once

#include "packages/core/logging/EngineLog.h"

namespace UI::LogID
{

inline const int UI = Core::EngineLog::CreateCategory("UI");

} // namespace UI::LogID
