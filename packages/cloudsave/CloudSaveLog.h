#pragma once

#include "engine/time/Clock.h"
#include "packages/cloudsave/LogID.h"
#include "packages/core/logging/Log.h"

namespace CloudSave::CloudSaveLog
{

// With the second of the run: what comes of two saves depends on which answer was there first.
template<class... Arguments>
void Log(std::string_view message, const Arguments&... arguments)
{
    Core::Log::Info(
        LogID::CLOUD_SAVE, "[CLOUD]: {0:F4} - {1}", Engine::Clock::Current().RealtimeSinceStartup(),
        Engine::Format(message, arguments...));
}

} // namespace CloudSave::CloudSaveLog
