#pragma once

#include "services/backend/server/Call.h"

#include <functional>
#include <map>

namespace Backend
{

// Who may call.
enum class Access : std::uint8_t
{
    Players, // Those who have signed in.
    Clients, // All that know the deployment's secrets.
    Everyone // Unsigned.
};

// Where each path leads.
class Routes
{
public:
    using Handler = std::function<Engine::JsonDictionary(const Call& call)>;
    using Completion = std::function<void(const Call& call, Engine::JsonDictionary& reply)>;
    struct Route
    {
        Access m_access;
        Handler m_handler;
        Completion m_completion{}; // What a reply has to say of the state after it was written, if that takes long.
        bool m_writes = false;     // As far as is known.
        bool m_makesUsers = false;
        bool m_isVital = false; // Players have to get through, whatever their neighbours do.
    };

    void Add(std::string path, Access access, Handler handler, Completion completion = {})
    {
        m_routes.emplace(std::move(path), Route{access, std::move(handler), std::move(completion)});
    }

    // The object must stay in its place.
    template<class Service>
    void
    Add(std::string path, Access access, Service* service, Engine::JsonDictionary (Service::*method)(const Call&),
        Completion completion = {})
    {
        Add(
            std::move(path), access, [service, method](const Call& call) { return (service->*method)(call); },
            std::move(completion));
    }

    Route* Find(std::string_view path)
    {
        const auto found = m_routes.find(path);
        return found == m_routes.end() ? nullptr : &found->second;
    }

private:
    std::map<std::string, Route, std::less<>> m_routes;
};

} // namespace Backend
