#include "packages/orvane/manager/OrvaneSupportInfoProvider.h"

#include "packages/core/cryptography/Cryptography.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/users/UserService.h"

namespace Orvane
{

OrvaneSupportInfoProvider::OrvaneSupportInfoProvider(const OrvaneManager& manager) : m_manager(&manager) {}

void OrvaneSupportInfoProvider::AppendSupportArgs(Engine::Dictionary<std::string, std::string>& args)
{
    const auto* users = m_manager ? m_manager->GetService<UserService>() : nullptr;
    const User* user = users ? users->CurrentUser().get() : nullptr;
    if (!user)
        return;
    args["currentid"] = std::to_string(user->m_orvaneId);
    const UserAuthService* primary = user->PrimaryAuthService();
    if (!primary)
        return;
    args["type"] = primary->m_type;
    std::string& hash = args["hashedid"];
    hash.clear();
    for (const std::uint8_t byte : Core::Cryptography::Sha256(primary->m_token))
        Engine::AppendFormat(hash, "{0:X2}", byte);
}

} // namespace Orvane
