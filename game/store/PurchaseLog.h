#pragma once

#include "engine/diagnostics/CrashReporter.h"
#include "game/store/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

// Into the log, and into what a crash report would tell of the way there.
inline void LogPurchase(const std::string& text)
{
    Core::Log::Info(LogID::IAP, text);
    Engine::CrashReporter::Current().Log(text);
}

} // namespace Game
