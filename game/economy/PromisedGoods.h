#pragma once

#include "game/data/PrizeInstance.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Core
{
class KVSDictionary;
} // namespace Core

namespace Engine
{
class Archive;
} // namespace Engine

namespace Game
{

// What an order is to bring that somebody is still to pay for. Tables may be others by then.
struct PromisedGoods
{
    std::string m_token;
    std::string m_product; // As the shop calls it. It takes one order at a time.
    std::vector<PrizeInstance> m_prizes;
    std::string m_phone = {}; // Where the player's shop has spoken of it last.

    void Visit(Engine::Archive& archive);
};

// Those of the player, in the profile: when the order is paid, somebody else may have the phone.
namespace Promises
{

std::vector<PromisedGoods> GetAll();
std::vector<PromisedGoods> ReadFrom(const Core::KVSDictionary& otherProfile);
std::optional<PromisedGoods> Find(std::string_view token);

void Make(PromisedGoods promise);
// The shop lists the order. Its answer to a purchase may have been for who had the phone before, but this is none.
void Confirm(std::string_view token);
bool IsConfirmedHere(const PromisedGoods& promise);
// It was made to somebody else.
void Remove(std::string_view token);
// Another save's, which gives way to this one. Of two that are still to be paid for the same product, the own one
// counts.
void Add(std::span<const PromisedGoods> promises);

} // namespace Promises

} // namespace Game
