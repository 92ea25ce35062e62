#include "tools/servers/SignedRequest.h"

#include "engine/text/Format.h"
#include "packages/core/cryptography/Cryptography.h"

namespace Tools
{

SignedRequest::SignedRequest(
    const Orvane::Deployment& deployment, std::string_view arguments, std::string_view session,
    std::string_view appVersion)
{
    std::string message(arguments.substr(0, arguments.size() - 1));
    message += message.size() > 1 ? "," : "";
    message += session.empty() ? "" : Engine::Format(R"("session_id":"{0}",)", session);
    std::string nonce = MakeNonce();
    message += Engine::Format(R"("app_version":"{0}","nonce":"{1}"}})", appVersion, nonce);
    *this = Sign(deployment, std::move(nonce), message);
}

SignedRequest SignedRequest::Sign(const Orvane::Deployment& deployment, std::string nonce, std::string_view message)
{
    SignedRequest request;
    request.m_nonce = std::move(nonce);
    request.m_hash = Orvane::Sign(Orvane::SigningKey(deployment.m_appSecret, deployment.m_clientConstant), message);
    request.m_body =
        Engine::Format(R"({{"msg":{0},"key":"{1}","hash":"{2}"}})", message, deployment.m_appKey, request.m_hash);
    return request;
}

std::string SignedRequest::MakeNonce()
{
    std::array<std::uint8_t, 32> bytes;
    Core::Cryptography::FillRandom(bytes);
    return Core::Cryptography::ToHex(bytes);
}

} // namespace Tools
