#pragma once

#include "engine/async/Task.h"
#include "game/rooms/RequestResult.h"

#include <functional>
#include <string>

namespace Game
{

class RealtimeManager;
struct ConnectionIssue;

// Gets requests to the room service through: waits for the internet, connects first where that is needed, and tries
// again by itself while there is hope. After a few attempts the player is told, and may end it.
class RealtimeConnectionHandler
{
public:
    using Request = std::function<Engine::Task<Realtime::RequestResult>()>; // Called for each attempt.

    struct Manner
    {
        bool m_waitsForConnection = false;
        bool m_isReturn = false; // To the room that the player was in.
        bool m_tellsOfRefusal = true;
    };

    explicit RealtimeConnectionHandler(RealtimeManager& manager) : m_manager(manager) {}

    // Whether the request has succeeded in the end. The message names it in the log.
    Engine::Task<bool> SendRequest(std::string requestMessage, Request request, Manner manner);
    Engine::Task<bool> SendRequest(std::string requestMessage, Request request)
    {
        return SendRequest(std::move(requestMessage), std::move(request), Manner());
    }

    // No request goes on, not even after the pause before its next attempt.
    void GiveUp() { ++m_timesGivenUp; }

    int m_maxRetries = 3;     // Attempts, before the player is told.
    float m_retryDelay = 2;   // Seconds.
    float m_retryTimeout = 5; // Seconds without internet, before the player is told.

private:
    class OpenMessage;

    Engine::Task<bool> WaitForInternet() const;

    RealtimeManager& m_manager;
    int m_timesGivenUp = 0;
};

} // namespace Game
