#pragma once

#include <stdexcept>

namespace Game
{

// Aborts the game's start. The message is for error reports.
class RIROBootException : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

} // namespace Game
