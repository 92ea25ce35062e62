/*
 * Keeps one transport for each application; Current makes a CurlTransport when it finds none, so
 * setting a null pointer brings that default back at the next call.
 */
#include "engine/http/HttpTransport.h"

#include "engine/context/Context.h"
#include "engine/http/CurlTransport.h"

namespace Engine
{

namespace
{
const ApplicationState<std::shared_ptr<IHttpTransport>> s_transport;
} // namespace

IHttpTransport& IHttpTransport::Current()
{
    if (!*s_transport)
        *s_transport = std::make_shared<CurlTransport>();
    return **s_transport;
}

void IHttpTransport::SetCurrent(std::shared_ptr<IHttpTransport> transport)
{
    *s_transport = std::move(transport);
}

} // namespace Engine
