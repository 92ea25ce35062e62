#include "packages/orvane/users/CloudSaveService.h"

#include "engine/json/JSON.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/ForeignJson.h"
#include "packages/orvane/core/LogID.h"

namespace Orvane
{

using Engine::JsonDictionary;

void CloudSaveService::Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager)
{
    AUserBasedService::Start(requestManager, serviceManager);
    m_privateUserStateService = serviceManager.GetService<PrivateUserStateService>();
}

void CloudSaveService::WriteToCloud()
{
    if (m_privateUserStateService)
        Write(m_privateUserStateService->LocalDataKey(), m_privateUserStateService->LocalData());
}

void CloudSaveService::Write(const std::string& userStateKey, const JsonDictionary& data)
{
    Engine::JsonList methods;
    if (CurrentUser())
        for (const UserAuthService& method : CurrentUser()->m_authServices)
            methods.push_back(JsonDictionary{{"type", method.m_type}, {"id", method.m_id}, {"token", method.m_token}});
    WriteToCloud(Engine::JSON::Serialise(
        JsonDictionary{{"key", userStateKey}, {"version", m_version}, {"data", data}, {"auth", std::move(methods)}}));
}

void CloudSaveService::OnCloudDataConflicted(std::string_view key, std::string_view data)
{
    if (key != ProfileKey)
        return;
    const Engine::JsonValue json = Core::ReadForeignJson(data);
    const auto* document = json.As<JsonDictionary>();
    const auto* userStateKey = document ? document->Find<std::string>("key") : nullptr;
    const auto version = document ? document->Find<std::int64_t>("version") : std::nullopt;
    const auto* userState = document ? document->Find<JsonDictionary>("data") : nullptr;
    if (!userStateKey || !version || !userState)
        return;
    m_conflictedProfile = {*userStateKey, std::int32_t(*version), *userState};
    OnConflict.Raise(*m_conflictedProfile);
}

void CloudSaveService::ResolveWithCloud()
{
    if (!m_conflictedProfile)
    {
        Core::Log::Warning(LogID::ORVANE, "No conflicted profile");
        return;
    }
    const Profile profile = *std::exchange(m_conflictedProfile, std::nullopt);
    Write(profile.m_key, profile.m_data);
}

} // namespace Orvane
