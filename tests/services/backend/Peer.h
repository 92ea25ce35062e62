#pragma once

#include "engine/json/JSON.h"
#include "engine/time/ClockSource.h"
#include "services/backend/server/Server.h"
#include "tools/servers/SignedRequest.h"

namespace Backend
{

// A client without a network, who may send anything.
class Peer
{
public:
    explicit Peer(Server& server) : m_server(server) {}

    // With a new user.
    static Peer SignedIn(Server& server)
    {
        Peer peer(server);
        const Engine::JsonDictionary created = peer.Post("/user/login/create", R"({"login": {"type": "guid"}})");
        const auto& user = *created.Find<Engine::JsonDictionary>("user");
        peer.m_user = user.Get<std::int64_t>("id");
        peer.m_token =
            user.Find<Engine::JsonList>("services")->front().As<Engine::JsonDictionary>()->Get<std::string>("token");
        peer.SignIn();
        return peer;
    }
    void SignIn()
    {
        const Engine::JsonDictionary reply =
            Post("/user/login/login", Engine::Format(R"({{"login": {{"type": "guid", "token": "{0}"}}}})", m_token));
        m_session = reply.Find<Engine::JsonDictionary>("login")->Get<std::string>("session_id");
    }

    Engine::JsonDictionary Post(std::string_view path, std::string_view arguments = "{}")
    {
        return Send(path, {m_server.Deployment(), arguments, m_session, m_version});
    }
    Engine::JsonDictionary Send(std::string_view path, const Tools::SignedRequest& request)
    {
        return Read(m_server.Answer({path, request.m_nonce, request.m_hash, request.m_body, "", m_origin}));
    }

    // The whole message, whatever it is.
    Engine::JsonDictionary Send(std::string_view path, const std::string& nonce, std::string_view message)
    {
        return Send(path, Tools::SignedRequest::Sign(m_server.Deployment(), nonce, message));
    }

    Engine::JsonDictionary PostUnsigned(std::string_view path, std::string_view arguments)
    {
        const auto empty = Tools::SignedRequest::Sign(m_server.Deployment(), Tools::SignedRequest::MakeNonce(), "");
        return Read(m_server.Answer({path, empty.m_nonce, empty.m_hash, arguments}));
    }

    // The code of the error that the call ends with, or 0.
    static int ErrorOf(const Engine::JsonDictionary& reply)
    {
        const auto* error = reply.Find<Engine::JsonDictionary>("error");
        return error ? error->Get<int>("code") : 0;
    }

    std::int64_t m_user = 0;
    std::string m_token;
    std::string m_session;
    std::string m_version = "1.0.0";
    std::string m_origin;

private:
    static Engine::JsonDictionary Read(const std::string& reply)
    {
        return *Engine::JSON::Deserialise(reply).As<Engine::JsonDictionary>();
    }

    Server& m_server;
};

} // namespace Backend
