#pragma once

#include "engine/async/Task.h"
#include "game/rooms/RequestResult.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Game
{

class IBackEnd
{
public:
    virtual ~IBackEnd() = default;
    virtual bool IsReady() const = 0; // Signed in, or there is no back-end.
};

struct ConnectionIssue
{
    Realtime::ErrorCode m_error;
    bool m_canRetry = false;
    std::string m_debugMessage{};
    bool m_canCancel = true;
    bool m_isReturn = false;          // The player tried to return to a room.
    std::function<bool()> m_isOver{}; // Once true, the message closes as if the player had chosen to retry.
};

// Tells the player of problems with the connection.
class IConnectionScreens
{
public:
    virtual ~IConnectionScreens() = default;

    // Ends with whether the player wants to retry.
    virtual Engine::Task<bool> ShowIssue(ConnectionIssue issue) = 0;

    // Blocks the player's input until the returned object is destroyed.
    using InputBlock = std::shared_ptr<const void>;
    virtual InputBlock BlockInput(std::string_view reason, bool showLoadingSpinner) = 0;
};

// Adverts that fill the screen between two levels.
class IInterstitials
{
public:
    virtual ~IInterstitials() = default;
    virtual void Cache(std::string_view placementId) = 0;
    // Ends when the player has closed it.
    virtual Engine::Task<> Play(std::string_view adPurpose, std::string_view placementId) = 0;
    virtual bool IsShowing() const = 0;
};

// Reports failed connections to analytics.
class IErrorReports
{
public:
    virtual ~IErrorReports() = default;
    virtual void Report(std::string_view errorType, std::string_view errorReason) = 0;
};

// What the RealtimeManager needs from the rest of the game. All have to outlive it.
struct OnlineServices
{
    const IBackEnd& m_backEnd;
    IConnectionScreens& m_screens;
    const IInterstitials& m_interstitials;
    IErrorReports& m_reports;
};

} // namespace Game
