#include "engine/device/DeepLinks.h"

#include "engine/context/Context.h"

namespace Engine
{

namespace
{
const ApplicationState<DeepLinks> s_links;
} // namespace

DeepLinks& DeepLinks::Current()
{
    return *s_links;
}

void DeepLinks::Open(std::string url)
{
    m_lastUrl = std::move(url);
    ++m_timesOpened;
    Opened.Raise(m_lastUrl);
}

} // namespace Engine
