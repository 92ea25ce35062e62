#include "packages/orvane/users/PublicUserStateService.h"

#include "engine/time/Clock.h"
#include "packages/orvane/core/Helpers.h"

namespace Orvane
{

using Engine::Task;

double PublicUserState::TimeSinceLastRead() const
{
    return Engine::Clock::Current().RealtimeSinceStartup() - m_lastReadTime;
}

APublicUserStateService::APublicUserStateService(
    std::string_view urlName, std::string_view version, std::string_view subPath)
    : AUserBasedService(urlName, version),
      m_subPath(subPath)
{
}

const PublicUserState* APublicUserStateService::GetState(std::int64_t userId) const
{
    const auto found = m_states.find(userId);
    return found == m_states.end() ? nullptr : &found->second;
}

const PublicUserState* APublicUserStateService::GetCurrentUserState() const
{
    return CurrentUser() ? GetState(CurrentUser()->m_orvaneId) : nullptr;
}

const PublicUserState& APublicUserStateService::UpdateState(std::int64_t userId, std::string state)
{
    return m_states[userId] = {userId, std::move(state), Engine::Clock::Current().RealtimeSinceStartup()};
}

Task<APublicUserStateService::FetchResult> APublicUserStateService::FetchStates(std::vector<std::int64_t> userIds)
{
    const Response response = co_await Post(m_subPath + "get", Request::None, {{"users", userIds}});
    FetchResult result{GenericResult(response), {}};
    for (const Engine::JsonDictionary* data : Helpers::ObjectsIn(response.Find<Engine::JsonList>("states")))
    {
        const auto id = data->Find<std::int64_t>("id");
        const auto* state = data->Find<std::string>("state");
        if (id && state)
            result.m_states.push_back(UpdateState(*id, *state));
    }
    co_return result;
}

Task<APublicUserStateService::FetchResult> APublicUserStateService::FetchCurrentUserState()
{
    if (!CurrentUser())
        co_return FetchResult();
    co_return co_await FetchStates({CurrentUser()->m_orvaneId});
}

Task<bool> APublicUserStateService::SetCurrentUserState(std::string state)
{
    const Response response = co_await Post(m_subPath + "update", Request::RequireAuth, {{"state", state}});
    if (response.IsSuccessful() && CurrentUser())
        UpdateState(CurrentUser()->m_orvaneId, std::move(state));
    co_return response.IsSuccessful();
}

} // namespace Orvane
