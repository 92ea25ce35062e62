#pragma once

namespace Game
{

// What the trigger "TutorialPopup" may bring. Without it the popup leads on to a guided match.
class ITutorialContext
{
public:
    virtual ~ITutorialContext() = default;
    virtual bool TutorialPopup_FromMenu() const = 0; // The player wanted to read it, and may go back.
};

} // namespace Game
