#include "game/economy/PaidOrders.h"

#include "engine/context/Context.h"
#include "game/profile/ProfileValue.h"
#include "packages/core/keyvaluesave/KVSDictionary.h"

#include <algorithm>
#include <cassert>

namespace Game
{

namespace
{

const Engine::ApplicationState<Engine::Event<>> s_onOwed;

constexpr ProfileRecords<PaidOrder> Orders{ProfileKind::Progress, "PaidOrders"};

// Each stands there once, and none disappears.
[[maybe_unused]] bool HaveGrownFrom(const std::vector<PaidOrder>& former, const std::vector<PaidOrder>& orders)
{
    const auto count = [&orders](const PaidOrder& order)
    { return std::ranges::count(orders, order.m_token, &PaidOrder::m_token); };
    return std::ranges::all_of(orders, [&](const PaidOrder& order) { return count(order) == 1; }) &&
           std::ranges::all_of(former, [&](const PaidOrder& order) { return count(order) == 1; });
}

void Save(const std::vector<PaidOrder>& orders)
{
    assert(HaveGrownFrom(Orders.Get(), orders));
    const PlayerProfile::PaidScope paid;
    Orders.Set(orders);
}

std::vector<PaidOrder> WithoutOthers(std::vector<PaidOrder> orders)
{
    std::erase_if(orders, [](const PaidOrder& order) { return order.m_isOthers; });
    return orders;
}

// Of older versions, which kept no more than the tokens.
const std::vector<std::string> NoTokens;
bool IsOld(std::string_view token)
{
    return std::ranges::count(PlayerProfile::GetList("GrantedOrders", NoTokens), token) > 0;
}

} // namespace

void PaidOrder::Visit(Engine::Archive& archive)
{
    archive.Require("token", m_token);
    archive.Field("product", m_product);
    archive.Field("prizes", m_prizes);
    archive.Field("restored", m_isRestored);
    archive.Field("owed", m_isOwed);
    archive.Field("others", m_isOthers);
}

bool PaidOrders::Has(std::string_view token)
{
    return IsOld(token) || std::ranges::count(Orders.Get(), token, &PaidOrder::m_token) > 0;
}

void PaidOrders::Add(PaidOrder order)
{
    std::vector<PaidOrder> orders = Orders.Get();
    const auto known = std::ranges::find(orders, order.m_token, &PaidOrder::m_token);
    if (known == orders.end())
        orders.push_back(std::move(order));
    else
        *known = std::move(order);
    Save(orders);
}

std::optional<PaidOrder> PaidOrders::FindOwed()
{
    const std::vector<PaidOrder> orders = Orders.Get();
    const auto owed = std::ranges::find(orders, true, &PaidOrder::m_isOwed);
    return owed == orders.end() ? std::nullopt : std::optional(*owed);
}

std::vector<PaidOrder> PaidOrders::GetAll()
{
    return WithoutOthers(Orders.Get());
}

std::vector<PaidOrder> PaidOrders::ReadFrom(const Core::KVSDictionary& otherProfile)
{
    return WithoutOthers(Orders.Read(otherProfile.GetString(Orders.m_key, "")));
}

bool PaidOrders::Owe(std::span<const PaidOrder> orders)
{
    std::vector<PaidOrder> own = Orders.Get();
    bool isAny = false;
    for (const PaidOrder& order : orders)
    {
        const auto known = std::ranges::find(own, order.m_token, &PaidOrder::m_token);
        const bool isMissing = known == own.end() ? !IsOld(order.m_token) : known->m_isRestored && !order.m_isRestored;
        if (!isMissing)
            continue;
        PaidOrder& owed = known == own.end() ? own.emplace_back() : *known;
        owed = order;
        owed.m_isOwed = true;
        isAny = true;
    }
    if (isAny)
        Save(own);
    return isAny;
}

void PaidOrders::LeaveToOthers(std::span<const PaidOrder> orders)
{
    std::vector<PaidOrder> own = Orders.Get();
    for (PaidOrder& order : own)
        if (std::ranges::count(orders, order.m_token, &PaidOrder::m_token) > 0)
        {
            order.m_isOthers = true;
            order.m_isOwed = false;
        }
    Save(own);
}

Engine::Event<>& PaidOrders::OnOwed()
{
    return *s_onOwed;
}

} // namespace Game
