#include "packages/orvane/requests/Response.h"

#include "engine/http/HttpTransport.h"
#include "packages/core/text/ForeignJson.h"

#include <cmath>

namespace Orvane
{

using Engine::JsonDictionary;

namespace
{

bool IsAccepted(long httpStatusCode)
{
    return httpStatusCode >= 200 && httpStatusCode < 300;
}

std::optional<JsonDictionary> ReadObject(const std::string& body)
{
    Engine::JsonValue json = Core::ReadForeignJson(body);
    auto* data = json.As<JsonDictionary>();
    return data ? std::optional(std::move(*data)) : std::nullopt;
}

// The server's refusal, if the data is one.
std::optional<ResponseStatus> ReadError(const JsonDictionary& data)
{
    const auto* error = data.Find<JsonDictionary>("error");
    const auto code = error ? error->Find<double>("code") : std::nullopt;
    const auto* message = error ? error->Find<std::string>("message") : nullptr;
    if (!code || !message)
        return std::nullopt;

    const bool isKnowable = std::abs(*code) < std::numeric_limits<std::int32_t>::max();
    return ResponseStatus{
        .m_responseErrorCode = isKnowable ? Error(std::lrint(*code)) : Error::Unknown,
        .m_errorType = ResponseErrorType::ResponseError,
        .m_description = *message};
}

} // namespace

Response::Response(const Engine::HttpReply& reply)
{
    m_status = ReadStatus(reply);
    m_status->m_httpStatusCode = reply.m_statusCode;
}

ResponseStatus Response::ReadStatus(const Engine::HttpReply& reply)
{
    if (reply.m_statusCode == 0 || reply.m_error == Engine::HttpReply::TIMEOUT)
        return {.m_errorType = ResponseErrorType::Timeout, .m_description = "SERVER_TIME_OUT"};
    if (!reply.m_error.empty())
        return {.m_errorType = ResponseErrorType::NetworkError, .m_description = reply.m_error};

    m_data = ReadObject(reply.m_body);
    if (auto error = m_data ? ReadError(*m_data) : std::nullopt)
        return *std::move(error);
    if (IsAccepted(reply.m_statusCode))
        return {};
    return {
        .m_responseErrorCode = Error::HTTPUnhandled,
        .m_errorType = ResponseErrorType::ResponseError,
        .m_description = "HTTP " + std::to_string(reply.m_statusCode)};
}

std::string ToText(const ResponseStatus& status)
{
    return Engine::Format(
        "[RequestStatus: HttpStatusCode={0}, ErrorType={1}, ResponseErrorCode={2}, Description={3}",
        status.m_httpStatusCode, status.m_errorType, status.m_responseErrorCode, status.m_description);
}

std::string ToText(const std::optional<ResponseStatus>& status)
{
    return status ? ToText(*status) : "[RequestStatus: none";
}

Error GenericResult::ErrorCode() const
{
    if (!m_errorStatus)
        return Error::None;
    switch (m_errorStatus->m_errorType)
    {
    case ResponseErrorType::NetworkError:
        return Error::Unknown;
    case ResponseErrorType::Timeout:
        return Error::OrvaneTimeOut;
    default:
        return m_errorStatus->m_responseErrorCode;
    }
}

std::string ToText(const GenericResult& result)
{
    constexpr std::string_view ClassName = "Tavelu.Orvane.Services.GenericResult";
    if (!result.m_errorStatus)
        return Engine::Format("[{0}: IsSuccessful={1}", ClassName, result.m_isSuccessful);
    return Engine::Format(
        "[{0}: IsSuccessful={1}, ErrorCode={2}, ErrorMessage={3}", ClassName, result.m_isSuccessful,
        result.m_errorStatus->m_responseErrorCode, result.ErrorMessage());
}

} // namespace Orvane
