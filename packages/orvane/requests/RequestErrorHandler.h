#pragma once

#include "engine/async/Task.h"
#include "packages/orvane/requests/Response.h"

#include <functional>
#include <map>

namespace Orvane
{

enum class ErrorResponses
{
    Continue, // The caller gets the response.
    Retry,    // Another attempt, with more time.
    Fatal     // The caller gets none.
};

// Decides what follows from each answer, before the caller sees it. It may take its time: tell the player, for example.
class RequestErrorHandler
{
public:
    // Takes over one of the server's codes.
    using ErrorConsumer = std::function<Engine::Task<ErrorResponses>(Error)>;

    virtual ~RequestErrorHandler() = default;

    // Only one for each code.
    void RegisterErrorConsumer(Error code, ErrorConsumer consumer);

    Engine::Task<ErrorResponses> HandleRequestErrorsAsync(const Response& response);

protected:
    // What nobody took over. By default the caller has to cope.
    virtual Engine::Task<ErrorResponses> ShowNetworkErrorAsync(const Response& response);
    virtual Engine::Task<ErrorResponses> ShowUnhandledErrorAsync(const Response& response);

private:
    std::map<Error, ErrorConsumer> m_consumers;
};

} // namespace Orvane
