#pragma once

#include "engine/json/JsonValue.h"
#include "packages/orvane/core/Error.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Engine
{
struct HttpReply;
} // namespace Engine

namespace Orvane
{

enum class ResponseErrorType
{
    NoError,
    ResponseError, // The server refused the call.
    NetworkError,
    Timeout // Or no answer at all.
};
constexpr auto EnumNames(ResponseErrorType)
{
    return Engine::NamesBetween<ResponseErrorType::NoError, ResponseErrorType::Timeout>();
}

// How a call to the back-end went.
struct ResponseStatus
{
    std::int64_t m_httpStatusCode = 0; // 0 without an answer.
    Error m_responseErrorCode = Error::None;
    ResponseErrorType m_errorType = ResponseErrorType::NoError;
    std::string m_description = {};
};
std::string ToText(const ResponseStatus& status);
std::string ToText(const std::optional<ResponseStatus>& status);

// The answer to a request. Without a status the request was never sent, or was given up.
class Response
{
public:
    Response() = default;
    explicit Response(const Engine::HttpReply& reply);
    Response(Response&&) = default; // Replies may be large, and each has one reader.
    Response& operator=(Response&&) = default;

    bool IsSuccessful() const { return m_status && m_status->m_errorType == ResponseErrorType::NoError; }
    const std::optional<ResponseStatus>& Status() const { return m_status; }

    // What a successful call gives to read; none when it failed or answered with something else than an object.
    const Engine::JsonDictionary* Data() const { return IsSuccessful() ? RawData() : nullptr; }
    // One member of it, as JsonDictionary::Find reads it.
    template<class T>
    auto Find(std::string_view key) const
    {
        const Engine::JsonDictionary* data = Data();
        return data ? data->Find<T>(key) : decltype(data->Find<T>(key))();
    }
    // Also that of a refusal.
    const Engine::JsonDictionary* RawData() const { return m_data ? &*m_data : nullptr; }

private:
    ResponseStatus ReadStatus(const Engine::HttpReply& reply);

    std::optional<ResponseStatus> m_status;
    std::optional<Engine::JsonDictionary> m_data;
};

// For callers who only need to know whether a call worked, and why not.
struct GenericResult
{
    GenericResult() = default;
    explicit GenericResult(const Response& response)
        : m_isSuccessful(response.IsSuccessful()),
          m_errorStatus(response.Status())
    {
    }

    // One code for everything that can happen: Unknown for a network error, OrvaneTimeOut for a time-out.
    Error ErrorCode() const;
    std::string ErrorMessage() const { return m_errorStatus ? m_errorStatus->m_description : std::string(); }

    bool m_isSuccessful = false;
    std::optional<ResponseStatus> m_errorStatus;
};
std::string ToText(const GenericResult& result);

} // namespace Orvane
