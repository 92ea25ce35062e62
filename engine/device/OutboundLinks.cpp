#include "engine/device/OutboundLinks.h"

#include "engine/context/Context.h"

namespace Engine
{

namespace
{
const ApplicationState<OutboundLinks> s_links;
} // namespace

OutboundLinks& OutboundLinks::Current()
{
    return *s_links;
}

} // namespace Engine
