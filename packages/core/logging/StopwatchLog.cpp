#include "packages/core/logging/StopwatchLog.h"

#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/Clock.h"
#include "packages/core/logging/Log.h"
#include "packages/core/logging/LogID.h"

namespace Core
{

StopwatchLog::StopwatchLog(std::string name) : StopwatchLog(std::move(name), LogID::CORE) {}

StopwatchLog::StopwatchLog(std::string name, int category)
    : m_name(std::move(name)),
      m_category(category),
      m_start(Engine::Clock::Current().Ticks())
{
}

StopwatchLog::~StopwatchLog()
{
    const double seconds = std::chrono::duration<double>(Engine::Clock::Current().Ticks() - m_start).count();
    if (Engine::Device::Current().m_isPlaying)
        Log::Verbose(m_category, "{0} took {1}s", m_name, seconds);
    else
        Engine::Console::Current().Log(Engine::Format("{0} took {1}s", m_name, seconds));
}

} // namespace Core
