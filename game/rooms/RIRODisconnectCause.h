#pragma once

#include "engine/text/EnumNames.h"

#include <cstdint>

namespace Realtime
{

// Why a connection ended. Peers send these numbers to each other in kicks; up to ApplicationQuit they are also the room
// service's own.
enum class RIRODisconnectCause : std::int32_t
{
    None,
    ExceptionOnConnect,
    DnsExceptionOnConnect,
    ServerAddressInvalid,
    Exception,
    ServerTimeout,
    ClientTimeout,
    DisconnectByServerLogic,
    DisconnectByServerReasonUnknown,
    InvalidAuthentication,
    CustomAuthenticationFailed,
    AuthenticationTicketExpired,
    MaxCcuReached,
    InvalidRegion,
    OperationNotAllowedInCurrentState,
    DisconnectByClientLogic,
    DisconnectByOperationLimit,
    DisconnectByDisconnectMessage,
    ApplicationQuit,
    ClientVersionOutOfDate,
    ServerVersionOutOfDate,
    CloudReset,
    OtherRules,
    StateHashMismatch,
    KnowsLess // Of the match than somebody who has come back.
};
constexpr auto EnumNames(RIRODisconnectCause)
{
    return Engine::NamesBetween<RIRODisconnectCause::None, RIRODisconnectCause::KnowsLess>();
}

} // namespace Realtime
