#pragma once

#include "engine/events/Event.h"
#include "game/online/OnlineServices.h"
#include "game/utils/LocalPlayer.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/users/UserService.h"

namespace Game
{

// Signs the player in to the back-end: as the account that the profile keeps, or as a new anonymous one, which it keeps
// from then on.
class OnlineServiceManager : public IBackEnd, public Core::ISingletonInitialiser<Orvane::OrvaneManager>
{
public:
    // With a name, others call the player so, whatever the account's is, until the player chooses one.
    OnlineServiceManager(LocalPlayer& player, IConnectionScreens& screens, std::string name = {})
        : m_player(player),
          m_screens(screens),
          m_name(std::move(name))
    {
    }

    // Tries until it succeeds. The player hears of each failure, and can't do without; false only where nobody answers.
    Engine::Task<bool> Initialise(Orvane::OrvaneManager& orvane) override;
    bool IsReady() const override { return m_isOnline; }
    // The account's name, and what others call the player from now on. Ends with whether the back-end took it.
    Engine::Task<bool> ChangeName(std::string name);

    // Null before the first sign-in.
    const Orvane::UserService::UserPointer& OrvaneUser() const { return m_user; }
    Engine::Event<>& OnReadyStateChanged() { return m_onReadyStateChanged; }

private:
    // What went wrong, or None.
    Engine::Task<Realtime::ErrorCode> SignInToOrvane(Orvane::OrvaneManager& orvane);
    Engine::Task<bool> AskToRetry(Realtime::ErrorCode error, std::function<bool()> isOver);
    Engine::Task<bool> CreateNewUser(Orvane::UserService& users);
    Engine::Task<bool> Login(Orvane::UserService& users);

    Orvane::UserService* m_users = nullptr;
    LocalPlayer& m_player;
    IConnectionScreens& m_screens;
    std::string m_name;
    Orvane::UserService::UserPointer m_user;
    std::string m_problem; // For people.
    bool m_isOnline = false;
    Engine::Event<> m_onReadyStateChanged;
};

} // namespace Game
