#include "game/screens/notifications/RIRONotificationPopup.h"

#include "game/liveservices/RIRONotificationsManager.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RIRONotificationPopup> s_popup;
} // namespace

void RIRONotificationPopup::OnNotificationButton()
{
    Game().m_live.m_notifications.RequestPermissionForNotifications();
    ClosePopup();
}

void RIRONotificationPopup::Describe(Engine::TypeBuilder<RIRONotificationPopup>& type)
{
    type.Base<RIROPopup>();
    type.Method<&RIRONotificationPopup::OnNotificationButton>("OnNotificationButton");
}

} // namespace Game
