#include "tools/servers/ServerProcess.h"

#include <algorithm>
#include <array>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <utility>

#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Tools
{

namespace
{

// Takes so many cores from this thread, for the server.
cpu_set_t TakeCores(int cores)
{
    cpu_set_t others;
    cpu_set_t own;
    CPU_ZERO(&own);
    sched_getaffinity(0, sizeof(others), &others);
    if (cores == 0)
        return others;
    for (std::size_t core = 0; CPU_COUNT(&own) < cores && CPU_COUNT(&others) > 1; ++core)
        if (CPU_ISSET(core, &others))
        {
            CPU_CLR(core, &others);
            CPU_SET(core, &own);
        }
    sched_setaffinity(0, sizeof(others), &others);
    return own;
}

} // namespace

ServerProcess::ServerProcess(const std::string& name, std::vector<std::string> arguments, int cores)
{
    const cpu_set_t own = TakeCores(cores);
    std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename(name);
    std::vector<char*> words{program.data()};
    std::ranges::transform(arguments, std::back_inserter(words), [](std::string& word) { return word.data(); });
    words.push_back(nullptr);

    std::array<int, 2> output{};
    if (pipe(output.data()) != 0 || (m_process = fork()) < 0)
        throw std::runtime_error("No process for the server");
    if (m_process == 0)
    {
        sched_setaffinity(0, sizeof(own), &own);
        dup2(output[1], STDOUT_FILENO);
        execv(program.c_str(), words.data());
        _exit(1);
    }
    close(output[1]);

    std::FILE* lines = fdopen(output[0], "r");
    std::array<char, 256> line{};
    const bool isListening = std::fgets(line.data(), line.size(), lines) != nullptr;
    std::fclose(lines);
    if (!isListening)
    {
        End(SIGKILL);
        throw std::runtime_error("The server did not start: " + program);
    }
    m_place = line.data();
    m_place = m_place.substr(m_place.rfind(' ') + 1);
    m_place.pop_back(); // The end of the line.
}

ServerProcess::~ServerProcess()
{
    End(SIGTERM);
}

void ServerProcess::Kill()
{
    End(SIGKILL);
}

void ServerProcess::End(int signal)
{
    if (const pid_t process = std::exchange(m_process, 0))
    {
        kill(process, signal);
        waitpid(process, nullptr, 0);
    }
}

double ServerProcess::SecondsOfWork() const
{
    std::ifstream status("/proc/" + std::to_string(m_process) + "/stat");
    std::string word;
    long own = 0;
    long ofSystem = 0;
    for (int i = 0; i < 13; ++i)
        status >> word;
    status >> own >> ofSystem;
    return double(own + ofSystem) / double(sysconf(_SC_CLK_TCK));
}

long ServerProcess::MemoryInKilobytes() const
{
    std::ifstream status("/proc/" + std::to_string(m_process) + "/status");
    for (std::string word; status >> word;)
        if (word == "VmHWM:")
        {
            long size = 0;
            status >> size;
            return size;
        }
    return 0;
}

} // namespace Tools
