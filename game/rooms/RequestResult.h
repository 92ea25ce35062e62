#pragma once

#include "engine/text/EnumNames.h"

#include <string>

namespace Realtime
{

enum class ErrorCode : int
{
    Unknown = 10000,
    None, // Success.
    ServerIssue,
    Timeout,
    Exception,
    NoConnection,
    ManualDisconnection,
    InvalidRegion,
    InvalidAuthentication,
    AuthenticationExpired,
    FailedToJoinRoom,
    RoomFull,
    RoomClosed,
    RoomAlreadyExists,
    RandomRoomNotFound,
    RoomAlreadyJoined,
    RoomNotFound,
    NotAllowedToDoThat,
    InvalidOperation,
    ServerFull,
    UserBlocked,
    UserNotFoundInRoom,
    ClientVersionOutdated,
    RoomVersionOutdated,
    CloudReset,
    OtherRules,        // The room's matches would go differently on this device.
    StateHashMismatch, // This device's match has gone another way than the others'.
    KnowsLess          // The match goes on from where somebody knows it who has come back.
};
constexpr auto EnumNames(ErrorCode)
{
    return Engine::NamesBetween<ErrorCode::Unknown, ErrorCode::KnowsLess>();
}

// What became of a request. Failures are results, never errors that are raised.
struct RequestResult
{
    bool m_successful = true;
    ErrorCode m_errorCode = ErrorCode::None;
    std::string m_errorMessage{}; // For people; empty on success.
};

} // namespace Realtime
