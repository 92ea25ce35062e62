#pragma once

#include "game/match/BoostEffects.h"
#include "game/match/PlayerState.h"
#include "game/world/Level.h"

namespace Game
{

class Match;
enum class AudioType : int;

// What is saved of a ball with each frame, besides its body.
struct BallState
{
    bool IsInPlay() const { return !m_orvaneId.IsNone(); }
    bool HasSunkBall() const { return !m_frameBallSink.IsNone(); }
    bool HasDrownedBall() const { return !m_frameBallDrown.IsNone(); }
    bool HasPendingHit() const { return !m_frameToHitBall.IsNone(); }

    PlayerId m_orvaneId = NoPlayer;
    bool m_isBot = false;

    int m_totalStrokes = 0;
    int m_totalBounces = 0;
    Engine::Vector3 m_lastHitPosition; // Where a drowned ball returns to.
    double m_timeForFirstHit = -1;     // Seconds since the round began.
    bool m_isMoving = false;           // Since the last shot.
    SubFrame m_restsSince;             // None while the ball moves or is out of sight.

    SubFrame m_frameBallSink;
    SubFrame m_frameBallDrown;
    SubFrame m_frameToHitBall; // When the player made the shot that is still to come.
    SubFrame m_frameLastHit;
    Engine::Vector3 m_ballHitVelocity;

    BoostType m_currentBoost = BoostType::None;
    int m_boostData = 0;
    ABoostEffect::BoostState m_boostState = ABoostEffect::BoostState::Waiting;
    float m_impulseMultiplier = 1; // For the shots that the player makes.

    // The ball fell into the goal or the water, which counts once its player says so: what they have yet to say, and
    // when it happened. A bot's recording says it in its own time.
    PlayerInput::InputType m_entry = PlayerInput::InputType::Idle;
    SubFrame m_entrySubFrame;

    std::array<std::uint8_t, Level::MaxBumpers> m_bumperBounces{}; // Since the last shot.
};

// The ball of one player slot.
class Ball : public BallState
{
public:
    static constexpr float MaxSpeed = 60; // When the game pushes it. Shots may be faster.
    static constexpr float MaxShotStrength = 110;
    static constexpr float MinimumStoppingVelocity = 0.5F; // Slower, nobody sees it roll, but waits.

    Ball(Match& match, int playerIndex) : m_playerIndex(playerIndex), m_match(&match) {}

    Match& GetMatch() const { return *m_match; }
    int BallIndex() const { return m_playerIndex; }
    Engine::BallBody& Body() const;
    bool IsVisible() const { return Body().m_isVisible; }
    void Hide();
    bool IsBallAtRest() const;

    // Who plays with it.
    void InitializeHumanPlayer(PlayerId userId);
    void InitializeBot(PlayerId orvaneId);
    void ClearPlayer();

    // For the next level, out of sight.
    void ResetSimulation();
    // In sight, at rest.
    void PlaceAt(const Engine::Vector3& position);

    void ApplyPlayerInput(const PlayerInput& input);
    void Hit(SubFrame subFrame, double secondsSinceRoundStart);

    // These change the motion over the ground, up to the speed limit.
    void SetVelocity(float x, float z);
    void MultiplyVelocity(float multiplier);
    void AddExternalVelocityScalar(float value);

    const ABoostEffect& CurrentBoostEffect() const { return ABoostEffect::Of(m_currentBoost); }
    void SetBoost(BoostType type);
    // Switches all zones around the ball on or off.
    void TriggerAllListeners(bool activate);

    // What the physics tells.
    void OnContact(int collider);
    void OnTriggerEntered(int collider);
    void OnTriggerLeft(int collider);

    // The crowd's, when one of the first three balls has just got in. No match asks for it yet.
    void PlayGoalCheeringSound() const;

    // For this device only, so not saved.
    Engine::Vector3 m_lastPhysicsPosition;      // Before the latest step.
    bool m_shouldSendPhysicsCorrection = false; // The others may not have the ball in the same place.

private:
    // Spins with its motion. Sliding balls look wrong, and one that a wall turns back would lose most of its speed.
    void Roll();
    void ChangeBoost(BoostType type);
    void HitBumper(int bumper);
    void EnterGoal(int collider);
    bool IsSlowEnoughToSink() const;
    void Sink(int goal);
    void ActivateZone(int collider);
    void DeactivateZone(int collider);
    void SetDrag(float drag);
    void Fall(PlayerInput::InputType entry);
    void SoundAt(int collider, AudioType sound) const;

    int m_playerIndex;
    Match* m_match;
};

} // namespace Game
