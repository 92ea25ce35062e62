#pragma once

#include <cstdint>

#include <sys/types.h>

// The room_server that lies beside this program, running on cores of its own as long as this lives. The rest of this
// program moves to the other cores. It takes so many connections from here.
class ServerProcess
{
public:
    ServerProcess(int cores, int connections);
    ~ServerProcess();
    ServerProcess(const ServerProcess&) = delete;
    ServerProcess& operator=(const ServerProcess&) = delete;

    std::uint16_t Port() const { return m_port; }

    // The most it ever held.
    long MemoryInKilobytes() const;

private:
    pid_t m_process;
    std::uint16_t m_port = 0;
};
