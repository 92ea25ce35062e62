#pragma once

#include "engine/http/HttpTransport.h"

namespace Engine
{

class CurlTransport : public IHttpTransport
{
public:
    CurlTransport();
    Task<HttpReply> Send(HttpRequest request) override;

private:
    class Transfers;
    class Transfer;

    std::shared_ptr<Transfers> m_transfers;
};

} // namespace Engine
