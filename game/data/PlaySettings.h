#pragma once

#include <cstdint>
#include <vector>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Game
{

struct BallSettings
{
    float m_hitBallDelaySeconds = 0;    // From a shot to the ball's start.
    float m_goalRimSpeedMultiplier = 0; // How hard the rim pushes a ball that is too fast.
    float m_goalMaxVelocityToSink = 0;
    float m_goalBotMaxVelocityToSink = 0;

    void Visit(Engine::Archive& archive);
};

struct BoostSettings
{
    float m_boostSpeedImpulseMultiplier = 0;
    float m_boostHoverDuration = 0; // Seconds after a hit.
    float m_boostHoverImpulseMultiplier = 0;
    std::int32_t m_boostBounceMaxBounces = 0;
    float m_boostBounceVelocityMultiplier = 0;
    std::int32_t m_boostMax = 0;

    void Visit(Engine::Archive& archive);
};

struct ObstaclesSettings
{
    float m_outOfBoundsResetSeconds = 0; // From drowning to the ball's return.
    std::int32_t m_bumperMaxBounces = 0; // A ball that has bounced more often rolls on.
    float m_bumperBounceMultiplier = 0;
    float m_bumperBounceAddition = 0; // Speed on top of that.

    void Visit(Engine::Archive& archive);
};

// How quickly the ground slows a ball down.
struct TerrainObstaclesSettings
{
    float m_baseDrag = 1.5F;
    float m_iceDrag = 0.75F;
    float m_dirtDrag = 1.5F;

    void Visit(Engine::Archive& archive);
};

struct MiscSettings
{
    std::int32_t m_maxPlayerNameCharacters = 8;
    std::vector<std::int32_t> m_rateGameDelays; // Games before each further question whether the player likes it.
    std::int32_t m_levelsBetweenInterstitials = 0;
    float m_interstitialLoadingDelay = 10; // Seconds that a level waits longer for an advert.

    void Visit(Engine::Archive& archive);
};

// The chests' timers, in seconds.
struct TimerSettings
{
    std::int32_t m_timeReducedPerAd = 3600;
    std::int32_t m_maxAdWatchPerPVPChest = -1; // -1: no limit.
    std::int32_t m_freeChestDelay = 18000;
    std::int32_t m_minimumAdWatchTime = 30; // A chest with no more left opens at once.
    std::int32_t m_timeReducedPerCoinSpend = 3600;
    std::int32_t m_coinSpendAmount = 500; // Coins.

    void Visit(Engine::Archive& archive);
};

} // namespace Game
