#pragma once

#include "packages/core/logging/EngineLog.h"

// The categories of the rollback library.
namespace Rollback::LogID
{

inline const int ROLLBACK = Core::EngineLog::CreateCategory("ROLLBACK", Engine::Colour{0.25F, 0.55F, 1, 1});
inline const int ROOMSERVICE = Core::EngineLog::CreateCategory("ROOMSERVICE", Engine::Colour{0.5F, 1, 0.5F, 1});

} // namespace Rollback::LogID
