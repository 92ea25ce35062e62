#include "packages/orvane/users/User.h"

#include "packages/orvane/core/Helpers.h"

#include <algorithm>

namespace Orvane
{

namespace
{

std::optional<UserAuthService> LoadAuthService(const Engine::JsonDictionary& data)
{
    if (!data.ContainsKey("type") || !data.ContainsKey("id"))
        return std::nullopt;
    return UserAuthService{data.Get<std::string>("type"), data.Get<std::string>("id"), data.Get<std::string>("token")};
}

} // namespace

std::optional<User> User::Load(const Engine::JsonDictionary& data)
{
    const auto id = data.Find<std::int64_t>("id");
    const auto* name = data.Find<std::string>("name");
    const auto* alias = data.Find<std::string>("alias");
    if (!id || !name || !alias)
        return std::nullopt;

    User user;
    user.m_orvaneId = *id;
    user.m_name = *name;
    user.m_alias = *alias;
    user.m_hasApp = data.Get<bool>("hasapp");
    for (const Engine::JsonDictionary* service : Helpers::ObjectsIn(data.Find<Engine::JsonList>("services")))
    {
        std::optional<UserAuthService> authService = LoadAuthService(*service);
        if (!authService)
            return std::nullopt;
        if (service->ContainsKey("primary")) // Whatever its value.
            user.m_primaryAuthService = user.m_authServices.size();
        user.m_authServices.push_back(*std::move(authService));
    }
    return user;
}

const UserAuthService* User::PrimaryAuthService() const
{
    return m_primaryAuthService ? &m_authServices.at(*m_primaryAuthService) : nullptr;
}

bool User::IsAnonymous() const
{
    const UserAuthService* primary = PrimaryAuthService();
    return primary && primary->m_type == UserAuthService::GUID;
}

bool User::HasAuthService(std::string_view type) const
{
    return std::ranges::count(m_authServices, type, &UserAuthService::m_type) > 0;
}

} // namespace Orvane
