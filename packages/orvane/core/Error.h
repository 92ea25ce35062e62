#pragma once

#include "engine/text/EnumNames.h"

#include <cstdint>

namespace Orvane
{

// Why the back-end refused a call. It may send a code that has no name here.
enum class Error : std::int32_t
{
    None = 0,
    ServiceUnavailable = 503,
    Unknown = 1000,
    InternalError = 1001,

    InvalidSession = 1100,
    ExpiredSession = 1101,
    OldAppVersion = 1150,

    InvalidFacebookToken = 1201,
    InvalidGoogleToken = 1210,

    ChallengeNotFound = 1301,
    ChallengeUpdateError = 1302,

    StorePurchaseInvalid = 1500,
    StorePurchasePending = 1501,
    StorePurchaseNoCurrency = 1502,

    UserBanned = 5005,

    EmailAlreadyExists = 20001,
    LoginIncorrect = 20002,
    EmailNotRegistered = 20003,
    AuthTokenExpired = 20004,

    UserStateConflicted = 30001,
    RewardNotValid = 30010,
    RewardAlreadyClaimed = 30011,

    GameCenterAlreadyExists = 40001,

    LoginFailed = 50001,
    BindFailed = 50002,
    CreateAccountFailed = 50003,
    UpgradeAccountFailed = 50004,

    CodeNotFound = 60001,
    CodeUsed = 60002,
    CodeExpired = 60003,
    CodeBadJSON = 70001,

    MatchInvalidMatch = 80001,
    MatchInvalidLeaderboard = 80002,
    MatchInvalidOpponent = 80003,
    MatchInvalidResult = 80004,
    MatchIncorrectHost = 80005,

    LeaderboardScoreNotANumber = 100001,
    LeaderboardInvalid = 100002,

    MessagingRecipientNotExist = 110001,
    MessagingInvalidMarkRead = 110002,
    MessagingRecipientInvalid = 110003,

    AWSError = 120001,

    EventNotFound = 130001,

    ReceiptConsumed = 140010,
    ReceiptFailure = 140011,
    ReceiptExpired = 140012,
    ReceiptExternalFailure = 140099,

    AchivementAlreadyAchieved = 190000,
    AchivementNotFound = 190001,
    AchivementMissing = 190002,

    // The client's own: a reply without a code, and none in time.
    HTTPUnhandled = 1000001,
    OrvaneTimeOut = 1000002
};

constexpr auto EnumNames(Error)
{
    using enum Error;
    return Engine::NamesOf<
        None, ServiceUnavailable, Unknown, InternalError, InvalidSession, ExpiredSession, OldAppVersion,
        InvalidFacebookToken, InvalidGoogleToken, ChallengeNotFound, ChallengeUpdateError, StorePurchaseInvalid,
        StorePurchasePending, StorePurchaseNoCurrency, UserBanned, EmailAlreadyExists, LoginIncorrect,
        EmailNotRegistered, AuthTokenExpired, UserStateConflicted, RewardNotValid, RewardAlreadyClaimed,
        GameCenterAlreadyExists, LoginFailed, BindFailed, CreateAccountFailed, UpgradeAccountFailed, CodeNotFound,
        CodeUsed, CodeExpired, CodeBadJSON, MatchInvalidMatch, MatchInvalidLeaderboard, MatchInvalidOpponent,
        MatchInvalidResult, MatchIncorrectHost, LeaderboardScoreNotANumber, LeaderboardInvalid,
        MessagingRecipientNotExist, MessagingInvalidMarkRead, MessagingRecipientInvalid, AWSError, EventNotFound,
        ReceiptConsumed, ReceiptFailure, ReceiptExpired, ReceiptExternalFailure, AchivementAlreadyAchieved,
        AchivementNotFound, AchivementMissing, HTTPUnhandled, OrvaneTimeOut>();
}

} // namespace Orvane
