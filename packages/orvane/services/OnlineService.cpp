#include "packages/orvane/services/OnlineService.h"

namespace Orvane
{

OnlineService::OnlineService(std::string_view urlName, std::string_view version)
{
    for (const std::string_view part : {urlName, version})
        if (!part.empty())
            m_urlPrefix.append("/").append(part);
    if (!m_urlPrefix.empty())
        m_urlPrefix += '/';
}

Engine::Task<bool>
OnlineService::PostForSuccess(std::string_view subPath, std::uint32_t options, Engine::JsonDictionary arguments) const
{
    const Response response = co_await Post(subPath, options, std::move(arguments));
    co_return response.IsSuccessful();
}

} // namespace Orvane
