#include "packages/orvane/requests/RequestErrorHandler.h"

#include <stdexcept>

namespace Orvane
{

void RequestErrorHandler::RegisterErrorConsumer(Error code, ErrorConsumer consumer)
{
    if (!m_consumers.emplace(code, std::move(consumer)).second)
        throw std::invalid_argument("The error " + Engine::EnumToText(code) + " has a consumer already");
}

Engine::Task<ErrorResponses> RequestErrorHandler::HandleRequestErrorsAsync(const Response& response)
{
    const ResponseStatus& status = *response.Status();
    if (status.m_errorType == ResponseErrorType::NetworkError || status.m_errorType == ResponseErrorType::Timeout)
        return ShowNetworkErrorAsync(response);
    if (const auto found = m_consumers.find(status.m_responseErrorCode); found != m_consumers.end())
        return found->second(status.m_responseErrorCode);
    return response.IsSuccessful() ? Engine::CompletedTask(ErrorResponses::Continue)
                                   : ShowUnhandledErrorAsync(response);
}

Engine::Task<ErrorResponses> RequestErrorHandler::ShowNetworkErrorAsync(const Response&)
{
    return Engine::CompletedTask(ErrorResponses::Continue);
}

Engine::Task<ErrorResponses> RequestErrorHandler::ShowUnhandledErrorAsync(const Response&)
{
    return Engine::CompletedTask(ErrorResponses::Continue);
}

} // namespace Orvane
