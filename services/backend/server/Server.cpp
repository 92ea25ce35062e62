/*
 * Passes each request through one handler: Begin, then Finish unless it is done already, then
 * Complete, after which the reply is read.
 */
#include "services/backend/server/Server.h"

#include "services/backend/server/RequestHandler.h"

namespace Backend
{

class Server::State
{
public:
    State(const ServerSettings& settings, const Engine::ClockSource& clock) : m_shared(settings, clock) {}

    // Declared before the handler, which is built from it and has to be destroyed first.
    const SharedState m_shared;
    RequestHandler m_handler{m_shared, Database::Use::Write};
};

Server::Server(const ServerSettings& settings, const Engine::ClockSource& clock)
    : m_state(std::make_unique<State>(settings, clock))
{
}
// Defined here because unique_ptr needs the whole State to delete it.
Server::~Server() = default;

const Orvane::Deployment& Server::Deployment() const
{
    return m_state->m_shared.m_deployment;
}

bool Server::Tidy()
{
    return m_state->m_handler.Tidy();
}

std::string Server::Answer(const Request& request)
{
    PendingRequest pending = m_state->m_handler.Begin(request);
    if (!pending.IsDone())
        m_state->m_handler.Finish(std::array{&pending});
    m_state->m_handler.Complete(pending);
    return pending.Reply();
}

} // namespace Backend
