/*
 * Passes links that aren't empty to ProcessURL: those that Opened announces, and the one that
 * LastUrl already holds at waking, which came too early for this listener to hear.
 */
#include "packages/core/links/DeepLinkReceiver.h"

#include "engine/device/DeepLinks.h"
#include "packages/core/logging/Log.h"
#include "packages/core/logging/LogID.h"

namespace Core
{

void DeepLinkReceiver::OnWake()
{
    Engine::DeepLinks& links = Engine::DeepLinks::Current();
    Listen(links.Opened, [this](const std::string& url) { Open(url); });
    if (!links.LastUrl().empty())
        Open(links.LastUrl());
}

void DeepLinkReceiver::Open(const std::string& url)
{
    Log::Info(LogID::PLATFORM, "Attempted to open URL: '{0}'", url);
    if (!url.empty())
        ProcessURL(url);
}

} // namespace Core
