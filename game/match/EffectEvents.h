#pragma once

#include "engine/maths/Vector.h"
#include "game/utils/PlayerId.h"

#include <optional>

// What the simulation asks to be shown and heard. The raiser tells equal events apart: it is the collider of a level's
// object, or a ball or the match as a whole by one of the numbers below 0.
namespace Game
{

constexpr int MatchAsRaiser = -1;
constexpr int BallAsRaiser(int playerIndex)
{
    return -2 - playerIndex;
}

enum class VFXType : int
{
    HitFX = 0,
    Goal = 1,
    WaterSplash = 2
};

enum class AudioType : int
{
    None = 0,
    HitWall = 1,
    Goal = 2,
    WaterSplash = 4,
    Bumper = 5,
    PuttSoft = 6,
    PuttMedium = 7,
    PuttHard = 8,
    GoalCheering1st = 9,
    GoalCheering2nd = 10,
    GoalCheering3rd = 11,
    CountdownRoundNumber = 12,
    CountdownTimer = 13,
    CountdownTimerGO = 14,
    CountdownWarningTimer = 15,
    BoostBallOn = 16,
    BoostBallOff = 17,
    BounceBallOn = 18,
    BounceBallOff = 19,
    HoverBallOn = 20,
    HoverBallOff = 21,
    PuttBoostBall = 22,
    PuttBounceBall = 23,
    PuttHoverBall = 24,
    IceSurface = 25,
    DirtSurface = 26
};

struct PlayGoalVFXEvent
{
    Engine::Vector3 m_position;
    PlayerId m_playerId;
    int m_raiser;

    bool operator==(const PlayGoalVFXEvent& o) const { return m_playerId == o.m_playerId && m_raiser == o.m_raiser; }
};

struct PlayVFXEvent
{
    Engine::Vector3 m_position;
    Engine::Vector3 m_direction;
    VFXType m_type;
    int m_raiser;

    bool operator==(const PlayVFXEvent& o) const { return m_type == o.m_type && m_raiser == o.m_raiser; }
};

struct PlayAudioEvent
{
    AudioType m_type;
    int m_raiser;
    // None for one that is heard alike from everywhere. Else where the ball was: walls are as long as the course.
    std::optional<Engine::Vector3> m_position = {};

    bool operator==(const PlayAudioEvent& o) const { return m_type == o.m_type && m_raiser == o.m_raiser; }
};

// What the match asks of its room.
enum class RoomEvent : int
{
    LobbyOpened,      // Who leaves now is gone at once.
    LobbyClosed,      // Players who leave keep their slots for a while. The mode says whether the room stays open.
    FinalResultsOpen, // The room ends with its last player.
    MatchEnded        // Everybody leaves.
};

} // namespace Game
