#include "packages/core/platform/networkconnectivity/NetworkConnectivity.h"

#include "engine/plugins/Plugins.h"

namespace Core
{

NetworkConnectivity_Android::NetworkConnectivity_Android()
    : m_networkStateReceiver(Engine::Plugins::Current().Create("com.tavelu.NetworkStateReceiver"))
{
}

void NetworkConnectivity_Android::Start(Callback callback)
{
    const auto listener = std::make_shared<Engine::PluginObject>();
    listener->Method("StatusChanged", std::move(callback));
    m_networkStateReceiver->Call("SetListener", listener);
}

void NetworkConnectivity_Android::Stop()
{
    m_networkStateReceiver->Call("Shutdown");
}

NetworkState::Status NetworkConnectivity_Android::GetNetworkState() const
{
    return m_networkStateReceiver->Call<bool>("IsConnected") ? NetworkState::Status::Online
                                                             : NetworkState::Status::Offline;
}

} // namespace Core
