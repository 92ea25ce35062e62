#include "packages/orvane/services/RewardService.h"

#include "packages/orvane/core/Helpers.h"

namespace Orvane
{

using Engine::JsonDictionary;
using Engine::Task;

Reward Reward::CreateFromDataTree(const JsonDictionary& data)
{
    Reward reward;
    reward.m_minRank = data.Find<std::int32_t>("lb_min_rank");
    reward.m_maxRank = data.Find<std::int32_t>("lb_max_rank");
    reward.m_partition = data.Find<std::int32_t>("lb_partition");
    reward.m_guid = data.Get<std::string>("guid");
    for (const JsonDictionary* item : Helpers::ObjectsIn(data.Find<Engine::JsonList>("items")))
        reward.m_items.push_back(
            {item->Get<std::int64_t>("type"), item->Get<std::int64_t>("amount"), item->Get<std::string>("data")});
    return reward;
}

JsonDictionary Reward::ToDataTree() const
{
    JsonDictionary data;
    if (m_minRank)
        data["lb_min_rank"] = *m_minRank;
    if (m_maxRank)
        data["lb_max_rank"] = *m_maxRank;
    if (m_partition)
        data["lb_partition"] = *m_partition;
    Engine::JsonList items;
    for (const Item& item : m_items)
        items.push_back(JsonDictionary{{"type", item.m_type}, {"amount", item.m_quantity}, {"data", item.m_data}});
    data["items"] = std::move(items);
    return data;
}

Task<RewardService::RewardClaimedData> RewardService::ClaimReward(std::string guid)
{
    const Response response = co_await Post("/reward/award", Request::RequireAuth, {{"guid", std::move(guid)}});
    RewardClaimedData claimed{.m_reward = {}, .m_responseStatus = response.Status()};
    if (response.Data())
        claimed.m_reward = Reward::CreateFromDataTree(*response.Data());
    co_return claimed;
}

Task<std::string> RewardService::CreateReward(std::int64_t userId, const Reward::Item& item)
{
    JsonDictionary reward{{"user", userId}, {"amount", item.m_quantity}, {"item", item.m_type}, {"data", item.m_data}};
    const Response response = co_await Post("/reward/create", Request::RequireAuth, {{"reward", std::move(reward)}});
    const auto* guid = response.Find<std::string>("guid");
    co_return guid ? *guid : std::string();
}

} // namespace Orvane
