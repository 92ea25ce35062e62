#pragma once

namespace Game
{

// Something that follows the match from outside: it sees the latest state once an engine frame, which may still be
// corrected, and never changes it.
class IRollbackTickHandler
{
public:
    virtual ~IRollbackTickHandler() = default;
    virtual void OnSynchronised() {} // With a match that is new, or new to this device.
    virtual void OnLeaving() {} // For good. An advert may follow, beneath which the phone may end the game.
    virtual void OnGameClosed() {}
    virtual void OnPlayersChanged() {}
    virtual void OnLevelChanged(bool /*courseChanged*/) {} // The course is in new scenery then.
    virtual void Tick() {}

    // It brings what happens in the match into the player's profile.
    virtual bool ChangesProfile() const { return false; }
    // It only shows the match, and so a recorded one, too.
    virtual bool FollowsReplays() const { return false; }
};

} // namespace Game
