#pragma once

#include "game/rooms/RIRODisconnectCause.h"
#include "game/rooms/RequestResult.h"

namespace Realtime
{

// Not each other's inverse: several codes share a cause, and causes a code.
RIRODisconnectCause ErrorCodeToDisconnectCause(ErrorCode errorCode);
ErrorCode DisconnectCauseToErrorCode(RIRODisconnectCause cause);

// From the room service's return codes.
ErrorCode RoomServiceErrorCodeToErrorCode(std::int16_t code);

} // namespace Realtime
