#include "packages/core/application/SleepSupressionScope.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "packages/core/logging/Log.h"
#include "packages/core/logging/LogID.h"

namespace Core
{

namespace
{

struct State
{
    int m_supressionCount = 0;
    int m_previousTimeout = 0;
};

const Engine::ApplicationState<State> s_state;

} // namespace

void SleepSupressionScope::Push()
{
    int& timeout = Engine::Device::Current().m_sleepTimeout;
    if (s_state->m_supressionCount == 0)
    {
        Log::Info(LogID::PLATFORM, "Suppressing sleep timeout");
        s_state->m_previousTimeout = timeout;
        timeout = Engine::Device::NeverSleep;
    }
    ++s_state->m_supressionCount;
    Log::Verbose(LogID::PLATFORM, "SleepSupressionScope.Push = {0}", s_state->m_supressionCount);
}

void SleepSupressionScope::Pop()
{
    int& count = s_state->m_supressionCount;
    if (--count == 0)
    {
        Log::Info(LogID::PLATFORM, "Restoring sleep timeout {0}", s_state->m_previousTimeout);
        Engine::Device::Current().m_sleepTimeout = s_state->m_previousTimeout;
    }
    Log::Verbose(LogID::PLATFORM, "SleepSupressionScope.Pop = {0}", count);
    if (count < 0)
    {
        Log::Error(LogID::PLATFORM, "Sleep Suppression is < 0! {0}", count);
        count = 0;
    }
}

} // namespace Core
