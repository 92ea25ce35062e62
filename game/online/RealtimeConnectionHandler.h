#pragma once

#include "engine/async/Task.h"
#include "game/rooms/RequestResult.h"

#include <functional>
#include <string>

namespace Game
{

class RealtimeManager;
struct ConnectionIssue;

// Sends requests to the room service. It waits for an internet connection, connects to the service first where that is
// needed, and retries after errors that may pass. After a few attempts the player sees a message, and can cancel.
class RealtimeConnectionHandler
{
public:
    using Request = std::function<Engine::Task<Realtime::RequestResult>()>; // Called for each attempt.

    struct Manner
    {
        bool m_waitsForConnection = false;
        bool m_isReturn = false; // The request is to return to a room.
        bool m_tellsOfRefusal = true;
    };

    explicit RealtimeConnectionHandler(RealtimeManager& manager) : m_manager(manager) {}

    // Ends with whether the request succeeded. `requestMessage` names it in the log.
    Engine::Task<bool> SendRequest(std::string requestMessage, Request request, Manner manner);
    Engine::Task<bool> SendRequest(std::string requestMessage, Request request)
    {
        return SendRequest(std::move(requestMessage), std::move(request), Manner());
    }

    // Cancels all requests at once, also those that are waiting for their next attempt.
    void GiveUp() { ++m_timesGivenUp; }

    int m_maxRetries = 3;     // Attempts, before the player sees a message.
    float m_retryDelay = 2;   // Seconds.
    float m_retryTimeout = 5; // Seconds without internet, before the player sees a message.

private:
    class OpenMessage;

    Engine::Task<bool> WaitForInternet(std::function<bool()> isGivenUp) const;

    RealtimeManager& m_manager;
    int m_timesGivenUp = 0;
};

} // namespace Game
