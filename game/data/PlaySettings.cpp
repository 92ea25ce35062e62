#include "game/data/PlaySettings.h"

#include "game/data/SettingsData.h"

namespace Game
{

void BallSettings::ProcessData(SettingsData& data)
{
    data.Value("goal_rim_speed_multiplier", m_goalRimSpeedMultiplier);
    data.Value("goal_max_velocity_to_sink", m_goalMaxVelocityToSink);
    data.Value("goal_bot_max_velocity_to_sink", m_goalBotMaxVelocityToSink);
    data.Value("hit_ball_delay_seconds", m_hitBallDelaySeconds);
}

void BoostSettings::ProcessData(SettingsData& data)
{
    data.Value("boost_speed_impulse_multiplier", m_boostSpeedImpulseMultiplier);
    data.Value("boost_hover_duration", m_boostHoverDuration);
    data.Value("boost_hover_impulse_multiplier", m_boostHoverImpulseMultiplier);
    data.Value("boost_bounce_max_bounces", m_boostBounceMaxBounces);
    data.Value("boost_bounce_velocity_multiplier", m_boostBounceVelocityMultiplier);
    data.Value("boost_max", m_boostMax);
}

void ObstaclesSettings::ProcessData(SettingsData& data)
{
    data.Value("out_of_bounds_reset_seconds", m_outOfBoundsResetSeconds);
    data.Value("bumper_max_bounces", m_bumperMaxBounces);
    data.Value("bumper_bounce_multiplier", m_bumperBounceMultiplier);
    data.Value("bumper_bounce_addition", m_bumperBounceAddition);
}

void TerrainObstaclesSettings::ProcessData(SettingsData& data)
{
    data.Value("base_drag", m_baseDrag);
    data.Value("ice_drag", m_iceDrag);
    data.Value("dirt_drag", m_dirtDrag);
}

void MiscSettings::ProcessData(SettingsData& data)
{
    data.Value("max_player_name_characters", m_maxPlayerNameCharacters);
    data.Value("rate_game_delay", m_rateGameDelays);
    data.Value("levels_between_interstitials", m_levelsBetweenInterstitials);
    data.Value("interstitial_loading_delay", m_interstitialLoadingDelay);
}

void TimerSettings::ProcessData(SettingsData& data)
{
    data.Value("time_reduced_per_ad", m_timeReducedPerAd);
    data.Value("max_ad_watch_per_pvp_chest", m_maxAdWatchPerPVPChest);
    data.Value("free_chest_delay", m_freeChestDelay);
    data.Value("minimum_ad_watch_time", m_minimumAdWatchTime);
    data.Value("time_reduced_per_coin_spend", m_timeReducedPerCoinSpend);
    data.Value("coin_spend_amount", m_coinSpendAmount);
}

} // namespace Game
