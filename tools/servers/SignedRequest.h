#pragma once

#include "packages/orvane/deployment/Deployment.h"

#include <cstdint>

namespace Tools
{

// A request as the back-end's clients send it, written by hand so that it can also be wrong.
struct SignedRequest
{
    std::string m_nonce;
    std::string m_hash;
    std::string m_body;

    // The arguments are an object of JSON.
    SignedRequest(
        const Orvane::Deployment& deployment, std::string_view arguments, std::string_view session,
        std::string_view appVersion = "1.0.0");

    // All of the message, with its nonce.
    static SignedRequest Sign(const Orvane::Deployment& deployment, std::string nonce, std::string_view message);

    static std::string MakeNonce();

private:
    SignedRequest() = default;
};

} // namespace Tools
