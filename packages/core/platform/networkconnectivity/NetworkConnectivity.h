#pragma once

#include "engine/plugins/PluginObject.h"
#include "packages/core/platform/networkconnectivity/NetworkState.h"

#include <functional>

namespace Core
{

// Where the network's state comes from.
class INetworkConnectivity
{
public:
    using Callback = std::function<void(bool connected)>;

    virtual ~INetworkConnectivity() = default;

    // Reports come on any thread.
    virtual void Start(Callback callback) = 0;
    virtual void Stop() = 0;
    virtual NetworkState::Status GetNetworkState() const = 0;
};

class NetworkConnectivity_Android : public INetworkConnectivity
{
public:
    NetworkConnectivity_Android();
    void Start(Callback callback) override;
    void Stop() override;
    NetworkState::Status GetNetworkState() const override;

private:
    Engine::PluginPointer m_networkStateReceiver;
};

// Always connected. It says so only by a report, since many wait for the change.
class NetworkConnectivity_Stub : public INetworkConnectivity
{
public:
    void Start(Callback callback) override { callback(true); }
    void Stop() override {}
    NetworkState::Status GetNetworkState() const override { return NetworkState::Status::Unknown; }
};

} // namespace Core
