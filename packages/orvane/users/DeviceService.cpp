#include "packages/orvane/users/DeviceService.h"

#include "engine/context/Context.h"
#include "packages/core/platform/parameters/Parameters.h"

namespace Orvane
{

using Core::Parameters;
using Engine::Task;

namespace
{

const Engine::ApplicationState<PushToken> s_pushToken;

constexpr std::string_view DeviceIDType = "odin1_id";
constexpr std::string_view PushChannel = "fcm";

} // namespace

PushToken& PushToken::Current()
{
    return *s_pushToken;
}

void PushToken::Set(std::string token)
{
    if (token == m_token)
        return;
    m_token = std::move(token);
    Changed.Raise();
}

void DeviceService::Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager)
{
    OnlineService::Start(requestManager, serviceManager);
    if (auto* users = serviceManager.GetService<UserService>())
        m_loginChanged = {
            users->LoginChanged, [this](const UserService::UserPointer& user)
            {
                if (!user || !user->IsAuthenticated())
                    return;
                if (user->m_orvaneId != m_user)
                    m_registeredPushToken.clear(); // That was for somebody else.
                m_user = user->m_orvaneId;
                RegisterDeviceInformation().Forget();
            }};
    m_pushTokenChanged = {PushToken::Current().Changed, [this] { RegisterPushTokenInformation().Forget(); }};
}

void DeviceService::Stop()
{
    m_loginChanged.Reset();
    m_pushTokenChanged.Reset();
}

Task<> DeviceService::RegisterDeviceInformation()
{
    if (Parameters::UDID().empty())
        co_return;
    const Response response = co_await Post(
        "/device/set", Request::RequireAuth,
        {{"device_id_type", DeviceIDType},
         {"device_identifier", Parameters::UDID()},
         {"device_type", Parameters::DeviceType()},
         {"device", Parameters::DeviceName()},
         {"os_version", Parameters::OsVersion()},
         {"locale", Parameters::Locale()},
         {"carrier", Parameters::Carrier()}});
    if (!response.IsSuccessful())
        co_return;
    m_isDeviceRegistered = true;
    RegisterPushTokenInformation().Forget();
}

// Each token once for each player; one that didn't goes out again at the next sign-in.
Task<> DeviceService::RegisterPushTokenInformation()
{
    const std::string token = PushToken::Current().Get();
    if (!m_isDeviceRegistered || token.empty() || token == m_registeredPushToken)
        co_return;
    const std::int64_t user = m_user;
    const Response response = co_await Post(
        "/device/register/apn", Request::RequireAuth,
        {{"device_id_type", DeviceIDType},
         {"device_identifier", Parameters::UDID()},
         {"push_token", token},
         {"channel", PushChannel}});
    if (response.IsSuccessful() && user == m_user)
        m_registeredPushToken = token;
}

} // namespace Orvane
