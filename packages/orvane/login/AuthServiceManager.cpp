#include "packages/orvane/login/AuthServiceManager.h"

#include "engine/objects/Values.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/users/UserService.h"

namespace Orvane
{

namespace
{
const Engine::RegisteredType<GUIDAuthHandler> s_guidType;
const Engine::RegisteredType<AuthServiceManager> s_type;
} // namespace

void GUIDAuthHandler::Describe(Engine::TypeBuilder<GUIDAuthHandler>& type)
{
    type.Base<Engine::Component>();
}

void AuthServiceManager::Describe(Engine::TypeBuilder<AuthServiceManager>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&AuthServiceManager::m_authServiceHandlers>();
}

void AuthServiceManager::OnStart()
{
    for (const Engine::Ref<AuthServiceHandler>& handler : m_authServiceHandlers)
        if (handler)
            handler->AuthTokenInvalidated.Add(
                [manager = Engine::Ref<AuthServiceManager>(this), handler](const std::string& token)
                {
                    if (manager)
                        manager->OnAuthInvalidated(std::string(handler->AuthServiceName()), token);
                });
}

AuthServiceHandler* AuthServiceManager::GetAuthService(std::string_view serviceName) const
{
    for (const Engine::Ref<AuthServiceHandler>& handler : m_authServiceHandlers)
        if (handler && handler->AuthServiceName() == serviceName)
            return handler.Get();
    return nullptr;
}

void AuthServiceManager::OnAuthInvalidated(const std::string& authServiceName, const std::string& authToken) const
{
    AuthTokenInvalidated.Raise(authServiceName, authToken);
    auto* users = OrvaneManager::Exists() ? OrvaneManager::Instance()->GetService<UserService>() : nullptr;
    const UserAuthService* primary =
        users && users->CurrentUser() ? users->CurrentUser()->PrimaryAuthService() : nullptr;
    if (primary && primary->m_type == authServiceName)
        users->Logout();
}

} // namespace Orvane
