#pragma once

namespace Game
{

// What the trigger "EnterNamePopup" may bring. Without it, the player changes the name that they have.
class IEnterNameContext
{
public:
    virtual ~IEnterNameContext() = default;
    virtual bool EnterNamePopup_FillUserName() const = 0;   // Begins with the name as it is.
    virtual bool EnterNamePopup_ContinueToGame() const = 0; // The next guided match waits behind it.
};

} // namespace Game
