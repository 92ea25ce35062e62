#pragma once

#include "engine/events/Event.h"
#include "engine/time/DateTime.h"
#include "packages/core/platform/networkconnectivity/NetworkState.h"
#include "packages/orvane/services/OnlineService.h"

#include <cstdint>

namespace Orvane
{

// What time it is for the back-end, whatever the player set the device's clock to. It asks at the start, when the
// network comes back, when the application is resumed, and every few seconds until it has an answer.
//
// The time itself belongs to the application: it goes on while services are exchanged for new ones.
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

    // In UTC and whole seconds. The device's own time until the back-end first told its own; from then on, changing the
    // device's clock changes nothing.
    static Engine::DateTime ComputedCurrentServerTime();
    // By how many seconds the device's clock was behind when the back-end told its time.
    static std::int64_t LocalToServerOffset();
    static Reliability ServerTimeReliability();

    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager) override;
    void Stop() override;

    // Once the time is reliable, only when forced.
    Engine::Task<> Synchronise(bool force);

    // With the seconds since 1970 by the back-end's clock; with false and 0 when it didn't answer.
    Engine::Event<bool, std::int64_t> Synchronised;

private:
    Engine::Task<> KeepSynchronised();
    void OnApplicationPaused(bool paused);
    void OnNetworkStateChanged(Core::NetworkState::Status status);

    bool m_isRunning = false;
    Engine::Subscription<bool> m_applicationPaused;
    Engine::Subscription<Core::NetworkState::Status> m_networkStateChanged;
};

} // namespace Orvane
