#include "game/rooms/ErrorConversions.h"

#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

#include <algorithm>
#include <utility>

namespace Realtime
{

using Cause = RIRODisconnectCause;
using Core::Log;
using Game::LogID::REALTIME;

namespace
{

constexpr std::pair<int, ErrorCode> ServiceCodes[] = {
    {-3, ErrorCode::NotAllowedToDoThat},
    {-2, ErrorCode::InvalidOperation},
    {-1, ErrorCode::Exception},
    {0, ErrorCode::None},
    {32741, ErrorCode::InvalidAuthentication},
    {32742, ErrorCode::RoomFull},
    {32743, ErrorCode::ServerIssue},
    {32744, ErrorCode::Exception},
    {32745, ErrorCode::ServerIssue},
    {32746, ErrorCode::RoomAlreadyJoined},
    {32747, ErrorCode::UserBlocked},
    {32748, ErrorCode::UserNotFoundInRoom},
    {32749, ErrorCode::RoomAlreadyJoined},
    {32750, ErrorCode::RoomAlreadyJoined},
    {32753, ErrorCode::AuthenticationExpired},
    {32755, ErrorCode::InvalidAuthentication},
    {32756, ErrorCode::InvalidRegion},
    {32757, ErrorCode::ServerIssue},
    {32758, ErrorCode::RoomNotFound},
    {32760, ErrorCode::RandomRoomNotFound},
    {32761, ErrorCode::UserBlocked},
    {32762, ErrorCode::ServerFull},
    {32764, ErrorCode::RoomClosed},
    {32765, ErrorCode::RoomFull},
    {32766, ErrorCode::RoomAlreadyExists},
    {32767, ErrorCode::InvalidAuthentication}};

} // namespace

Cause ErrorCodeToDisconnectCause(ErrorCode errorCode)
{
    Log::Info(REALTIME, "Error Code {0} to Disconnect Cause", errorCode);
    switch (errorCode)
    {
    case ErrorCode::None:
        return Cause::None;
    case ErrorCode::Timeout:
        return Cause::ClientTimeout;
    case ErrorCode::NoConnection:
        return Cause::DnsExceptionOnConnect;
    case ErrorCode::ManualDisconnection:
        return Cause::DisconnectByClientLogic;
    case ErrorCode::InvalidRegion:
        return Cause::InvalidRegion;
    case ErrorCode::InvalidAuthentication:
        return Cause::InvalidAuthentication;
    case ErrorCode::ClientVersionOutdated:
        return Cause::ClientVersionOutOfDate;
    case ErrorCode::RoomVersionOutdated:
        return Cause::ServerVersionOutOfDate;
    case ErrorCode::CloudReset:
        return Cause::CloudReset;
    case ErrorCode::OtherRules:
        return Cause::OtherRules;
    case ErrorCode::StateHashMismatch:
        return Cause::StateHashMismatch;
    case ErrorCode::KnowsLess:
        return Cause::KnowsLess;
    default:
        return Cause::Exception;
    }
}

ErrorCode DisconnectCauseToErrorCode(Cause cause)
{
    Log::Info(REALTIME, "RIRODisconnect cause {0} to Disconnect Cause", cause);
    switch (cause)
    {
    case Cause::None:
        return ErrorCode::None;
    case Cause::ExceptionOnConnect:
    case Cause::DnsExceptionOnConnect:
        return ErrorCode::NoConnection;
    case Cause::Exception:
        return ErrorCode::Exception;
    case Cause::ServerTimeout:
    case Cause::ClientTimeout:
        return ErrorCode::Timeout;
    case Cause::InvalidAuthentication:
        return ErrorCode::InvalidAuthentication;
    case Cause::AuthenticationTicketExpired:
        return ErrorCode::AuthenticationExpired;
    case Cause::InvalidRegion:
        return ErrorCode::InvalidRegion;
    case Cause::DisconnectByClientLogic:
        return ErrorCode::ManualDisconnection;
    case Cause::ClientVersionOutOfDate:
    case Cause::DisconnectByServerLogic: // The server speaks another version's protocol.
        return ErrorCode::ClientVersionOutdated;
    case Cause::ServerVersionOutOfDate:
        return ErrorCode::RoomVersionOutdated;
    case Cause::CloudReset:
        return ErrorCode::CloudReset;
    case Cause::DisconnectByDisconnectMessage:
        return ErrorCode::RoomAlreadyJoined;
    case Cause::OtherRules:
        return ErrorCode::OtherRules;
    case Cause::StateHashMismatch:
        return ErrorCode::StateHashMismatch;
    case Cause::KnowsLess:
        return ErrorCode::KnowsLess;
    default:
        return ErrorCode::Unknown;
    }
}

ErrorCode RoomServiceErrorCodeToErrorCode(std::int16_t code)
{
    const auto found = std::ranges::find(ServiceCodes, code, &std::pair<int, ErrorCode>::first);
    return found == std::end(ServiceCodes) ? ErrorCode::Unknown : found->second;
}

} // namespace Realtime
