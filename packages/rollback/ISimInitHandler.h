#pragma once

namespace Rollback
{

class ARollbackNetwork;

// The game's simulator, as a transport hands its network to it. It sets itself as the handshake handler and builds the
// session and its pacer for so many players.
class ISimInitHandler
{
public:
    virtual ~ISimInitHandler() = default;

    // The network lives until the application ends.
    virtual void Initialise(ARollbackNetwork& network, int maxPlayerSlots) = 0;
};

} // namespace Rollback
