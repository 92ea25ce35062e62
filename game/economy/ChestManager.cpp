#include "game/economy/ChestManager.h"

#include "game/data/BalancingManager.h"
#include "game/economy/RewardManager.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::REWARDS;

namespace
{
constexpr float FirstFreeChestDelay = 1;
} // namespace

void ChestManager::ReloadChests()
{
    const auto load = [](ChestInstance chest)
    {
        chest.CorrectTracker();
        return std::make_shared<ChestInstance>(std::move(chest));
    };
    m_chestInstances.clear();
    for (ChestInstance& chest : RIROSave::ChestInstances.Get())
    {
        if (const ChestDefinition* nearest = GetChest(chest) ? nullptr : FindNearest(chest))
            chest.ReplaceKind(*nearest);
        m_chestInstances.push_back(load(std::move(chest)));
    }
    const std::optional<ChestInstance> freeChest = RIROSave::FreeChestInstance.Get();
    m_freeChest = freeChest ? load(*freeChest) : nullptr;
    if (!m_freeChest || !GetChest(*m_freeChest))
        TrackNewFreeChest(FirstFreeChestDelay);
    Save();
}

void ChestManager::Save() const
{
    std::vector<ChestInstance> chests;
    for (const Chest& chest : m_chestInstances)
        chests.push_back(*chest);
    RIROSave::ChestInstances.Set(chests);
    RIROSave::FreeChestInstance.Set(m_freeChest ? std::optional(*m_freeChest) : std::nullopt);
}

const ChestDefinition* ChestManager::GetChest(const ChestInstance& chest) const
{
    return m_balancing.Get<ChestBalancingData>().GetChest(chest.ChestID());
}

// For one that balancing doesn't have, or it would keep its place for good: of those that are won now, the one that
// takes the most similar time. Null when there are none.
const ChestDefinition* ChestManager::FindNearest(const ChestInstance& chest) const
{
    const float time = std::chrono::duration<float>(chest.Tracker().GetTotalTime()).count();
    const ChestDefinition* nearest = nullptr;
    for (const GachaChestDefinition& won : m_balancing.Get<EarnedChestBalancingData>().Data())
        if (const ChestDefinition* other = m_balancing.Get<ChestBalancingData>().GetChest(won.m_chestID))
            if (!nearest || std::abs(other->m_timeToOpen - time) < std::abs(nearest->m_timeToOpen - time))
                nearest = other;
    return nearest;
}

std::string ChestManager::ANXChestType(bool present, const ChestDefinition& chest)
{
    constexpr std::string_view Presents[] = {"Big", "Bigger", "Biggest"};
    return present ? std::string(Presents[std::size_t(chest.m_type)]) : Engine::Format("{0}", chest.m_type);
}

// ---- Winning --------------------------------------------------------------------------------------------------------

bool ChestManager::TryGiveEarnedChest()
{
    if (m_chestInstances.size() >= MAX_CHEST_COUNT)
    {
        Log::Warning(REWARDS, "Could not add Chest -- User has MAX Chests");
        return false;
    }
    const auto presents = std::size_t(NUFManager::GetNUFPresentsObtained());
    const auto& nufChests = m_balancing.Get<NUFChestBalancingData>();
    const bool isNUFChest = presents < nufChests.Data().size();
    if (isNUFChest)
        NUFManager::IncrementNUFPresentsObtained();
    const bool isAdded = AddNewChest(
        isNUFChest ? nufChests.GetChestID(presents) : m_balancing.Get<EarnedChestBalancingData>().GetRandomChestID());
    if (isAdded)
        m_onChestEarned.Raise();
    return isAdded;
}

bool ChestManager::AddNewChest(std::string_view chestID)
{
    const ChestDefinition* definition = m_balancing.Get<ChestBalancingData>().GetChest(chestID);
    if (!definition)
    {
        Log::Error(REWARDS, "Could not add chest -- no ChestDefinition found with id [{0}]", chestID);
        return false;
    }
    m_chestInstances.push_back(std::make_shared<ChestInstance>(*definition));
    Save();
    return true;
}

// ---- Timers ---------------------------------------------------------------------------------------------------------

bool ChestManager::HasRunningTracker() const
{
    return std::ranges::any_of(m_chestInstances, [](const Chest& chest) { return chest->Tracker().IsRunning(); });
}

bool ChestManager::HasReadyChest() const
{
    return std::ranges::any_of(m_chestInstances, [](const Chest& chest) { return chest->Tracker().HasCompleted(); });
}

std::optional<std::chrono::milliseconds> ChestManager::NextTrackerExpiryTime() const
{
    std::optional<std::chrono::milliseconds> time;
    for (const Chest& chest : m_chestInstances)
        if (chest->Tracker().IsRunning())
            time = std::max(time, std::optional(chest->Tracker().TimeRemaining()));
    return time;
}

// Null when the player doesn't have it any more.
std::shared_ptr<ChestInstance> ChestManager::Find(const Chest& chest) const
{
    const auto found = std::ranges::find(m_chestInstances, chest);
    return found == m_chestInstances.end() ? nullptr : std::const_pointer_cast<ChestInstance>(*found);
}

void ChestManager::BeginTracker(const Chest& chest)
{
    const std::shared_ptr<ChestInstance> held = Find(chest);
    if (!held || HasRunningTracker() || held->Tracker().HasCompleted())
        return;
    held->StartTracker();
    Save();
    Report(*held, true);
}

void ChestManager::ReduceChestTracker(const Chest& chest, bool fromAd)
{
    const std::shared_ptr<ChestInstance> held = Find(chest);
    const auto& settings = m_balancing.GetSettings<TimerSettings>();
    if (!held)
        return Log::Error(REWARDS, "Could not decrease chest timer -- Chest is NULL");
    if (fromAd && !held->CanDecreaseTime(settings))
        return Log::Warning(REWARDS, "Could not decrease Chest Timer -- At Max Ads to Watch");
    held->DecreaseTrackerTime(fromAd ? settings.m_timeReducedPerAd : settings.m_timeReducedPerCoinSpend);
    Save();
}

std::int64_t ChestManager::PriceToOpenNow(const ChestInstance& chest) const
{
    const auto& settings = m_balancing.GetSettings<TimerSettings>();
    const std::chrono::milliseconds left = chest.Tracker().TimeRemaining();
    if (left <= std::chrono::seconds(settings.m_minimumAdWatchTime))
        return 0;
    return std::chrono::ceil<std::chrono::hours>(left).count() * settings.m_coinSpendAmount;
}

void ChestManager::CompleteTrackers()
{
    for (const Chest& chest : m_chestInstances)
        std::const_pointer_cast<ChestInstance>(chest)->CompleteTracker();
    std::const_pointer_cast<ChestInstance>(m_freeChest)->CompleteTracker();
    Save();
}

void ChestManager::Report(const ChestInstance& chest, bool hasStarted) const
{
    const auto minutes = std::chrono::floor<std::chrono::minutes>(chest.Tracker().GetTotalTime());
    m_services.m_reports.ChestEquipped(hasStarted, chest.ChestID(), int(minutes.count()));
}

// ---- Opening --------------------------------------------------------------------------------------------------------

void ChestManager::OpenChestInstance(const Chest& chest)
{
    const Chest held = Find(chest);
    if (!held)
        return Log::Error(REWARDS, "Could not open chest - Chest Instance is NULL!");
    const ChestDefinition* definition = GetChest(*held);
    if (!definition)
        return Log::Error(REWARDS, "Could not open chest {0} -- no ChestBalancingData!", held->ChestID());
    const std::optional<RewardInstance> reward = m_rewards.TryCreateRewardInstance(definition->m_rewardID);
    if (!reward)
        return;

    std::erase(m_chestInstances, held);
    Save();
    const std::string source = "ChestOpen~" + ANXChestType(true, *definition);
    m_rewards.GiveRewards(*reward, {.m_source = source, .m_showsPopup = true, .m_chest = {definition, held}});
    Report(*held, false);
}

void ChestManager::AwardFreeChest()
{
    const ChestDefinition* definition = GetChest(*m_freeChest);
    if (!definition)
        return Log::Error(REWARDS, "Could not open free chest {0} -- no ChestBalancingData!", m_freeChest->ChestID());
    if (!m_freeChest->Tracker().HasCompleted())
        return Log::Warning(REWARDS, "Could not open free chest -- it isn't ready");
    const std::optional<RewardInstance> reward = m_rewards.TryCreateRewardInstance(definition->m_rewardID);
    if (!reward)
        return;

    TrackNewFreeChest(float(m_balancing.GetSettings<TimerSettings>().m_freeChestDelay));
    m_rewards.GiveRewards(
        *reward,
        {.m_source = "ChestOpen~Free", .m_showsPopup = true, .m_chest = {.m_state = ChestInfo::ChestState::AdReward}});
}

void ChestManager::TrackNewFreeChest(float timeToOpen)
{
    const std::string chestID = m_balancing.Get<FreeChestBalancingData>().GetRandomChestID();
    const ChestDefinition* definition = m_balancing.Get<ChestBalancingData>().GetChest(chestID);
    if (!definition)
        Log::Error(REWARDS, "There is no free chest with id [{0}]", chestID);
    const auto chest = std::make_shared<ChestInstance>(definition ? *definition : ChestDefinition(), timeToOpen);
    chest->StartTracker();
    m_freeChest = chest;
    Save();
}

} // namespace Game
