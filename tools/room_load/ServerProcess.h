#pragma once

#include <string>

#include <sys/types.h>

// The room_server that lies beside this program, running on cores of its own as long as this lives. The rest of this
// program moves to the other cores.
class ServerProcess
{
public:
    explicit ServerProcess(int cores);
    ~ServerProcess();
    ServerProcess(const ServerProcess&) = delete;
    ServerProcess& operator=(const ServerProcess&) = delete;

    const std::string& Address() const { return m_address; }

    // The most it ever held.
    long MemoryInKilobytes() const;

private:
    pid_t m_process;
    std::string m_address;
};
