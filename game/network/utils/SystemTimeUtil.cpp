#include "game/network/utils/SystemTimeUtil.h"

#include "engine/time/Clock.h"

namespace Utils
{

std::int64_t SystemTimeUtil::GetMillisecondTime()
{
    return std::int64_t(Engine::Clock::Current().RealtimeSinceStartup() * 1000);
}

} // namespace Utils
