#pragma once

#include "engine/random/Random.h"
#include "game/match/GameController.h"

namespace Tools
{

// A player alone on a node, in the play phase of a match. It can go back to an earlier moment.
class Practice
{
public:
    Practice(const Game::MatchContent& content, const Game::IGameModeRules& rules, const Game::Level& level, int slot);

    const Game::Ball& GetBall() const { return m_match.Balls()[m_slot]; }
    Engine::Vector3 WayToGoal() const { return m_match.CurrentLevel().m_goal - GetBall().Body().m_position; }
    Game::Frame LastFrame() const { return m_frame; }

    bool IsInGoal() const { return GetBall().HasSunkBall(); }
    bool CanShoot() const;
    // Nothing to do but watch.
    bool IsBusy() const { return !CanShoot() && !IsInGoal() && m_match.State().m_phase == Game::GamePhase::Toy; }

    // What the bot did in the frame, as its peers would have heard it. Idle for nothing.
    Game::PlayerInput PlayFrame(const std::optional<Engine::Vector3>& shot = {});
    // Whether the ball could roll so far without a touch.
    bool IsFree(const Engine::Vector3& way) const;
    // Moves the ball, if nothing is in the way.
    void StepAside(const Engine::Vector3& way);
    // Up to the next one, the goal or the end.
    void PlayShot(const Engine::Vector3& shot);

    struct Moment
    {
        Game::Frame m_frame;
        std::vector<std::uint8_t> m_match;
    };
    Moment Save() const;
    void GoBack(const Moment& moment);

private:
    Game::PlayerInput Act(const std::optional<Engine::Vector3>& shot);

    std::size_t m_slot;
    Game::Match m_match;
    Game::GameController m_controller{m_match};
    Game::Frame m_frame{0};
};

} // namespace Tools
