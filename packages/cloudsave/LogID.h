#pragma once

#include "packages/core/logging/EngineLog.h"

namespace CloudSave::LogID
{

inline const int CLOUD_SAVE = Core::EngineLog::CreateCategory("CloudSave", Engine::Colour{0, 0.5F, 1, 1});

} // namespace CloudSave::LogID
