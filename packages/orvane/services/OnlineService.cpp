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

} // namespace Orvane
