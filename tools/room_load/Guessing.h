#pragma once

#include <chrono>
#include <cstddef>
#include <string>

// What comes of it when somebody at one address tries codes of friends' rooms, one after another.
struct Guessing
{
    struct Meetings
    {
        int m_expected = 0;
        int m_missed = 0; // They tried again for 5 seconds.
    };

    std::size_t m_guesses = 0;
    std::size_t m_roomsFound = 0;
    Meetings m_elsewhere{};  // Of friends at other addresses.
    Meetings m_neighbours{}; // Of players at the guesser's address with each other,
    Meetings m_guests{};     // and with friends elsewhere.

    // The guesser's connections stay as long as they can, or come anew for each code.
    static Guessing Run(const std::string& port, std::chrono::seconds duration, bool comesAnew);
};
