#include "game/economy/PromisedGoods.h"

#include "engine/device/Device.h"
#include "game/economy/PaidOrders.h"
#include "game/profile/ProfileValue.h"
#include "packages/core/keyvaluesave/KVSDictionary.h"

#include <algorithm>

namespace Game
{

namespace
{

constexpr ProfileRecords<PromisedGoods> s_promises{ProfileKind::Note, "PromisedGoods"};

} // namespace

void PromisedGoods::Visit(Engine::Archive& archive)
{
    archive.Require("token", m_token);
    archive.Field("product", m_product);
    archive.Field("prizes", m_prizes);
    archive.Field("phone", m_phone);
}

std::vector<PromisedGoods> Promises::GetAll()
{
    return s_promises.Get();
}

std::vector<PromisedGoods> Promises::ReadFrom(const Core::KVSDictionary& otherProfile)
{
    return s_promises.Read(otherProfile.GetString(s_promises.m_key, ""));
}

std::optional<PromisedGoods> Promises::Find(std::string_view token)
{
    const std::vector<PromisedGoods> promises = s_promises.Get();
    const auto promise = std::ranges::find(promises, token, &PromisedGoods::m_token);
    return promise == promises.end() ? std::nullopt : std::optional(*promise);
}

void Promises::Make(PromisedGoods promise)
{
    std::vector<PromisedGoods> promises = s_promises.Get();
    std::erase_if(promises, [&](const PromisedGoods& other) { return other.m_product == promise.m_product; });
    promises.push_back(std::move(promise));
    s_promises.Set(promises);
}

void Promises::Confirm(std::string_view token)
{
    std::vector<PromisedGoods> promises = s_promises.Get();
    const auto promise = std::ranges::find(promises, token, &PromisedGoods::m_token);
    if (promise == promises.end() || IsConfirmedHere(*promise))
        return;
    promise->m_phone = Engine::Device::Current().m_uniqueIdentifier;
    s_promises.Set(promises);
}

bool Promises::IsConfirmedHere(const PromisedGoods& promise)
{
    return !promise.m_phone.empty() && promise.m_phone == Engine::Device::Current().m_uniqueIdentifier;
}

void Promises::Remove(std::string_view token)
{
    std::vector<PromisedGoods> promises = s_promises.Get();
    if (std::erase_if(promises, [&](const PromisedGoods& promise) { return promise.m_token == token; }) > 0)
        s_promises.Set(promises);
}

void Promises::Add(std::span<const PromisedGoods> promises)
{
    const std::vector<PromisedGoods> own = s_promises.Get();
    for (const PromisedGoods& promise : promises)
    {
        const auto isInItsPlace = [&promise](const PromisedGoods& other)
        { return other.m_product == promise.m_product && !PaidOrders::Has(other.m_token); };
        if (!PaidOrders::Has(promise.m_token) && std::ranges::none_of(own, isInItsPlace))
            Make(promise);
    }
}

} // namespace Game
