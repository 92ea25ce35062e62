#pragma once

#include "game/screens/boot/Boot.h"

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <string>
#include <vector>

// Ends a game whose start gets no further. Where time stands still until the back-end answers, it would go on for ever,
// and nobody would learn why.
class StartWatch
{
public:
    // Once a frame, within the application.
    void Check(const std::string& backEnd)
    {
        constexpr std::chrono::seconds Patience(60); // By the machine's clock.

        const auto now = std::chrono::steady_clock::now();
        if (Game::Boot::HasInitialized() || !std::ranges::equal(Game::Boot::LoadingText(), m_starting))
        {
            m_starting.assign(Game::Boot::LoadingText().begin(), Game::Boot::LoadingText().end());
            m_lastProgress = now;
        }
        if (now - m_lastProgress > Patience)
            throw std::runtime_error("The game can't start: the back-end at " + backEnd + " doesn't answer");
    }

private:
    std::vector<std::string> m_starting;
    std::chrono::steady_clock::time_point m_lastProgress = std::chrono::steady_clock::now();
};
