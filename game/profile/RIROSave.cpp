/*
 * Saves the profile and the preferences at the end of each frame, and holds the rules for values
 * that need more than a plain ProfileValue: level and stars, boosts, and spare cosmetics. OnWake
 * adds SaveChanges to the frame loop and OnDestroy removes it. After a failed write SaveChanges
 * pauses between tries, while pausing or quitting the game skips that delay and waits for the
 * save.
 */
#include "game/profile/RIROSave.h"

#include "engine/async/FrameLoop.h"
#include "engine/preferences/Preferences.h"
#include "engine/text/ParseInteger.h"
#include "engine/time/Clock.h"
#include "game/profile/LogID.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<RIROSave> s_type;

constexpr double SECONDS_BETWEEN_FAILURES = 1;

constexpr std::int32_t INITIAL_BOOSTS = 5;

const ProfileInt PLAYER_LEVEL{ProfileKind::Progress, "PlayerLevel", 1};
const ProfileInt PLAYER_STARS{ProfileKind::Progress, "PlayerStars"};

// By CustomizationType; emotes have none.
constexpr std::string_view DUPLICATES_KEYS[] = {
    "DuplicateBallsDict", "DuplicateFlagsDict", "DuplicateTrailsDict", "DuplicateGoalsDict"};

std::string_view DuplicatesKey(CustomizationType type)
{
    // A type beyond the table gives an empty key, which the callers take to mean that it has no
    // duplicates. The table has to keep the order of the enumeration.
    return std::size_t(type) < std::size(DUPLICATES_KEYS) ? DUPLICATES_KEYS[std::size_t(type)] : "";
}

std::string BoostKey(BoostType type)
{
    return Engine::Format("Boost_{0}", type);
}

void SaveUnlessLower(const ProfileInt& value, std::int32_t newValue, bool force, std::string_view warning)
{
    // With 7 saved, a 5 is dropped with a warning unless it is forced. An equal value is written,
    // but doesn't count as progress.
    const std::int32_t saved = value.Get();
    if (newValue >= saved || force)
        value.Set(newValue);
    else
        Core::Log::Warning(LogID::PLAYER_PROFILE, warning, saved, newValue);
}

} // namespace

bool RIROSave::HasProgress(const Core::KVSDictionary& profile)
{
    // Asks the dictionary it is given, not the current profile. A key that is there counts,
    // whatever its value.
    return profile.ContainsKey(PLAYER_STARS.m_key) || profile.ContainsKey(PLAYER_LEVEL.m_key) ||
           profile.ContainsKey(Currencies.m_key);
}

void RIROSave::ForgetAccount()
{
    // DeleteKey and Set do nothing while the profile is disabled, so the account would stay.
    PlayerProfile::DeleteKey(SESSION_KEY);
    PlayerProfile::DeleteKey(ACCOUNT_ID_KEY);
    PlayerAskedForName.Set(false); // The next one has no name yet.
}

std::int32_t RIROSave::GetDuplicates(Customization customization)
{
    const std::string_view key = DuplicatesKey(customization.m_type);
    return key.empty() ? 0 : PlayerProfile::GetDictValue(key, customization.m_id, 0);
}

void RIROSave::SetDuplicates(Customization customization, std::int32_t value)
{
    const std::string_view key = DuplicatesKey(customization.m_type);
    if (key.empty())
        return;
    // Dictionary values don't pass through ProfileValue::Set, so the comparison before the write
    // and the count after it are made here.
    const bool isProgress = GetDuplicates(customization) != value;
    PlayerProfile::SetDictValue(key, customization.m_id, value);
    if (isProgress)
        PlayerProfile::CountProgress();
}

void RIROSave::ClearDuplicates(Customization customization)
{
    // Removes the entry instead of setting it to 0, since GetCustomizationsWithDuplicates goes by
    // the keys and would still list the item. It doesn't count as progress.
    if (const std::string_view key = DuplicatesKey(customization.m_type); !key.empty())
        PlayerProfile::ClearDictValue(key, customization.m_id);
}

std::set<Customization> RIROSave::GetCustomizationsWithDuplicates()
{
    using enum CustomizationType;
    std::set<Customization> customizations;
    for (const CustomizationType type : {Balls, Flags, Trails, GoalVFX})
    {
        for (const std::string& key : PlayerProfile::GetDict(DuplicatesKey(type))->Keys())
        {
            // Keys were written from ids as text; one that is no number is skipped.
            if (const auto id = Engine::ParseInteger<std::int32_t>(key))
                customizations.insert({type, *id});
        }
    }
    return customizations;
}

std::int32_t RIROSave::GetBoost(BoostType type)
{
    return PlayerProfile::GetInt(BoostKey(type), INITIAL_BOOSTS);
}

void RIROSave::SaveBoost(BoostType type, std::int32_t quantity)
{
    // The value holds just a view of its key. The string from BoostKey lives until the end of this
    // statement, so don't keep the ProfileInt in a variable.
    ProfileInt{ProfileKind::Progress, BoostKey(type), INITIAL_BOOSTS}.Set(quantity);
}

std::int32_t RIROSave::AddBoost(BoostType type, std::int32_t amount)
{
    // A boost that was never saved reads as 5, so adding -1 saves and returns 4.
    const std::int32_t quantity = GetBoost(type) + amount;
    SaveBoost(type, quantity);
    return quantity;
}

std::int32_t RIROSave::GetPlayerLevel()
{
    return PLAYER_LEVEL.Get();
}

std::int32_t RIROSave::GetPlayerStars()
{
    return PLAYER_STARS.Get();
}

void RIROSave::SavePlayerLevel(std::int32_t playerLevel, bool forceLevelChange)
{
    SaveUnlessLower(
        PLAYER_LEVEL, playerLevel, forceLevelChange,
        "Player Level tried to set Lower than current Level [{0} > {1}]. Ignoring Change");
}

void RIROSave::SavePlayerStars(std::int32_t playerStars, bool forceXPChange)
{
    SaveUnlessLower(
        PLAYER_STARS, playerStars, forceXPChange,
        "Player Stars tried to set Lower than current Stars [{0} > {1}]. Ignoring Change");
}

void RIROSave::SaveLevelUp(std::int32_t playerLevel, std::int32_t playerStars)
{
    // Set directly, because SaveUnlessLower would refuse the stars: going from 90 to 10 at a new
    // level is a drop.
    PLAYER_LEVEL.Set(playerLevel);
    PLAYER_STARS.Set(playerStars);
}

void RIROSave::OnWake()
{
    BaseSingleton::OnWake();
    // The handler holds this object, so OnDestroy has to remove it.
    m_frameEnd = Engine::FrameLoop::Current().Add(Engine::FramePhase::EndOfLoop, [this] { SaveChanges(); });
}

void RIROSave::OnDestroy()
{
    Engine::FrameLoop::Current().Remove(Engine::FramePhase::EndOfLoop, m_frameEnd);
    BaseSingleton::OnDestroy();
}

bool RIROSave::IsDiskFull()
{
    return Core::DefaultSave::Instance().HasWriteFailed() || Engine::Preferences::Current().HasWriteFailed();
}

void RIROSave::SaveChanges()
{
    const double now = Engine::Clock::Current().UnscaledTime();
    // Without a failure no time is set, the test below compares now with itself, and each frame
    // flushes. A failure seen at 10.0 sets 11.0, and the frames before that return early.
    if (!IsDiskFull())
        m_retryTime.reset();
    else if (!m_retryTime)
        m_retryTime = now + SECONDS_BETWEEN_FAILURES;
    if (now < m_retryTime.value_or(now))
        return;
    // Cleared before the new try, so that another failure starts a full wait of its own.
    m_retryTime.reset();
    Engine::Preferences::Current().Flush();
    PlayerProfile::Flush();
}

void RIROSave::OnPause(bool paused)
{
    if (paused)
        SaveNow();
}

void RIROSave::SaveNow()
{
    Engine::Preferences::Current().Flush();
    PlayerProfile::Flush();
    // Flush alone may return before the data is on the disk, and the game may not run on after a
    // pause or quit.
    Core::DefaultSave::Instance().WaitUntilSaved();
}

} // namespace Game
