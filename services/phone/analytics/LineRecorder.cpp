#include "services/phone/analytics/LineRecorder.h"

#include <fstream>
#include <utility>

namespace Phones
{

void LineRecorder::Write(std::string line)
{
    if (m_file.empty())
        return;
    {
        const std::lock_guard lock(m_mutex);
        m_lines.push_back(std::move(line));
    }
    m_hasNews.notify_one();
    if (!m_thread.joinable())
        m_thread = std::thread([this] { Work(); });
}

void LineRecorder::Finish()
{
    if (!m_thread.joinable())
        return;
    {
        const std::lock_guard lock(m_mutex);
        m_isFinishing = true;
    }
    m_hasNews.notify_one();
    m_thread.join();
    m_isFinishing = false;
}

void LineRecorder::Work()
{
    std::error_code error; // Then the file can't be opened either.
    std::filesystem::create_directories(m_file.parent_path(), error);
    std::ofstream file(m_file, std::ios::app);
    std::unique_lock lock(m_mutex);
    while (!m_isFinishing || !m_lines.empty())
    {
        m_hasNews.wait(lock, [this] { return m_isFinishing || !m_lines.empty(); });
        const std::vector<std::string> lines = std::exchange(m_lines, {});
        lock.unlock();
        for (const std::string& line : lines)
            file << line << '\n';
        file.flush();
        lock.lock();
    }
}

} // namespace Phones
