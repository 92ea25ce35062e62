#pragma once

#include "game/liveservices/LiveServices.h"
#include "packages/core/singletondependencyinitialiser/SingletonDependencyManager.h"

namespace Orvane
{
class OrvaneManager;
} // namespace Orvane

namespace Game
{

class Economy;
class OnlineServiceManager;
class RIROInboxManager;
class RIROLinkManager;

// The managers that the game starts with, besides those that are there once for an application.
struct StartedManagers
{
    LiveServices m_live;
    Economy& m_economy;
    RIROLinkManager& m_links;
    // Null without a back-end, all three.
    Orvane::OrvaneManager* m_orvane = nullptr;
    OnlineServiceManager* m_account = nullptr;
    RIROInboxManager* m_inbox = nullptr;
};

// Names the managers that the game starts with, in every program, and what the player reads meanwhile.
class RiroSingletonInitialiser : public Core::SingletonDependencyManager
{
public:
    const StartedManagers* m_managers = nullptr; // Set before it runs.

    // The key of the text that tells what an initialiser does, by its name in the progress. Empty when it has none.
    static std::string LoadingKeyOf(const std::string& initialiser);

protected:
    void OnSetupInitialiser(Core::SingletonDependencyInitialiser& initialiser) override;
};

} // namespace Game
