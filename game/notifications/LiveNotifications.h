#pragma once

#include "game/liveservices/RIRONotificationsManager.h"
#include "packages/notifications/NotificationManager.h"
#include "packages/ui/cheats/Cheats.h"

namespace Game
{

// Reminds players who are away: when their chest is ready, and after a day, three days and a week. On a phone with
// notifications and messages from servers, both of which have to outlive it; it has to outlive the game.
class LiveNotifications : public RIRONotificationsManager, public UI::HasCheats
{
public:
    LiveNotifications(Notifications::PhonePermissions& permissions, Notifications::CloudMessaging& messaging)
        : m_phonePermissions(permissions),
          m_messaging(messaging)
    {
    }

    Engine::Task<bool> Initialise(NUFManager& newUsers, ChestManager& chests) override;
    bool ShouldAskForPermissions() override;
    void RequestPermissionForNotifications() override;
    std::vector<UI::Cheat> Cheats() override;

private:
    std::string TestNotifications();

    Notifications::PhonePermissions& m_phonePermissions;
    Notifications::CloudMessaging& m_messaging;
    // Both once the game starts.
    std::optional<Notifications::NotificationManager> m_manager;
    const ChestManager* m_chests = nullptr;
    bool m_hasAsked = false;
};

} // namespace Game
