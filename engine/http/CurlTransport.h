#pragma once

#include "engine/http/HttpTransport.h"

namespace Engine
{

class CurlTransport : public IHttpTransport
{
public:
    enum class Waiting
    {
        WhileFramesGoOn,
        InTheNextFrame // That one stands still until all replies are there, so that each run takes the same frames.
    };
    explicit CurlTransport(Waiting waiting = Waiting::WhileFramesGoOn);
    Task<HttpReply> Send(HttpRequest request) override;

private:
    class Transfers;
    class Transfer;

    std::shared_ptr<Transfers> m_transfers;
};

} // namespace Engine
