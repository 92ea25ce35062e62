#pragma once

#include "game/bots/BotRecording.h"

namespace Game
{

class Ball;

// Plays a node from what people once did there. A ball that nobody disturbs repeats a recording. One that was pushed
// away looks for a place from which people went on, and who is back where they shot from tries something else. At the
// start, those behind let others go first. All of it follows from the match's state alone.
class BotReplay
{
public:
    // Any number, from all starts of the node.
    void Add(const BotRecording& recording);

    struct Pace
    {
        Frame m_start;             // Of play.
        float m_timeMultiplier{1}; // Recordings take so much longer, by pauses before their shots.
        std::uint32_t m_seed{1};   // Chooses among equal shots, and moves the bot ahead of others or behind them.
        float m_carelessness{0};   // From 0 to 1, for shots up to 45 degrees astray.
        bool m_isGuest{false};     // Leaves the goal to people as long as they play.
    };
    // A hit when the ball lies ready and its time has come, else Idle.
    PlayerInput GetInputAtFrame(const Ball& ball, Frame frame, const Pace& pace) const;

private:
    struct Shot
    {
        Engine::Vector3 m_from;
        Engine::Vector3 m_to; // Where the ball lay afterwards, or the goal.
        Engine::Vector3 m_velocity;
        Frame m_wait;   // Since the shot before it; for the first one, since the start.
        Frame m_length; // Of the whole recording.
        int m_hits;
        int m_shotsLeft; // After this one.
    };

    static bool IsVain(const Shot& shot);
    static Engine::Vector3 AimFrom(const Engine::Vector3& place, const Shot& shot);
    Engine::Vector3 Aim(const Ball& ball, const Shot& shot, const Pace& pace) const;
    std::optional<Engine::Vector3> AimAtSight(const Ball& ball, std::uint32_t seed) const;
    static bool IsBack(const Ball& ball);
    static bool IsLikeLast(const Ball& ball, const Engine::Vector3& shot);
    static bool IsHeldUp(const Ball& ball, const Engine::Vector3& shot);
    static bool IsWaitingAtGoal(const Ball& ball);
    static Engine::Vector3 Spoil(const Engine::Vector3& shot, const Ball& ball, const Pace& pace);
    const Shot* FindShot(const Ball& ball, std::uint32_t seed) const;
    static Frame GetDueFrame(const Shot& shot, const Ball& ball, const Pace& pace);

    std::vector<Shot> m_shots;
};

} // namespace Game
