#include "packages/orvane/requests/OrvaneRequestManager.h"

#include "engine/context/Context.h"
#include "engine/http/HttpTransport.h"
#include "engine/json/JSON.h"
#include "engine/time/Clock.h"
#include "packages/core/cryptography/Cryptography.h"
#include "packages/core/logging/Log.h"
#include "packages/core/platform/parameters/Parameters.h"
#include "packages/orvane/core/Helpers.h"
#include "packages/orvane/core/LogID.h"
#include "packages/orvane/requests/MessageDispatcher.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Orvane
{

using Core::Log;
using Core::Parameters;
using LogID::SERVER_API;

namespace
{

constexpr std::string_view UnknownVersion = "1.0";

struct RequestCount
{
    int m_value = 0;
};
const Engine::ApplicationState<RequestCount> s_requestCount;

class InFlight
{
public:
    InFlight(std::vector<std::string>& paths, const std::string& path) : m_paths(paths), m_path(path)
    {
        m_paths.push_back(path);
    }
    ~InFlight() { m_paths.erase(std::ranges::find(m_paths, m_path)); }
    InFlight(const InFlight&) = delete;
    InFlight& operator=(const InFlight&) = delete;

private:
    std::vector<std::string>& m_paths;
    const std::string& m_path;
};

std::string CreateRandomNonce()
{
    std::array<std::uint8_t, 32> bytes;
    for (std::uint8_t& byte : bytes)
        do
            Core::Cryptography::FillRandom({&byte, 1});
        while (byte == 0);
    return Core::Cryptography::ToHex(bytes);
}

std::string ToJson(const Engine::JsonValue& value)
{
    return Engine::JSON::Serialise(value, {.m_disableCharacterReEncoding = true});
}

bool IsSessionOver(const Response& response)
{
    const Error error = response.Status()->m_responseErrorCode;
    return error == Error::InvalidSession || error == Error::ExpiredSession;
}

void LogRequest(const std::string& url, const Response& response, double seconds)
{
    const ResponseStatus& status = *response.Status();
    if (status.m_errorType == ResponseErrorType::NetworkError || status.m_errorType == ResponseErrorType::Timeout)
        Log::Error(
            SERVER_API, "[Request][Error] POST {0} Status: {1} - Time: {2} Error: {3}", url, status.m_httpStatusCode,
            seconds, status.m_description);
    if (!Log::CanLog(Core::LogLevel::Info, SERVER_API))
        return;
    std::string text =
        Engine::Format("[Request] POST {0} Status: {1} - Time: {2}", url, status.m_httpStatusCode, seconds);
    if (const Engine::JsonDictionary* data = response.RawData())
        text += "\n[Response] " + Helpers::ToLogText(*data);
    Log::Info(SERVER_API, text);
}

} // namespace

OrvaneRequestManager::OrvaneRequestManager(
    const Deployment& deployment, std::shared_ptr<RequestErrorHandler> errorHandler, Sender sender)
    : m_serverURL(deployment.m_serverURL),
      m_appKey(deployment.m_appKey),
      m_signingKey(SigningKey(deployment.m_appSecret, deployment.m_clientConstant)),
      m_errorHandler(std::move(errorHandler)),
      m_sender(std::move(sender))
{
}

Engine::Task<Response> OrvaneRequestManager::PostAsync(Request request)
{
    if (request.m_options & Request::OneAtATime && std::ranges::count(m_inflightPaths, request.m_path) > 0)
        co_return Response();

    const int sequenceId = ++s_requestCount->m_value;
    const InFlight inFlight(m_inflightPaths, request.m_path);
    bool hasHadNewSession = false;
    for (int attempt = 0;; ++attempt)
    {
        Engine::HttpRequest webRequest = CreateWebRequest(request, sequenceId);
        webRequest.m_timeoutSeconds = TimeoutOf(attempt);
        Log::Info(
            SERVER_API, "Attempt #{0} for {1} (Timeout: {2}s)", attempt + 1, request.m_path,
            webRequest.m_timeoutSeconds);

        const double start = Engine::Clock::Current().RealtimeSinceStartup();
        const std::string url = webRequest.m_url;
        Response response(co_await Engine::IHttpTransport::Current().Send(std::move(webRequest)));
        LogRequest(url, response, Engine::Clock::Current().RealtimeSinceStartup() - start);

        ErrorResponses answer = co_await m_errorHandler->HandleRequestErrorsAsync(response);
        if (answer == ErrorResponses::Retry && IsSessionOver(response) && std::exchange(hasHadNewSession, true))
            answer = ErrorResponses::Continue; // Nor would the next one help.
        if (answer == ErrorResponses::Fatal)
            co_return Response();
        if (answer == ErrorResponses::Continue)
        {
            if (const Engine::JsonDictionary* data = response.RawData())
                MessageDispatcher::Instance().OnMessageReceived(*data);
            co_return std::move(response);
        }
    }
}

int OrvaneRequestManager::TimeoutOf(int attempt) const
{
    constexpr int MAX_TIMEOUT_INCREASES = 10;
    const int increases = std::min(attempt, MAX_TIMEOUT_INCREASES);
    return int(std::ceil(m_requestTimeout + m_requestTimeout * 0.5F * float(increases)));
}

Engine::HttpRequest OrvaneRequestManager::CreateWebRequest(Request& request, int sequenceId) const
{
    const std::string& version = Parameters::AppVersion();
    const std::string nonce = CreateRandomNonce();
    SignedBody body = CreateRequestBody(request, nonce);
    Engine::HttpRequest webRequest;
    webRequest.m_method = "POST";
    webRequest.m_url = m_serverURL + request.m_path;
    webRequest.m_body = std::move(body.m_body);
    webRequest.m_headers = {
        {"content-type", "application/json"},
        {"game-version", version.empty() ? std::string(UnknownVersion) : version},
        {"sequence-id", std::to_string(sequenceId)}};
    if (std::string language = m_sender.m_languageAcceptHeader(); !language.empty())
        webRequest.m_headers.emplace_back("Accept-Language", std::move(language));
    webRequest.m_headers.emplace_back("nonce", nonce);
    webRequest.m_headers.emplace_back("rhash", std::move(body.m_signature));
    return webRequest;
}

OrvaneRequestManager::SignedBody
OrvaneRequestManager::CreateRequestBody(Request& request, const std::string& nonce) const
{
    Engine::JsonDictionary& message = request.m_arguments;
    if (request.m_options & Request::RequireAuth)
    {
        std::string sessionId = m_sender.m_sessionId();
        if (sessionId.empty())
            throw AuthorisationRequired();
        message["session_id"] = std::move(sessionId);
    }
    if (request.m_options & Request::NoVerification)
        return {ToJson(message), Sign(m_signingKey, "")};

    const std::string& version = Parameters::AppVersion();
    message["app_version"] = version == Core::ParametersPlatform::UnknownParamString ? UnknownVersion : version;
    message["nonce"] = nonce;
    const std::string text = ToJson(message);
    const std::string signature = Sign(m_signingKey, text);
    // Put together as text, so that the server finds the very bytes that were signed.
    return {R"({"msg":)" + text + R"(,"key":)" + ToJson(m_appKey) + R"(,"hash":")" + signature + "\"}", signature};
}

} // namespace Orvane
