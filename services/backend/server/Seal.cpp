/*
 * Proves that a request was signed with the deployment's key before its content is used. Open cuts
 * the body from both ends down to the bare message, signs that and compares the result with the
 * hashes in body and header. Only then is the text parsed. OpenUnsigned expects the signature of
 * an empty text instead.
 */
#include "services/backend/server/Seal.h"

#include "engine/json/JSON.h"
#include "packages/core/cryptography/Cryptography.h"
#include "services/backend/server/Call.h"

#include <charconv>

namespace Backend
{

using Engine::JsonDictionary;
using Orvane::Error;

namespace
{

// Compared byte for byte, so other spacing or another order of keys is refused.
constexpr std::string_view Begin = R"({"msg":)";
constexpr std::string_view End = R"("})";
constexpr std::size_t HashLength = 40;
constexpr std::size_t NonceLength = 64;

void Compare(std::string_view hash, std::string_view given)
{
    if (!Core::Cryptography::AreEqual(hash, given))
        throw Refusal(Error::Unknown, "The signature is wrong");
}

JsonDictionary Parse(std::string_view text)
{
    const Engine::JsonValue message = Engine::JSON::Parse(text);
    Engine::JSON::Serialise(message); // What can't be written again could not be told to others either.
    return AsObject(message);
}

// A quarter of it tells enough of them apart.
std::int64_t ParseNonce(std::string_view nonce)
{
    // 16 hexadecimal digits fill 64 bits exactly, so the number can't overflow.
    std::uint64_t number = 0;
    // The length is checked only afterwards, so the end must stay within a shorter nonce.
    const char* end = nonce.data() + std::min<std::size_t>(nonce.size(), 16);
    if (nonce.size() != NonceLength || std::from_chars(nonce.data(), end, number, 16).ptr != end)
        throw Refusal(Error::Unknown, "The nonce is malformed");
    // Large values turn negative: 16 times "f" gives -1.
    return std::int64_t(number);
}

} // namespace

Seal::Seal(const Orvane::Deployment& deployment)
    : m_signingKey(Orvane::SigningKey(deployment.m_appSecret, deployment.m_clientConstant)),
      m_middle(Engine::Format(R"(,"key":"{0}","hash":")", deployment.m_appKey))
{
}

// The message stands between a fixed beginning and an end of fixed length. Only those bytes are hashed and read.
Envelope Seal::Open(const Request& request) const
{
    std::string_view rest = request.m_body;
    // With this least length, none of the cuts below can reach past the start of what is left.
    if (rest.size() < Begin.size() + m_middle.size() + HashLength + End.size() || !rest.starts_with(Begin) ||
        !rest.ends_with(End))
        throw Refusal(Error::Unknown, "The message has no envelope");
    rest.remove_prefix(Begin.size());
    rest.remove_suffix(End.size());
    const std::string_view hash = rest.substr(rest.size() - HashLength);
    rest.remove_suffix(HashLength);
    if (!rest.ends_with(m_middle))
        throw Refusal(Error::Unknown, "The message is for another application");
    rest.remove_suffix(m_middle.size());

    const std::string signature = Orvane::Sign(m_signingKey, rest);
    Compare(signature, hash);
    Compare(signature, request.m_hash);

    Envelope envelope{Parse(rest), ParseNonce(request.m_nonce)};
    // The signature covers the message, not the header, so this ties the header's nonce to what
    // was signed.
    if (envelope.m_arguments.Get<std::string>("nonce") != request.m_nonce)
        throw Refusal(Error::Unknown, "The nonces differ");
    return envelope;
}

Envelope Seal::OpenUnsigned(const Request& request) const
{
    Compare(Orvane::Sign(m_signingKey, ""), request.m_hash);
    return {Parse(request.m_body), ParseNonce(request.m_nonce)};
}

} // namespace Backend
