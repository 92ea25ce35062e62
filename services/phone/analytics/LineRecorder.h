#pragma once

#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace Phones
{

// Adds lines to a file from a thread of its own, so that nobody waits for the disk.
class LineRecorder
{
public:
    // Without a file it forgets them.
    explicit LineRecorder(std::filesystem::path file) : m_file(std::move(file)) {}
    ~LineRecorder() { Finish(); }

    void Write(std::string line);
    // Ends when all lines are in the file. More may follow.
    void Finish();

private:
    void Work();

    const std::filesystem::path m_file;
    std::mutex m_mutex;
    std::condition_variable m_hasNews;
    std::vector<std::string> m_lines;
    bool m_isFinishing = false;
    std::thread m_thread;
};

} // namespace Phones
