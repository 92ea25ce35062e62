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
    virtual bool IsReady() const = 0; // Whoever can be signed in is.
};

struct ConnectionIssue
{
    Realtime::ErrorCode m_error;
    bool m_canRetry = false;
    std::string m_debugMessage{};
    bool m_canCancel = true;
    bool m_isReturn = false;          // To a room that the player was in.
    std::function<bool()> m_isOver{}; // Then the message goes by itself, as if they had tried again.
};

// Where the player sees how the connection does.
class IConnectionScreens
{
public:
    virtual ~IConnectionScreens() = default;

    // Ends with whether they want to try again.
    virtual Engine::Task<bool> ShowIssue(ConnectionIssue issue) = 0;

    // Keeps the player from doing anything until the answer is gone.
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

// What analytics learn of connections.
class IErrorReports
{
public:
    virtual ~IErrorReports() = default;
    virtual void Report(std::string_view errorType, std::string_view errorReason) = 0;
};

// What meeting others in a room asks of the rest of the game. All have to outlive the RealtimeManager.
struct OnlineServices
{
    const IBackEnd& m_backEnd;
    IConnectionScreens& m_screens;
    const IInterstitials& m_interstitials;
    IErrorReports& m_reports;
};

} // namespace Game
