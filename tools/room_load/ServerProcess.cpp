#include "tools/room_load/ServerProcess.h"

#include <array>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

ServerProcess::ServerProcess(int cores, int connections)
{
    cpu_set_t others;
    cpu_set_t own;
    CPU_ZERO(&own);
    sched_getaffinity(0, sizeof(others), &others);
    for (std::size_t core = 0; CPU_COUNT(&own) < cores && CPU_COUNT(&others) > 1; ++core)
        if (CPU_ISSET(core, &others))
        {
            CPU_CLR(core, &others);
            CPU_SET(core, &own);
        }
    sched_setaffinity(0, sizeof(others), &others);

    const std::string perAddress = std::to_string(connections);
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("room_server");
    std::array<int, 2> output{};
    if (pipe(output.data()) != 0 || (m_process = fork()) < 0)
        throw std::runtime_error("No process for the server");
    if (m_process == 0)
    {
        sched_setaffinity(0, sizeof(own), &own);
        dup2(output[1], STDOUT_FILENO);
        execl(program.c_str(), program.c_str(), "--port", "0", "--per-address", perAddress.c_str(), nullptr);
        _exit(1);
    }
    close(output[1]);

    std::FILE* lines = fdopen(output[0], "r");
    const bool isListening = std::fscanf(lines, "Listening on port %hu", &m_port) == 1;
    std::fclose(lines);
    if (!isListening)
        throw std::runtime_error("The server did not start: " + program);
}

ServerProcess::~ServerProcess()
{
    kill(m_process, SIGTERM);
    waitpid(m_process, nullptr, 0);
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
