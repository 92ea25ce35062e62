#include "engine/diagnostics/CrashReporter.h"

#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"

#include <algorithm>

namespace Engine
{

namespace
{
struct CurrentReporter
{
    std::unique_ptr<CrashReporter> m_reporter = std::make_unique<CrashRecorder>();
};

const ApplicationState<CurrentReporter> s_current;
} // namespace

CrashReporter& CrashReporter::Current()
{
    return *s_current->m_reporter;
}

void CrashReporter::SetCurrent(std::unique_ptr<CrashReporter> reporter)
{
    s_current->m_reporter = std::move(reporter);
}

void CrashRecorder::Log(std::string_view line)
{
    if (m_lines.size() < MaximumLines)
    {
        m_lines.emplace_back(line);
        return;
    }
    m_lines[m_next].assign(line);
    m_next = (m_next + 1) % MaximumLines;
}

void CrashRecorder::Exception(const std::exception_ptr& error)
{
    m_exceptions.push_back(Describe(error));
}

void CrashRecorder::SetKey(std::string_view key, std::string_view value)
{
    const auto known = std::ranges::find(m_keys, key, &std::pair<std::string, std::string>::first);
    if (known != m_keys.end())
        known->second = value;
    else
        m_keys.emplace_back(key, value);
}

std::vector<std::string> CrashRecorder::Lines() const
{
    std::vector<std::string> lines(m_lines.begin() + std::ptrdiff_t(m_next), m_lines.end());
    lines.insert(lines.end(), m_lines.begin(), m_lines.begin() + std::ptrdiff_t(m_next));
    return lines;
}

} // namespace Engine
