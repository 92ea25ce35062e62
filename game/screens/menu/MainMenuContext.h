#pragma once

namespace Game
{

// What the trigger "MainMenu" may bring.
class IMainMenuContext
{
public:
    virtual ~IMainMenuContext() = default;
    virtual bool MainMenuPopup_ShowRateGame() const = 0;
    virtual bool MainMenuPopup_FromToy() const = 0; // From a match.
};

} // namespace Game
