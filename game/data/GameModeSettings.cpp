/*
 * Ties the settings of the game modes to their data fields, and works out points and XP from
 * finishing places. The categories share one set of fields, so the two Process helpers take a
 * prefix that tells the modes' timings apart. NUFGameModeSettings has no fields here: it starts
 * from the best-of settings, and SetState recomputes its timings and bot numbers for a given part
 * and level.
 */
#include "game/data/GameModeSettings.h"

#include "game/data/SettingsFields.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{

// Used by SetState, both as a number of bots and as a threshold of real players.
constexpr std::int32_t PLAYERS = 8;

// What a place, from 1, is worth.
std::int32_t ForPlace(const std::vector<std::int32_t>& values, std::int32_t placement)
{
    // Places behind the last value get the last value: with 10, 6 and 3, place 2 gives 6 and place
    // 5 gives 3. The list must not be empty, or the index would wrap around; both callers check
    // that.
    return placement < 1 ? 0 : values[std::min(std::size_t(placement), values.size()) - 1];
}

} // namespace

// An empty prefix reads "level_duration", and "best_of_" reads "best_of_level_duration", into the
// same member of different objects.
void GameModeTimingsSettings::ProcessLevelTimes(Engine::Archive& archive, std::string_view prefix)
{
    const auto process = [&](std::string_view key, std::int32_t& value)
    { archive.Field(std::string(prefix) + std::string(key), value); };
    process("level_end_period_after_goal", m_levelEndPeriodAfterGoal);
    process("next_level_wait_period", m_nextLevelWaitPeriod);
    process("level_results_time", m_levelResultsTime);
    process("wait_for_players_time", m_waitForPlayersTime);
    process("level_duration", m_levelDuration);
}

void GameModeTimingsSettings::ProcessLobbyTimes(Engine::Archive& archive, std::string_view prefix)
{
    archive.Field(std::string(prefix) + "lobby_player_join_time", m_lobbyPlayerJoinTime);
    archive.Field(std::string(prefix) + "lobby_bot_fill_time", m_lobbyBotFillTime);
}

void CourseSettings::Visit(Engine::Archive& archive)
{
    ProcessLevelTimes(archive, "");
    ProcessLobbyTimes(archive, "");
    archive.Field("level_countdown_period", m_levelCountdownPeriod);
    archive.Field("level_drop_in_period", m_levelDropInPeriod);
    archive.Field("level_time_is_almost_up", m_levelTimeIsAlmostUp);
    archive.Field("level_time_is_almost_up_warning", m_levelTimeIsAlmostUpWarning);
    archive.Field("levels_per_course", m_levelsPerCourse);
}

// Starting values, for use until Visit reads others.
BotBalancingSettings::BotBalancingSettings()
{
    m_initialBotCount = 2;
    m_minRealPlayerThreshold = 6;
    m_maxRealPlayerThreshold = 6;
    m_maxBotsAddedPerRound = 1;
    m_botLifetimeInRounds = 4;
}

void BotBalancingSettings::Visit(Engine::Archive& archive)
{
    TextField(archive, "bot_version", m_botVersion);
    archive.Field("initial_bot_count", m_initialBotCount);
    archive.Field("real_player_min_threshold", m_minRealPlayerThreshold);
    archive.Field("real_player_threshold", m_maxRealPlayerThreshold);
    archive.Field("max_bots_per_round", m_maxBotsAddedPerRound);
    archive.Field("bot_lifetime_in_rounds", m_botLifetimeInRounds);
    FlagField(archive, "replace_leaving_players_with_bots", m_replaceLeavingPlayersWithBots);
    archive.Field("bot_delay_start_of_round", m_botDelayStartOfRound);
    archive.Field("bot_time_multiplier", m_botTimeMultiplier);
    archive.Field("bot_delay_nuf", m_botDelayNUF);
    archive.Field("bot_time_multiplier_nuf", m_botTimeMultiplierNUF);
}

void BestOfGameModeSettings::Visit(Engine::Archive& archive)
{
    // This has to be read before the lists of points, as the next call is given the number of
    // levels.
    archive.Field("best_of_levels_to_play", m_levelsToPlay);
    ListFields(archive, "best_of_points_per_place_level_{0}", m_pointsPerPlaceByLevel, m_levelsToPlay);
    ListField(archive, "final_xp_bonus", m_finalXPBonus);
    ProcessLevelTimes(archive, "best_of_");
    ProcessLobbyTimes(archive, "best_of_");
    // The same field that BotBalancingSettings reads, without a prefix.
    TextField(archive, "bot_version", m_botVersion);
    archive.Field("best_of_initial_bot_count", m_initialBotCount);
    FlagField(archive, "best_of_replace_leaving_players_with_bots", m_replaceLeavingPlayersWithBots);
}

std::int32_t BestOfGameModeSettings::GetPointsEarned(std::int32_t levelIndex, std::int32_t placement) const
{
    // Checked first, because the clamp below subtracts 1 from the size.
    if (m_pointsPerPlaceByLevel.empty())
    {
        Core::Log::Exception(LogID::BALANCING, "No Balancing Data for Best Of points per place");
        return 0;
    }
    // A negative index must not reach the cast: it would become huge and be clamped to the last
    // level.
    if (levelIndex < 0)
        return 0;
    // Levels behind the last list use the last one: with three lists, index 5 becomes 2.
    const std::size_t level = std::min(std::size_t(levelIndex), m_pointsPerPlaceByLevel.size() - 1);
    // ForPlace needs at least one value.
    if (m_pointsPerPlaceByLevel[level].empty())
    {
        Core::Log::Exception(
            LogID::BALANCING, Engine::Format("No Balancing Data for Best Of points per place, Level {0}, 0", level));
        return 0;
    }
    return ForPlace(m_pointsPerPlaceByLevel[level], placement);
}

std::int32_t BestOfGameModeSettings::GetXPEarned(std::int32_t placement) const
{
    if (m_finalXPBonus.empty())
    {
        Core::Log::Exception(LogID::BALANCING, "No Balancing Data for Best Of Final XP");
        return 0;
    }
    return ForPlace(m_finalXPBonus, placement);
}

void FriendsBestOfGameModeSettings::Visit(Engine::Archive& archive)
{
    archive.Field("friends_min_levels_to_earn_rewards", m_minPlayersToEarnRewards);
    // These are the fields that BestOfGameModeSettings reads too, so both modes share their level
    // times. Lobby times aren't read here.
    ProcessLevelTimes(archive, "best_of_");
    TextField(archive, "bot_version", m_botVersion);
}

// The best-of timings are kept apart from the object's own, which SetState overwrites; part B
// starts from them each time.
NUFGameModeSettings::NUFGameModeSettings(const BestOfGameModeSettings& bestOf) : m_bestOfTimings(bestOf)
{
    m_botVersion = bestOf.m_botVersion;
    // Leaves the new object ready for the first level of part A.
    SetState(0, 0);
}

void NUFGameModeSettings::SetState(std::int32_t part, std::int32_t level)
{
    // Any part other than 0 counts as part B.
    m_currentPart = part == 0 ? NUFPart::PartA : NUFPart::PartB;
    m_currentLevel = level;

    // Assigning through this reference replaces all the timings at once and leaves the rest of the
    // object alone, such as the part and level just set.
    GameModeTimingsSettings& timings = *this;
    if (m_currentPart == NUFPart::PartB)
    {
        // The whole set comes first, since the lines below change single values of it.
        timings = m_bestOfTimings;
        // Levels 0 to 2 wait up to 60, later ones only 5.
        m_waitForPlayersTime = level > 2 ? 5 : 60;
        m_lobbyPlayerJoinTime = 0;
        m_initialBotCount = PLAYERS;
    }
    else
    {
        // Timings not named here, such as those of the lobby, go back to their defaults, so
        // nothing of an earlier part B remains.
        timings = {
            .m_levelEndPeriodAfterGoal = 2,
            .m_nextLevelWaitPeriod = 1,
            .m_levelResultsTime = 1,
            .m_waitForPlayersTime = 60,
            .m_levelDuration = 120,
            .m_finalResultsMaxWaitTime = 120};
        m_initialBotCount = 0;
    }
    // The last level of the first match introduces the others.
    const bool isJoined = m_currentPart == NUFPart::PartA && level == 2;
    // Both thresholds are set on every call, so the 8 of part A's level 2 falls back to 0 with the
    // next state.
    m_minRealPlayerThreshold = m_maxRealPlayerThreshold = isJoined ? PLAYERS : 0;
}

} // namespace Game
