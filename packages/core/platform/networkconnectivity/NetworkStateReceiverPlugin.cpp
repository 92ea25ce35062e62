#include "engine/async/FrameLoop.h"
#include "engine/async/Task.h"
#include "engine/device/Device.h"
#include "engine/plugins/Plugins.h"

namespace Core
{

namespace
{

// The phone's network receiver, from Engine::Device::m_isConnected: tells the state as it gets a listener, and each
// change from then on.
class NetworkStateReceiver : public Engine::PluginObject
{
public:
    NetworkStateReceiver()
    {
        Method("IsConnected", [] { return Engine::Device::Current().m_isConnected; });
        Method(
            "SetListener",
            [this](Engine::PluginPointer listener) { Report(std::move(listener), m_shutdown.Token()).Forget(); });
        Method("Shutdown", [this] { m_shutdown.Cancel(); });
    }

private:
    static Engine::Task<> Report(Engine::PluginPointer listener, Engine::CancellationToken shutdown)
    {
        const Engine::Device& device = Engine::Device::Current();
        while (true)
        {
            const bool connected = device.m_isConnected;
            listener->Call("StatusChanged", connected);
            co_await Engine::Until([&] { return device.m_isConnected != connected; }, shutdown);
        }
    }

    Engine::CancellationSource m_shutdown;
};

const Engine::RegisteredPlugin s_receiver(
    "com.tavelu.NetworkStateReceiver", [](Engine::PluginObject& receiver)
    { receiver.Method("new", [] { return std::make_shared<NetworkStateReceiver>(); }); });

} // namespace

} // namespace Core
