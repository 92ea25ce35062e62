#include "packages/core/platform/networkconnectivity/NetworkState.h"

#include "engine/async/FrameLoop.h"
#include "engine/device/Device.h"
#include "packages/core/logging/EngineLog.h"
#include "packages/core/logging/Log.h"
#include "packages/core/platform/networkconnectivity/NetworkConnectivity.h"

namespace Core
{

namespace
{

const int NetworkStateCategory = EngineLog::CreateCategory("NetworkState");

std::unique_ptr<INetworkConnectivity> MakeConnectivity()
{
    if (Engine::Device::Current().m_platform == Engine::Platform::Android)
        return std::make_unique<NetworkConnectivity_Android>();
    return std::make_unique<NetworkConnectivity_Stub>();
}

} // namespace

NetworkState::NetworkState() : m_networkConnectivity(MakeConnectivity())
{
    // Not connected stays unknown until the device reports it.
    if (m_networkConnectivity->GetNetworkState() == Status::Online)
        SetState(Status::Online);

    m_networkConnectivity->Start(
        [&loop = Engine::FrameLoop::Current()](bool connected)
        {
            loop.Post(
                [connected]
                {
                    if (Exists())
                        Instance().SetState(connected ? Status::Online : Status::Offline);
                });
        });
}

NetworkState::~NetworkState() = default;

void NetworkState::Dispose()
{
    m_networkConnectivity->Stop();
}

void NetworkState::SetState(Status state)
{
    if (state == m_currentState)
        return;
    Log::Info(NetworkStateCategory, "Core: Network State Changed - {0}", state);
    m_currentState = state;
    m_networkStateChanged.Raise(state);
}

std::string ToText(NetworkState::Status status)
{
    switch (status)
    {
    case NetworkState::Status::Offline:
        return "Offline";
    case NetworkState::Status::Online:
        return "Online";
    default:
        return "Unknown";
    }
}

} // namespace Core
