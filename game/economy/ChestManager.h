#pragma once

#include "engine/events/Event.h"
#include "game/economy/ChestInstance.h"
#include "game/economy/EconomyServices.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

#include <memory>
#include <optional>
#include <vector>

namespace Game
{

class BalancingManager;
class RewardManager;
struct ChestDefinition;

// The chests that the player has won and not opened yet, and the free one, which comes again and again. One chest's
// timer runs at a time; the free chest has its own.
class ChestManager : public Core::ISingletonInitialiser<BalancingManager>
{
public:
    static constexpr std::size_t MAX_CHEST_COUNT = 4;

    // All have to outlive it.
    ChestManager(const BalancingManager& balancing, RewardManager& rewards, EconomyServices services)
        : m_balancing(balancing),
          m_rewards(rewards),
          m_services(services)
    {
    }

    // From the profile, once the balancing data is final.
    void ReloadChests();
    Engine::Task<bool> Initialise(BalancingManager& /*balancing*/) override
    {
        ReloadChests();
        co_return true;
    }

    // In the order in which they were won. One that the player has opened means nothing here any more.
    using Chest = std::shared_ptr<const ChestInstance>;
    const std::vector<Chest>& ChestInstances() const { return m_chestInstances; }
    const Chest& FreeChest() const { return m_freeChest; }

    // For a match. Whether there is a new chest: the player has room for so many only.
    bool TryGiveEarnedChest();
    Engine::Event<>& OnChestEarned() { return m_onChestEarned; }

    // Nothing while another one's timer runs.
    void BeginTracker(const Chest& chest);
    bool HasRunningTracker() const;
    bool HasReadyChest() const;
    // Of the timer that runs.
    std::optional<std::chrono::milliseconds> NextTrackerExpiryTime() const;
    // For an advert that the player has watched, or for coins.
    void ReduceChestTracker(const Chest& chest, bool fromAd);

    // In coins, for a chest whose timer runs: more for each hour that is left, and nothing in the last moments.
    std::int64_t PriceToOpenNow(const ChestInstance& chest) const;

    // For developers: every chest can be opened now, the free one too.
    void CompleteTrackers();

    // Gives what is in the chest, whatever its timer says. A chest without a known reward stays.
    void OpenChestInstance(const Chest& chest);
    // The next one comes after a while. Nothing before this one is ready.
    void AwardFreeChest();

    // "Gold", or "Biggest" for one that was won.
    static std::string ANXChestType(bool present, const ChestDefinition& chest);

private:
    bool AddNewChest(std::string_view chestID);
    const ChestDefinition* GetChest(const ChestInstance& chest) const;
    const ChestDefinition* FindNearest(const ChestInstance& chest) const;
    std::shared_ptr<ChestInstance> Find(const Chest& chest) const;
    void TrackNewFreeChest(float timeToOpen);
    void Report(const ChestInstance& chest, bool hasStarted) const;
    void Save() const;

    const BalancingManager& m_balancing;
    RewardManager& m_rewards;
    EconomyServices m_services;
    std::vector<Chest> m_chestInstances;
    Chest m_freeChest;
    Engine::Event<> m_onChestEarned;
};

} // namespace Game
