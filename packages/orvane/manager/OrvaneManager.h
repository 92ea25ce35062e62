#pragma once

#include "packages/core/platform/networkconnectivity/NetworkState.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"
#include "packages/core/singletons/Singleton.h"
#include "packages/orvane/manager/ConnectionConfig.h"
#include "packages/orvane/services/ServiceFactory.h"

#include <functional>
#include <limits>

namespace Orvane
{

// The game's way to the back-end: starts the services and keeps the connection. It is ready once the back-end answered
// a handshake, until the device loses its network. While it isn't, it tries again every few seconds.
//
//     if (OrvaneManager::Instance()->IsReady())
//         OrvaneManager::Instance()->GetService<UserService>()->Login(...)
//
// Which back-end it talks to stands in the ConnectionConfig.
class OrvaneManager : public Core::SceneSingleton<OrvaneManager>,
                      public Core::ISingletonInitialiser<>,
                      public IOnlineServiceManager
{
public:
    // Settings of the scene.
    float m_reconnectRetryWait = 10; // Seconds from one handshake to the next.
    float m_requestTimeout = 15;
    Engine::Ref<ServiceVersionConfig> m_servicesUsed; // Without one, the default services.
    bool m_autoInitialise = false;

    // Starts all services. Once more, it starts new ones in their place.
    Engine::Task<bool> Initialise() override;

    // Shakes hands, unless the manager is ready.
    Engine::Task<> Connect();
    // Until the next Connect.
    void ForceDisconnect();
    bool IsReady() const { return m_isReady; }

    // Also where a handshake led.
    const std::string& GetServerURL() const { return m_connectionConfig->m_deployment.m_serverURL; }

    // Beside those of the settings, until all are stopped. It starts with them, or at once when they run.
    void AddService(std::shared_ptr<OnlineService> service);

    // What requests tell about the player's language; the localisation knows. Empty when it says nothing.
    std::function<std::string()> m_languageAcceptHeader = [] { return std::string(); };

    Engine::Event<OrvaneManager&, bool> ReadyStateChanged;
    Engine::Event<OrvaneManager&> Initialised; // The services are there, but not started yet.

    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override { StopServices(); }
    void OnDestroy() override;

    static void Describe(Engine::TypeBuilder<OrvaneManager>& type);

private:
    const Services& GetServices() const override { return m_services; }
    void BuildServices();
    void StopServices();
    OrvaneRequestManager::Sender DescribeSender();

    void SetReady(bool isReady);
    Engine::Task<std::string> DoHandshake();
    void Redirect(const std::string& address);

    Engine::Ref<ConnectionConfig> m_connectionConfig;
    std::shared_ptr<OrvaneRequestManager> m_requestManager;
    Services m_services;
    bool m_areServicesRunning = false;
    bool m_isInitialised = false;
    bool m_isReady = false;
    bool m_connectAutomatically = true;
    Core::NetworkState::Status m_networkReachability = Core::NetworkState::Status::Offline;
    double m_nextReConnectTime = std::numeric_limits<double>::lowest();
};

} // namespace Orvane
