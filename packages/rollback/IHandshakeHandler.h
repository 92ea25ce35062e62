#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "packages/rollback/PlayerData.h"

#include <optional>

namespace Rollback
{

// Lets the game decide who may join. The host and a joiner agree on the content that both need to have loaded.
class IHandshakeHandler
{
public:
    virtual ~IHandshakeHandler() = default;

    // The host writes what a joiner needs to have loaded.
    virtual void PrepareHandshakeMessage(Rollback::ByteWriter& writer) = 0;

    // A joiner loads what the host wrote, which may take many frames, and writes its response; false refuses. The host
    // does the same when it starts a session. Reader and writer live until the task ends.
    virtual Engine::Task<bool> ProcessHandshakeMessage(
        Rollback::ByteReader& reader, Rollback::ByteWriter& responseWriter, Engine::CancellationToken token) = 0;

    // Whether an honest peer can send this data, as the joiner or as the host.
    virtual bool IsSound(const PlayerData& player) const = 0;

    // The host checks a response. If this returns nothing, the joiner is asked again.
    virtual std::optional<PlayerData> ProcessHandshakeResponseMessage(Rollback::ByteReader& reader) = 0;
};

} // namespace Rollback
