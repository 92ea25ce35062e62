#include "game/player/NUFManager.h"

#include "game/data/BalancingManager.h"
#include "game/data/ChestTables.h"
#include "game/player/CourseManager.h"
#include "game/profile/RIROSave.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;

namespace
{

constexpr int VERSION = 3;
constexpr int FREE_LEVEL_COUNT = 5;
constexpr int MAX_NUF_CHESTS_BOUGHT = 4;
constexpr int AllChestsObtained = 999;

constexpr ProfileInt Version{ProfileKind::Note, "NUFVersion", 1};
constexpr ProfileInt PartsCompleted{ProfileKind::Note, "PartsCompleted"};
constexpr ProfileInt ChestsBought{ProfileKind::Note, "NUFChestsBought"};
constexpr ProfileInt ChestsObtained{ProfileKind::Note, "NUFChestsObtained"};
constexpr ProfileInt OldGamesPlayed{ProfileKind::Note, "GamesPlayed"}; // Of the first version.

std::vector<LevelOverrideData> GetCourse(int part)
{
    if (part >= NUFManager::NUF_PART_COUNT)
        return {};
    if (part == NUFManager::FIRST_GAME)
        return {
            {"ENV_BEACH_01", "LEVELS_STRIP_01", 9},
            {"ENV_BEACH_01", "LEVELS_L_SHAPE_01", 3},
            {"ENV_BEACH_01", "LEVELS_X_SHAPE_01", 5}};
    return {
        {"ENV_REDROCK_01", "LEVELS_RECTANGLE_01", 5},
        {"ENV_REDROCK_01", "LEVELS_T_SHAPE_01", 1},
        {"ENV_REDROCK_01", "LEVELS_MOON_LARGE_01", 4}};
}

void Increment(const ProfileInt& value)
{
    value.Set(value.Get() + 1);
}

} // namespace

Engine::Task<bool> NUFManager::Initialise()
{
    constexpr int GamesToKnowAll = 5;

    m_isSkipped = false;
    const int version = Version.Get();
    if (version == 1 && OldGamesPlayed.Get() >= GamesToKnowAll)
        SkipNUF();
    if (version == 2 && GetCurrentPart() == FIRST_MENU)
        AddCoinsForFirstChest();
    Version.Set(VERSION);
    co_return true;
}

void NUFManager::AddCoinsForFirstChest() const
{
    const ChestDefinition* chest = m_balancing->Get<ChestBalancingData>().GetChest(ChestBalancingData::FIRST_TO_BUY);
    const std::int64_t missing = chest ? chest->m_price - m_wallet->Coins() : 0;
    if (missing <= 0)
        return;
    Log::Info(LogID::NUF, "Insufficient coins for NUF, adding difference");
    m_wallet->GiveCoins(std::int32_t(missing), "FirstChest");
}

void NUFManager::SetNUFCourseOverrides() const
{
    m_course->m_localCourseOverrides = GetCourse(GetCurrentPart());
    m_course->m_clearOverridesOnComplete = true;
}

// ---- Progress -----------------------------------------------------------------------------------------------------

int NUFManager::GetCurrentPart()
{
    return PartsCompleted.Get();
}

void NUFManager::IncrementPartsCompleted()
{
    Log::Info(LogID::NUF, "Part Completed");
    PartsCompleted.Set(std::clamp(GetCurrentPart() + 1, 0, MAX_PARTS_COMPLETED));
}

void NUFManager::CountGamePlayed()
{
    if (!GamePlayed.Get())
        return;
    IncrementPartsCompleted();
    GamePlayed.Set(false);
}

bool NUFManager::ShouldGiveFreeLevel()
{
    return RIROSave::TotalGamesPlayed.Get() < FREE_LEVEL_COUNT;
}

int NUFManager::GetNUFPresentsObtained()
{
    return ChestsObtained.Get();
}
void NUFManager::IncrementNUFPresentsObtained()
{
    Increment(ChestsObtained);
}
void NUFManager::IncrementNUFChestsBought()
{
    Increment(ChestsBought);
}
bool NUFManager::NextChestBoughtIsNUFChest()
{
    return ChestsBought.Get() < MAX_NUF_CHESTS_BOUGHT;
}
CustomizationType NUFManager::NextNUFChestCustomization()
{
    return CustomizationType(ChestsBought.Get() % int(CustomizationType::Emotes));
}

// ---- To another point ---------------------------------------------------------------------------------------------

void NUFManager::SkipNUF()
{
    GamePlayed.Set(false);
    PartsCompleted.Set(MAX_PARTS_COMPLETED);
    ChestsBought.Set(MAX_NUF_CHESTS_BOUGHT);
    ChestsObtained.Set(AllChestsObtained);
    RewardsViewed.Set(false);
    FriendsModeViewed.Set(false);
    ShareClicked.Set(false);
    m_isSkipped = true;
    m_onNUFChanged.Raise();
}

void NUFManager::ResetNUF()
{
    for (const std::string_view key :
         {GamePlayed.m_key, PartsCompleted.m_key, ChestsBought.m_key, ChestsObtained.m_key, RewardsViewed.m_key,
          FriendsModeViewed.m_key, ShareClicked.m_key})
        PlayerProfile::DeleteKey(key);
    m_isSkipped = false;
    m_onNUFChanged.Raise();
}

void NUFManager::SetNUFPart(int part)
{
    GamePlayed.Set(false);
    PartsCompleted.Set(part);
    m_onNUFChanged.Raise();
}

void NUFManager::ResetFriendsNUF()
{
    FriendsModeViewed.Set(false);
    m_onNUFChanged.Raise();
}

void NUFManager::ResetShareNUF()
{
    ShareClicked.Set(false);
    m_onNUFChanged.Raise();
}

} // namespace Game
