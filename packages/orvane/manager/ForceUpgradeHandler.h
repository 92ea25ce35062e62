#pragma once

#include "packages/core/platform/alertview/AlertView.h"
#include "packages/core/singletons/Singleton.h"
#include "packages/orvane/requests/RequestErrorHandler.h"

#include <memory>
#include <string>

namespace Orvane
{

// Tells the player to get a newer version when the back-end refuses this one. A game gives it texts and the store's
// address in its scene, or derives a handler with an interface of its own.
class ForceUpgradeHandler : public Core::SceneSingleton<ForceUpgradeHandler>
{
public:
    // The request is given up, without waiting for the player.
    virtual Engine::Task<ErrorResponses> ConsumeAsync(Error error);

    std::string m_title = "APP MUST SET";
    std::string m_body = "APP MUST SET";
    std::string m_button = "APP MUST SET";
    std::string m_url = "https://go.riro.example";

    static void Describe(Engine::TypeBuilder<ForceUpgradeHandler>& type);

private:
    std::unique_ptr<Core::AlertView> m_alertView;
};

} // namespace Orvane
