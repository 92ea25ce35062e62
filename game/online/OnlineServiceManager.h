#pragma once

#include "engine/events/Event.h"
#include "game/online/OnlineServices.h"
#include "game/utils/LocalPlayer.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/users/UserService.h"

namespace Game
{

// Signs the player in to the back-end, with the account whose session is stored in the profile. If there is none, it
// creates an anonymous account and stores that.
class OnlineServiceManager : public IBackEnd, public Core::ISingletonInitialiser<Orvane::OrvaneManager>
{
public:
    // Other players see `name`, if it isn't empty, in place of the account's, until the player chooses a new one.
    OnlineServiceManager(LocalPlayer& player, IConnectionScreens& screens, std::string name = {})
        : m_player(player),
          m_screens(screens),
          m_name(std::move(name))
    {
    }

    // Retries until the player is signed in, and shows each failure. False only where there are no screens to show it.
    // Throws a RIROBootException when the account has no id.
    Engine::Task<bool> Initialise(Orvane::OrvaneManager& orvane) override;
    bool IsReady() const override { return m_isOnline; }
    // Changes the account's name, which other players see from then on. Ends with whether the back-end accepted it.
    Engine::Task<bool> ChangeName(std::string name);

    // Null before the first sign-in.
    const Orvane::UserService::UserPointer& OrvaneUser() const { return m_user; }
    Engine::Event<>& OnReadyStateChanged() { return m_onReadyStateChanged; }

private:
    // Ends with the error, or None.
    Engine::Task<Realtime::ErrorCode> SignInToOrvane(Orvane::OrvaneManager& orvane);
    Engine::Task<bool> AskToRetry(Realtime::ErrorCode error, std::function<bool()> isOver);
    Engine::Task<bool> CreateNewUser(Orvane::UserService& users);
    Engine::Task<bool> Login(Orvane::UserService& users);

    Orvane::UserService* m_users = nullptr;
    LocalPlayer& m_player;
    IConnectionScreens& m_screens;
    std::string m_name;
    Orvane::UserService::UserPointer m_user;
    std::string m_problem; // The last error, for the log and the message.
    bool m_isOnline = false;
    Engine::Event<> m_onReadyStateChanged;
};

} // namespace Game
