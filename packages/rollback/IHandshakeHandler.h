#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "packages/rollback/PlayerData.h"

#include <optional>

namespace Rollback
{

// The game's say in who may join: the host and a joiner agree on what both must have loaded.
class IHandshakeHandler
{
public:
    virtual ~IHandshakeHandler() = default;

    // The host writes what a joiner has to agree with.
    virtual void PrepareHandshakeMessage(Rollback::ByteWriter& writer) = 0;

    // A joiner gets ready, which may take many frames, and writes its response; false refuses. The host asks itself the
    // same way when it starts a session. Reader and writer live until the task ends.
    virtual Engine::Task<bool> ProcessHandshakeMessage(
        Rollback::ByteReader& reader, Rollback::ByteWriter& responseWriter, Engine::CancellationToken token) = 0;

    // Whether an honest peer can say that about a player. Holds for what the host tells the others, too.
    virtual bool IsSound(const PlayerData& player) const = 0;

    // The host checks a response. Nothing refuses it, and the joiner is asked again.
    virtual std::optional<PlayerData> ProcessHandshakeResponseMessage(Rollback::ByteReader& reader) = 0;
};

} // namespace Rollback
