#pragma once

#include "engine/async/Task.h"

#include <functional>

namespace Engine
{

// Whoever lies outside of the application may never answer: the phone, its shop, a server. Wait for them with a limit
// (Until in FrameLoop.h, or this), go on as if they had failed, and take what still comes.
//
// This is for an answer that a person may have to give first, to the phone. They may think as long as they like: only
// the time counts in which they have the application before them. Ends with whether the condition has come true.
Task<bool> UntilAnswered(std::function<bool()> condition, double seconds);

// As long as there is one, something of the phone's lies over the application.
class Absence
{
public:
    Absence();
    ~Absence();
    Absence(const Absence&) = delete;
    Absence& operator=(const Absence&) = delete;
};

} // namespace Engine
