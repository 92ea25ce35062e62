#pragma once

#include "engine/events/Event.h"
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

// An order of the phone's shop, and what it has brought.
struct PaidOrder
{
    std::string m_token; // Names it.
    std::string m_product;
    std::vector<PrizeInstance> m_prizes = {};
    bool m_isRestored = false; // Only what is kept for good: the rest was given to another save.
    bool m_isOwed = false;     // The player has yet to get it in this save.
    bool m_isOthers = false;   // Of somebody else, whose profile this one began as a copy of.

    void Visit(Engine::Archive& archive);
};

// Every order that was ever paid, in the profile. Where one of two saves gives way to the other, the goods don't:
// orders that only the former has are owed in the latter.
namespace PaidOrders
{

// Owed ones as well: nobody is to give their goods once more.
bool Has(std::string_view token);
// In the place of what is known of the same order.
void Add(PaidOrder order);

// None when nothing is owed.
std::optional<PaidOrder> FindOwed();

// All of the player's.
std::vector<PaidOrder> GetAll();
std::vector<PaidOrder> ReadFrom(const Core::KVSDictionary& otherProfile);
// Whatever is new among another save's is owed from now on. Ends with whether there is anything.
bool Owe(std::span<const PaidOrder> orders);
// They are somebody else's, who goes on with a profile of their own. The shop may still speak of them.
void LeaveToOthers(std::span<const PaidOrder> orders);
// To be raised when that happens while the game goes on.
Engine::Event<>& OnOwed();

} // namespace PaidOrders

} // namespace Game
