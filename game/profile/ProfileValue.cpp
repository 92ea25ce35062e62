/*
 * Logs a saved record that can't be read and hands the exception to the crash reporter. Call it
 * inside the catch block, where std::current_exception still has it.
 */
#include "game/profile/ProfileValue.h"

#include "engine/diagnostics/CrashReporter.h"
#include "game/profile/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

void ReportUnreadableRecord(std::string_view key, const std::exception& error)
{
    Core::Log::Error(LogID::PLAYER_PROFILE, "A saved record of {0} can't be read: {1}", key, error.what());
    Engine::CrashReporter::Current().Exception(std::current_exception());
}

} // namespace Game
