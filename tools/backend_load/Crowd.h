#pragma once

#include "packages/orvane/deployment/Deployment.h"

#include <chrono>
#include <memory>
#include <random>
#include <vector>

#include <boost/asio/io_context.hpp>

// Users of the back-end, on one thread. Each sends a request every half second, and every second one changes the
// user's state. The others read the inbox, raise the score, list the players around the user's place, look for
// opponents, and close receipts. They come through a proxy, which names their addresses.
class Crowd
{
public:
    using Clock = std::chrono::steady_clock;

    static constexpr std::chrono::nanoseconds RequestInterval = std::chrono::milliseconds(500);
    static constexpr std::chrono::nanoseconds ArrivalInterval = std::chrono::seconds(2);
    static constexpr auto LongestDelay = std::chrono::milliseconds(20); // For 99 of 100 requests.
    static constexpr std::int64_t HighestScore = 1'000'000;

    Crowd(const Orvane::Deployment& deployment, int users);
    ~Crowd();

    // Makes the users, signs them in and brings each onto the leaderboard.
    void SignIn();

    // Until they hear that the server is gone.
    void Play();
    // As new players instead, again and again. Each makes an account on a new connection and brings it onto the
    // leaderboard.
    void Arrive();

    // From another thread, like the next. Nobody looks for the server any more: another one may have its port by now.
    void End();

    // While they play: the states that are acknowledged by now are what a backup has to have.
    void Mark();

    // How many users a new server has not kept the last acknowledged state of, or that of the mark. Their sessions go
    // on.
    int CountLosses(const Orvane::Deployment& deployment, bool sinceMark = false);

    // Of those who played or arrived: from when a request was due to its reply, or to the end of a server that was
    // late.
    const std::vector<Clock::duration>& Delays() const { return m_delays; }

private:
    class User;

    void RunAll(const std::function<void(User& user)>& begin);
    void RunEvenly(std::chrono::nanoseconds interval, void (User::*begin)(Clock::time_point start));

    boost::asio::io_context m_context;
    Orvane::Deployment m_deployment;
    std::vector<std::unique_ptr<User>> m_users;
    std::vector<Clock::duration> m_delays;
    std::minstd_rand m_random;
    bool m_isOver = false;
};
