#pragma once

namespace Rollback
{

class ARollbackNetwork;

// Through this, a transport hands its network to the game, which then sets the network's handshake handler, and creates
// the session and its pacer.
class ISimInitHandler
{
public:
    virtual ~ISimInitHandler() = default;

    // The network lives until the application ends.
    virtual void Initialise(ARollbackNetwork& network, int maxPlayerSlots) = 0;
};

} // namespace Rollback
