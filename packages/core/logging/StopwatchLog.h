#pragma once

#include <chrono>
#include <string>

namespace Core
{

// Logs how long the block took that it lives in.
class StopwatchLog
{
public:
    explicit StopwatchLog(std::string name);
    StopwatchLog(std::string name, int category);
    ~StopwatchLog();
    StopwatchLog(const StopwatchLog&) = delete;
    StopwatchLog& operator=(const StopwatchLog&) = delete;

private:
    std::string m_name;
    int m_category;
    std::chrono::nanoseconds m_start;
};

} // namespace Core
