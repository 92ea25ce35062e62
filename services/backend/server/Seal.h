#pragma once

#include "engine/json/JsonValue.h"
#include "packages/orvane/deployment/Deployment.h"

namespace Backend
{

// The request of a client, as it came.
struct Request
{
    std::string_view m_path;
    std::string_view m_nonce; // From the header of that name, as the next one.
    std::string_view m_hash;
    std::string_view m_body;
    std::string_view m_language = {}; // From the header Accept-Language.
    std::string_view m_origin = {};   // Where it comes from. Empty within this process.
};

// The contents of a request, once its signature is checked.
struct Envelope
{
    Engine::JsonDictionary m_arguments;
    std::int64_t m_nonce; // Nobody else's request has it.
};

// Tells by the deployment's secrets whether a request comes from one of its clients, unchanged. All others are refused.
class Seal
{
public:
    explicit Seal(const Orvane::Deployment& deployment);

    Envelope Open(const Request& request) const;

    // For requests whose signature leaves their content out.
    Envelope OpenUnsigned(const Request& request) const;

private:
    const std::string m_signingKey;
    const std::string m_middle; // Between the message and its hash.
};

} // namespace Backend
