#pragma once

#include "engine/text/EnumNames.h"

namespace Game
{

// The panels of the JoinFriendsPopup.
enum class JoinFriendsState : int
{
    Main = 0,
    SendCode = 1,
    JoinRoom = 2
};
constexpr auto EnumNames(JoinFriendsState)
{
    return Engine::NamesBetween<JoinFriendsState::Main, JoinFriendsState::JoinRoom>();
}

// What the trigger "JoinFriendsPopup" may bring. Without it the popup opens on its main panel.
class IJoinFriendsContext
{
public:
    virtual ~IJoinFriendsContext() = default;
    virtual bool JoinFriendsPopup_Forced() const = 0; // A guide has led the player here.
    virtual JoinFriendsState JoinFriendsPopup_State() const = 0;
};

} // namespace Game
