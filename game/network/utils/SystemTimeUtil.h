#pragma once

#include <cstdint>

namespace Utils
{

class SystemTimeUtil
{
public:
    SystemTimeUtil() = delete;

    // Milliseconds since the application started.
    static std::int64_t GetMillisecondTime();
};

} // namespace Utils
