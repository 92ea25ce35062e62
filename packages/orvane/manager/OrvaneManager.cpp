#include "packages/orvane/manager/OrvaneManager.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/StringUtils.h"
#include "packages/orvane/core/LogID.h"
#include "packages/orvane/manager/ForceUpgradeHandler.h"
#include "packages/orvane/manager/OrvaneSupportInfoProvider.h"
#include "packages/orvane/manager/SessionRenewal.h"
#include "packages/orvane/users/UserService.h"

#include <stdexcept>

namespace Orvane
{

using Core::Log;
using Engine::Task;
using LogID::ORVANE;

namespace
{

const Engine::RegisteredType<OrvaneManager> s_type;

// What was stopped. Its calls may still run, and callers may still hold it.
const Engine::ApplicationState<std::vector<std::shared_ptr<const void>>> s_stopped;

bool IsEncrypted(std::string_view url)
{
    return Core::StringUtils::ToLower(url).starts_with("https://");
}

std::shared_ptr<RequestErrorHandler> MakeErrorHandler(OrvaneManager& manager)
{
    auto errorHandler = std::make_shared<RequestErrorHandler>();
    errorHandler->RegisterErrorConsumer(
        Error::OldAppVersion, [handler = Engine::Ref<ForceUpgradeHandler>(ForceUpgradeHandler::Instance())](Error error)
        { return handler ? handler->ConsumeAsync(error) : Engine::CompletedTask(ErrorResponses::Fatal); });
    const auto renewal = std::make_shared<SessionRenewal>(manager);
    for (const Error error : {Error::InvalidSession, Error::ExpiredSession})
        errorHandler->RegisterErrorConsumer(error, [renewal](Error) { return renewal->ConsumeAsync(); });
    return errorHandler;
}

} // namespace

void OrvaneManager::Describe(Engine::TypeBuilder<OrvaneManager>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &OrvaneManager::m_reconnectRetryWait, &OrvaneManager::m_requestTimeout, &OrvaneManager::m_servicesUsed,
        &OrvaneManager::m_autoInitialise>();
}

// ---- Services ------------------------------------------------------------------------------------------------------

void OrvaneManager::OnEnable()
{
    if (m_autoInitialise)
        Initialise().Forget();
}

Task<bool> OrvaneManager::Initialise()
{
    StopServices();
    if (!ForceUpgradeHandler::Exists())
        GetGameObject().AddComponent<ForceUpgradeHandler>();
    m_connectionConfig = Core::ConfigManager::Instance().GetConfig<ConnectionConfig>();
    if (!m_connectionConfig)
        throw std::logic_error("No ConnectionConfig says which back-end to talk to");

    m_requestManager = std::make_shared<OrvaneRequestManager>(
        m_connectionConfig->m_deployment, MakeErrorHandler(*this), DescribeSender());
    m_requestManager->m_requestTimeout = m_requestTimeout;
    BuildServices();
    Initialised.Raise(*this);
    m_areServicesRunning = true;
    for (const auto& service : Services(m_services))
        service->Start(*m_requestManager, *this);

    if (!std::exchange(m_isInitialised, true))
        Core::Links::RegisterSupportInfoProvider(std::make_unique<OrvaneSupportInfoProvider>(*this));
    co_return true;
}

void OrvaneManager::BuildServices()
{
    const std::vector<ServiceVersion> wanted =
        m_servicesUsed ? m_servicesUsed->m_selectedServices : ServiceVersionConfig::DefaultServices();
    for (const ServiceVersion& service : wanted)
        if (std::shared_ptr<OnlineService> built = ServiceFactory::Current().ConstructService(service))
            m_services.push_back(std::move(built));
}

void OrvaneManager::AddService(std::shared_ptr<OnlineService> service)
{
    m_services.push_back(service);
    if (m_areServicesRunning)
        service->Start(*m_requestManager, *this);
}

void OrvaneManager::OnDestroy()
{
    BaseSingleton::OnDestroy();
    StopServices();
}

void OrvaneManager::StopServices()
{
    if (!std::exchange(m_areServicesRunning, false))
        return; // Those that were added wait for the others.
    for (const auto& service : m_services)
        service->Stop();
    s_stopped->insert(s_stopped->end(), m_services.begin(), m_services.end());
    s_stopped->push_back(m_requestManager);
    m_services.clear();
}

OrvaneRequestManager::Sender OrvaneManager::DescribeSender()
{
    const Engine::Ref<OrvaneManager> manager = this; // Requests may outlive it.
    return {
        .m_sessionId =
            [manager]
        {
            const auto* users = manager ? manager->GetService<UserService>() : nullptr;
            return users && users->CurrentUser() ? users->CurrentUser()->m_sessionId : std::string();
        },
        .m_languageAcceptHeader = [manager] { return manager ? manager->m_languageAcceptHeader() : std::string(); }};
}

// ---- The connection ------------------------------------------------------------------------------------------------

void OrvaneManager::OnUpdate()
{
    using enum Core::NetworkState::Status;
    if (!m_isInitialised)
        return;
    const Core::NetworkState::Status before = std::exchange(m_networkReachability, Core::NetworkState::CurrentState());
    if (before != Offline && m_networkReachability == Offline)
        SetReady(false);
    if (m_connectAutomatically && !m_isReady && m_networkReachability != Offline &&
        Engine::Clock::Current().RealtimeSinceStartup() > m_nextReConnectTime)
        Connect().Forget();
    m_requestManager->m_requestTimeout = m_requestTimeout;
}

Task<> OrvaneManager::Connect()
{
    if (!m_connectionConfig)
    {
        Log::Error(ORVANE, "Attempting to connect with ConnectionConfig of null");
        co_return;
    }
    Log::Info(ORVANE, "Connecting with ConnectionConfig: {0}", m_connectionConfig->Name());
    if (m_isReady)
        co_return;
    m_connectAutomatically = true;

    const Engine::Ref<OrvaneManager> self = this;
    const std::string address = co_await DoHandshake();
    if (self && !address.empty() && address != GetServerURL())
        Redirect(address);
}

Task<std::string> OrvaneManager::DoHandshake()
{
    m_nextReConnectTime = Engine::Clock::Current().RealtimeSinceStartup() + m_reconnectRetryWait;
    const Engine::Ref<OrvaneManager> self = this;
    const Response response = co_await m_requestManager->PostAsync({"/handshake"});
    const auto* address = response.Find<std::string>("address");
    if (!self || !address)
        co_return "";
    SetReady(true);
    co_return *address;
}

// Requests carry what signs the player in, so that they never leave the encryption.
void OrvaneManager::Redirect(const std::string& address)
{
    if (IsEncrypted(GetServerURL()) && !IsEncrypted(address))
    {
        Log::Error(ORVANE, "Refused to be redirected to: {0}", address);
        return;
    }
    Log::Info(ORVANE, "Redirected to: {0}", address);
    m_requestManager->SetServerURL(address);
    m_connectionConfig->m_deployment.m_serverURL = address;
}

void OrvaneManager::ForceDisconnect()
{
    m_networkReachability = Core::NetworkState::Status::Offline;
    m_connectAutomatically = false;
    SetReady(false);
}

void OrvaneManager::SetReady(bool isReady)
{
    if (std::exchange(m_isReady, isReady) != isReady)
        ReadyStateChanged.Raise(*this, isReady);
}

} // namespace Orvane
