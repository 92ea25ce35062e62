/*
 * Ties the members of the play settings to the names they are stored under. Each Visit hands its
 * members to the archive by reference, so one list of names serves both reading and writing. The
 * names are part of the stored data: changing one here cuts the member off from values stored
 * under the old name.
 */
#include "game/data/PlaySettings.h"

#include "game/data/SettingsFields.h"

namespace Game
{

void BallSettings::Visit(Engine::Archive& archive)
{
    // A member takes part only through its line here. One added to the struct without a line would
    // stay at its initial value.
    archive.Field("goal_rim_speed_multiplier", m_goalRimSpeedMultiplier);
    archive.Field("goal_max_velocity_to_sink", m_goalMaxVelocityToSink);
    archive.Field("goal_bot_max_velocity_to_sink", m_goalBotMaxVelocityToSink);
    archive.Field("hit_ball_delay_seconds", m_hitBallDelaySeconds);
}

void BoostSettings::Visit(Engine::Archive& archive)
{
    archive.Field("boost_speed_impulse_multiplier", m_boostSpeedImpulseMultiplier);
    archive.Field("boost_hover_duration", m_boostHoverDuration);
    archive.Field("boost_hover_impulse_multiplier", m_boostHoverImpulseMultiplier);
    archive.Field("boost_bounce_max_bounces", m_boostBounceMaxBounces);
    archive.Field("boost_bounce_velocity_multiplier", m_boostBounceVelocityMultiplier);
    archive.Field("boost_max", m_boostMax);
}

void ObstaclesSettings::Visit(Engine::Archive& archive)
{
    archive.Field("out_of_bounds_reset_seconds", m_outOfBoundsResetSeconds);
    archive.Field("bumper_max_bounces", m_bumperMaxBounces);
    archive.Field("bumper_bounce_multiplier", m_bumperBounceMultiplier);
    archive.Field("bumper_bounce_addition", m_bumperBounceAddition);
}

void TerrainObstaclesSettings::Visit(Engine::Archive& archive)
{
    // What the archive leaves untouched keeps the struct's initial value, such as 0.75 for ice.
    archive.Field("base_drag", m_baseDrag);
    archive.Field("ice_drag", m_iceDrag);
    archive.Field("dirt_drag", m_dirtDrag);
}

void MiscSettings::Visit(Engine::Archive& archive)
{
    archive.Field("max_player_name_characters", m_maxPlayerNameCharacters);
    // Unlike its neighbours, this is stored as one text, such as "10/8/6". If it is missing, an
    // error is logged and the list stays as it was.
    ListField(archive, "rate_game_delay", m_rateGameDelays);
    archive.Field("levels_between_interstitials", m_levelsBetweenInterstitials);
    archive.Field("interstitial_loading_delay", m_interstitialLoadingDelay);
}

void TimerSettings::Visit(Engine::Archive& archive)
{
    archive.Field("time_reduced_per_ad", m_timeReducedPerAd);
    archive.Field("max_ad_watch_per_pvp_chest", m_maxAdWatchPerPVPChest);
    archive.Field("free_chest_delay", m_freeChestDelay);
    archive.Field("minimum_ad_watch_time", m_minimumAdWatchTime);
    // This and the next value work as a pair: by their initial values, 500 coins take 3600 seconds
    // off.
    archive.Field("time_reduced_per_coin_spend", m_timeReducedPerCoinSpend);
    archive.Field("coin_spend_amount", m_coinSpendAmount);
}

} // namespace Game
