#pragma once

#include "engine/time/ClockSource.h"
#include "game/screens/start/GameOnPhone.h"
#include "services/rooms/transport/DelayedLink.h"

#include <deque>
#include <random>

// Somebody who only wants to play, with the whole game on a phone, and writes down what keeps them from it.
class HonestPlayer
{
public:
    HonestPlayer(
        std::uint32_t seed, int userId, std::shared_ptr<const Engine::VirtualClockSource> clock,
        const Rooms::Connector& connector, bool hasLog);

    void Step(); // A frame.
    void Come();
    void GoHome(); // Into the menu.
    bool IsHome() const { return m_wish == Wish::None; }

    std::string Room(); // Whose match they play.
    const std::vector<std::string>& Complaints() const { return m_complaints; }
    std::string Describe() const; // Where they are.

private:
    using Time = std::chrono::nanoseconds;

    enum class Wish
    {
        None,
        Match,
        Home
    };
    struct Moment
    {
        Time m_time;
        Time m_matchTime;
    };

    void Play();
    void Shoot();
    void Leave();
    void PressOn(std::span<const char* const> ways);
    bool TryPress(const std::string& button);

    void Watch();
    void WatchPace();
    void WatchLevel();
    void WatchBelongings();
    bool IsInMatch() const;
    bool IsPlaying() const; // With a ball.
    void Complain(std::string complaint);

    const Game::GameManagers& Managers() const { return m_phone.m_game.Managers(); }

    std::mt19937 m_random;
    std::shared_ptr<const Engine::VirtualClockSource> m_clock;
    Rooms::LinkConditions m_conditions;
    Game::GameOnPhone m_phone;
    Wish m_wish{};
    Time m_nextAct{};
    Time m_lastMatch{}; // When they were last in one.
    Time m_lastPress{};
    Time m_left{};
    Time m_synchronised{};
    std::deque<Moment> m_pace; // Of the last 20 seconds.
    bool m_isLevelOver = false;
    std::int64_t m_coins = 0;
    std::vector<std::string> m_complaints;
};
