#pragma once

#include <string>
#include <vector>

#include <sys/types.h>

namespace Tools
{

// One of our servers, from the folder of this program, for as long as this lives.
class ServerProcess
{
public:
    // With some cores it runs on those alone, and the rest of this program moves to the others.
    ServerProcess(const std::string& name, std::vector<std::string> arguments, int cores = 0);
    ~ServerProcess();
    ServerProcess(const ServerProcess&) = delete;
    ServerProcess& operator=(const ServerProcess&) = delete;

    // The last word of the line in which it says where it listens.
    const std::string& Place() const { return m_place; }

    // The most it ever held.
    long MemoryInKilobytes() const;
    // How long its threads have worked, all together.
    double SecondsOfWork() const;

    // Ends it without any warning.
    void Kill();

private:
    void End(int signal);

    pid_t m_process;
    std::string m_place;
};

} // namespace Tools
