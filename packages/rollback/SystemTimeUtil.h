#pragma once

#include <cstdint>

namespace Rollback
{

class SystemTimeUtil
{
public:
    SystemTimeUtil() = delete;

    // Milliseconds since the application started.
    static std::int64_t GetMillisecondTime();
};

} // namespace Rollback
