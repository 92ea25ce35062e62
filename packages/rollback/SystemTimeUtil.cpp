#include "packages/rollback/SystemTimeUtil.h"

#include "engine/time/Clock.h"

namespace Rollback
{

std::int64_t SystemTimeUtil::GetMillisecondTime()
{
    return std::int64_t(Engine::Clock::Current().RealtimeSinceStartup() * 1000);
}

} // namespace Rollback
