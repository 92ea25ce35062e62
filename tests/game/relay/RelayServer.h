#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Realtime
{

// A small relay on a free port of this machine, with a thread of its own. Clients are called c1, c2, ...
class RelayServer
{
public:
    RelayServer();
    ~RelayServer();

    std::uint16_t Port() const;

    // All that clients have sent so far; binary messages as they came. Once it has stopped.
    std::vector<std::string> Stop();

private:
    class Host;
    std::unique_ptr<Host> m_host;
};

} // namespace Realtime
