#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "packages/orvane/deployment/Deployment.h"
#include "packages/orvane/requests/Request.h"
#include "packages/orvane/requests/RequestErrorHandler.h"

#include <functional>
#include <memory>
#include <vector>

namespace Engine
{
struct HttpRequest;
} // namespace Engine

namespace Orvane
{

// Ends a call that needs a signed-in user when there is none. Nothing was sent then.
class AuthorisationRequired : public Engine::OperationCancelled
{
public:
    const char* what() const noexcept override
    {
        return "Authorisation required for request but user is not authenticated.";
    }
};

// Sends requests to the back-end. Each is signed with the deployment's key over the exact bytes of its message:
//
//     {"msg": {<arguments>, "session_id": ..., "app_version": ..., "nonce": ...}, "key": <app key>, "hash":
//     <signature>}
class OrvaneRequestManager
{
public:
    // Asked for at every request; empty when there is none.
    struct Sender
    {
        std::function<std::string()> m_sessionId;
        std::function<std::string()> m_languageAcceptHeader;
    };

    OrvaneRequestManager(
        const Deployment& deployment, std::shared_ptr<RequestErrorHandler> errorHandler, Sender sender);

    // Whatever goes wrong on the way stands in the response. Only a call without the user that it needs is an
    // AuthorisationRequired.
    Engine::Task<Response> PostAsync(Request request);

    void SetServerURL(std::string url) { m_serverURL = std::move(url); }

    // Seconds for the first attempt; each further one has half as much more, up to six times this.
    float m_requestTimeout = 15;

private:
    int TimeoutOf(int attempt) const;
    Engine::HttpRequest CreateWebRequest(Request& request, int sequenceId) const;

    struct SignedBody
    {
        std::string m_body;
        std::string m_signature;
    };
    SignedBody CreateRequestBody(Request& request, const std::string& nonce) const;

    std::string m_serverURL;
    std::string m_appKey;
    std::string m_signingKey;
    std::shared_ptr<RequestErrorHandler> m_errorHandler;
    Sender m_sender;
    std::vector<std::string> m_inflightPaths;
};

} // namespace Orvane
