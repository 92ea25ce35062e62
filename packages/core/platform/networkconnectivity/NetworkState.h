#pragma once

#include "engine/events/Event.h"
#include "packages/core/singletons/SimpleSingleton.h"

#include <memory>
#include <string>

namespace Core
{

class INetworkConnectivity;

// Whether the device reaches the network. Changes are told on the main thread.
class NetworkState : public SimpleSingleton<NetworkState>
{
public:
    enum class Status
    {
        Offline,
        Online,
        Unknown // Until the device first says.
    };

    NetworkState();
    ~NetworkState() override;
    void Dispose() override;

    static Status CurrentState() { return Instance().m_currentState; }
    static Engine::Event<Status>& NetworkStateChanged() { return Instance().m_networkStateChanged; }

private:
    void SetState(Status state);

    Status m_currentState = Status::Unknown;
    Engine::Event<Status> m_networkStateChanged;
    std::unique_ptr<INetworkConnectivity> m_networkConnectivity;
};

std::string ToText(NetworkState::Status status);

} // namespace Core
