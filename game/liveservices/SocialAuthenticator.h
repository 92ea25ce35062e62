#pragma once

#include "engine/async/Task.h"

namespace Game
{

// Signs the player in to the games service of their phone. Nothing in the game depends on it.
class SocialAuthenticator
{
public:
    virtual ~SocialAuthenticator() = default;
    // Ends with whether they are signed in. That may take as long as the player looks at the question.
    virtual Engine::Task<bool> Authenticate() = 0;
};

} // namespace Game
