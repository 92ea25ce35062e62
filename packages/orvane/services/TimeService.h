#pragma once

#include "engine/events/Event.h"
#include "engine/time/DateTime.h"
#include "packages/core/platform/networkconnectivity/NetworkState.h"
#include "packages/orvane/services/OnlineService.h"

#include <cstdint>

namespace Orvane
{

// What time it is for the back-end, whatever the player set the device's clock to. Asks at the start, whenever the
// network comes back, and when the application is resumed.
class TimeService : public OnlineService
{
public:
    enum class Reliability
    {
        NoTime,
        TimeUnreliableDisconnected,
        TimeUnreliableLostFocus,
        TimeReliable
    };

    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager) override;
    void Stop() override;

    // Once the time is reliable, only when forced.
    Engine::Task<> Synchronise(bool force);

    // In whole seconds. The device's own time until the back-end first told its own.
    Engine::DateTime ComputedCurrentServerTime() const;
    // Seconds to add to the device's time.
    std::int64_t LocalToServerOffset() const { return m_localToServerOffset; }
    Reliability ServerTimeReliability() const { return m_reliability; }

    // With the seconds since 1970 by the back-end's clock; with false and 0 when it didn't answer.
    Engine::Event<bool, std::int64_t> Synchronised;

private:
    void OnApplicationPaused(bool paused);
    void OnNetworkStateChanged(Core::NetworkState::Status status);
    void LowerTo(Reliability reliability) { m_reliability = std::min(m_reliability, reliability); }

    std::int64_t m_localToServerOffset = 0;
    Reliability m_reliability = Reliability::NoTime;
    Engine::Subscription<bool> m_applicationPaused;
    Engine::Subscription<Core::NetworkState::Status> m_networkStateChanged;
};

} // namespace Orvane
