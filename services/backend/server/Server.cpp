#include "services/backend/server/Server.h"

#include "services/backend/server/Clerk.h"

namespace Backend
{

class Server::Desk
{
public:
    Desk(const ServerSettings& settings, const Engine::ClockSource& clock) : m_premises(settings, clock) {}

    const Premises m_premises;
    Clerk m_clerk{m_premises, Database::Use::Write};
};

Server::Server(const ServerSettings& settings, const Engine::ClockSource& clock)
    : m_desk(std::make_unique<Desk>(settings, clock))
{
}
Server::~Server() = default;

const Orvane::Deployment& Server::Deployment() const
{
    return m_desk->m_premises.m_deployment;
}

bool Server::Tidy()
{
    return m_desk->m_clerk.Tidy();
}

std::string Server::Answer(const Request& request)
{
    Errand errand = m_desk->m_clerk.Begin(request);
    if (!errand.IsDone())
        m_desk->m_clerk.Finish(std::array{&errand});
    m_desk->m_clerk.Complete(errand);
    return errand.Reply();
}

} // namespace Backend
