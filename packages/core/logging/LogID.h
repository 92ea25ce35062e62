#pragma once

#include "packages/core/logging/EngineLog.h"

// The categories of the core library.
namespace Core::LogID
{

inline const int CORE = EngineLog::CreateCategory("Core", Engine::Colour{0, 0.5F, 1, 1}, LogLevel::NoVerbose);
inline const int GAME_OBJECT_POOL =
    EngineLog::CreateCategory("GameObjectPool", Engine::Colour{0.7173107F, 0.3820755F, 1, 1}, LogLevel::NoVerbose);
inline const int PLATFORM = EngineLog::CreateCategory("Platform", Engine::Colour{0, 0.4F, 1, 1}, LogLevel::NoVerbose);
inline const int KVS = EngineLog::CreateCategory("KVS", LogLevel::NoVerbose);

} // namespace Core::LogID
